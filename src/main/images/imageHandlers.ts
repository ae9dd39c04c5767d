/*
 * Ties the channels for images and references to the code that answers them. Settings and the
 * account are passed on at each call, so an answer reflects their present state, while image calls
 * share the one engine given here.
 */
import type { AiRequests } from "../../shared/channels/requests";
import type { Account } from "../account/account";
import type { Settings } from "../settings/settings";
import type { Handlers } from "../shell/handlers";
import type { Shell } from "../shell/shell";
import type { ImageEngine } from "./imageGeneration";
import { getImageSettings, setImageSettings } from "./imageSettings";
import { pickReferenceImages } from "./pickImages";
import { fetchReferenceLink } from "./productLinks";

/**
 * Picked by prefix, so a request added to AiRequests under either one joins this type by itself.
 */
type Channels = Pick<AiRequests, Extract<keyof AiRequests, `image:${string}` | `refs:${string}`>>;

/**
 * generateImage is handed over without its object; that works because the engine keeps its state
 * in closures and doesn't use `this`.
 */
export const imageHandlers = (
  shell: Shell,
  settings: Settings,
  account: Account,
  engine: ImageEngine,
): Handlers<Channels> => ({
  "image:getSettings": () => getImageSettings(settings, account),
  "image:setSettings": (patch) => setImageSettings(settings, account, patch),
  "image:test": () => engine.openaiTest(),
  "image:generate": engine.generateImage,
  "refs:pickImages": (options) => pickReferenceImages(shell, options),
  "refs:fetchLink": fetchReferenceLink,
});
