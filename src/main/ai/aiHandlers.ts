/*
 * Binds each assistant channel to the operation that answers it, all sharing one gateway. Most
 * requests are single tool operations that run through runToolOperation; chat and the elevation
 * fit have their own functions and are only wrapped. Operations that choose materials or skies get
 * the scene library as well. The connection test is not wrapped and takes anthropicRouteSafe
 * itself.
 */
import type { AiRequests } from "../../shared/channels/requests";
import type { Account } from "../account/account";
import { wrap } from "../errors/describeError";
import type { Handlers } from "../shell/handlers";
import { artDirect } from "./artDirection";
import { chat } from "./chat";
import { testConnection } from "./connectionTest";
import { interpretDxf } from "./drawingInterpretation";
import { fitElevations } from "./elevationFit";
import { studyFolder } from "./folderStudy";
import { nameFurniture } from "./furnitureNaming";
import type { Gateway } from "./gateway";
import { imagePrompt } from "./imagePrompt";
import { checkPlan } from "./planCheck";
import { tracePlan } from "./planTracing";
import { critiqueRender } from "./renderCritique";
import { furnishRooms } from "./roomFurnishing";
import { EMPTY_LIBRARY, type SceneLibrary } from "./scenePatch";
import { extractSheet } from "./sheetExtraction";
import { mapSheets } from "./sheetMapping";
import { analyseSite } from "./siteAnalysis";
import { readSite } from "./siteReading";
import { runToolOperation, type ToolOperation } from "./toolOperation";
import { reviewWalls } from "./wallReview";

/**
 * The three settings channels left out here are served by accountHandlers. A new channel of
 * AiRequests falls into this type unless its name has one of the excluded prefixes.
 */
type Channels = Omit<
  AiRequests,
  | "claude:getSettings"
  | "claude:setModels"
  | "claude:setEngine"
  | Extract<keyof AiRequests, `image:${string}` | `site:${string}` | `refs:${string}`>
>;

/** `library` is what the assistant may choose from for a scene. */
export function aiHandlers(
  gateway: Gateway,
  { anthropicRouteSafe }: Pick<Account, "anthropicRouteSafe">,
  library: () => Promise<SceneLibrary> = async () => EMPTY_LIBRARY,
): Handlers<Channels> {
  // The type parameters tie each operation's request to its answer, so a channel can't be bound to
  // an operation of another shape.
  const ask = <Request extends { model?: string }, Answer>(operation: ToolOperation<Request, Answer>) =>
    wrap((request: Request) => runToolOperation(gateway, operation, request), anthropicRouteSafe);
  // The library is fetched anew for every request and before the operation is built, so a change
  // in it reaches the next request. It is awaited inside the wrapped function, so a failure to
  // load it is handled like a failure of the operation itself.
  const askWithLibrary = <Request extends { model?: string }, Answer>(
    operation: (library: SceneLibrary) => ToolOperation<Request, Answer>,
  ) =>
    wrap(
      async (request: Request) => runToolOperation(gateway, operation(await library()), request),
      anthropicRouteSafe,
    );
  // Without a `library` argument, the operations that need one get EMPTY_LIBRARY and still run.
  return {
    "claude:test": () => testConnection(gateway, anthropicRouteSafe),
    "claude:interpret": ask(interpretDxf),
    "claude:artDirect": askWithLibrary(artDirect),
    "claude:critique": askWithLibrary(critiqueRender),
    "claude:extractSheet": ask(extractSheet),
    "claude:chat": wrap(async (request) => chat(gateway, await library(), request), anthropicRouteSafe),
    "claude:imagePrompt": ask(imagePrompt),
    "claude:analyseSite": ask(analyseSite),
    "claude:studyFolder": ask(studyFolder),
    "claude:tracePlan": ask(tracePlan),
    "claude:mapSheets": ask(mapSheets),
    "claude:readSite": ask(readSite),
    "claude:reviewWalls": ask(reviewWalls),
    "claude:nameFurniture": ask(nameFurniture),
    "claude:checkPlan": ask(checkPlan),
    "claude:furnishRooms": ask(furnishRooms),
    "claude:fitElevations": wrap((request) => fitElevations(gateway, request), anthropicRouteSafe),
  };
}
