/*
 * Carries out what a click means under the chosen tool, on the plan and in 3D. Both entry points
 * add a point and a storey to the stage they are given, then look the tool up in a table, so the
 * actions themselves are shared. A click that finds nothing to work on ends in a refusal with a
 * hint.
 */
import type { BimModel, Opening } from "../../../shared/bim/model";
import type { Point } from "../../../shared/geometry/vector";
import { addOpening, removeOpening, renameRoom, toggleOpening } from "../../building/corrections";
import { bodyOf, elementAt } from "../../building/elements";
import { openingNamed, openingNear, storeyAtZ } from "../../building/openings";
import type { PickResult } from "../../graphics/frame/types";
import { readName } from "../../graphics/kit/names";
import { refuse } from "../../store/refusal";
import type { BimScreen } from "./screen";
import type { Selection } from "./useSelection";

interface Stage {
  bim: BimModel;
  screen: BimScreen;
  selection: Selection;
  change(patch: Partial<BimScreen>): void;
}

/** A clicked place, in model metres. */
interface Place extends Stage {
  point: Point;
  storey: number;
}

type PlanTool = (place: Place) => void;

/**
 * The Record type demands an entry for each tool of the screen, so a new tool won't compile until
 * its click is defined here.
 */
const PLAN_TOOLS: Readonly<Record<BimScreen["tool"], PlanTool>> = {
  none: ({ bim, storey, point, selection }) => selection.select(elementAt(bim, storey, point)?.id ?? null),
  door: (place) => addOpeningAt("door", place),
  window: (place) => addOpeningAt("window", place),
  remove: (place) => withOpening(removeOpening, place, openingNear(place.bim, place.point, place.storey), ON_PLAN),
  kind: (place) => withOpening(toggleOpening, place, openingNear(place.bim, place.point, place.storey), ON_PLAN),
  rename: nameRoom,
};

export function clickOnPlan(point: Point, storey: number, stage: Stage): void {
  PLAN_TOOLS[stage.screen.tool]({ ...stage, point, storey });
}

/**
 * These also get the raw hit, since the name of the picked object can tell more than its place.
 */
const TOOLS_3D: Readonly<Record<BimScreen["tool3d"], (place: Place, hit: PickResult) => void>> = {
  none({ selection, change }, hit) {
    selection.select(readName(hit.name).id);
    change({ pick3d: hit });
  },
  // Adds no note yet: it keeps the place and storey in the screen state until the text is written.
  note: ({ storey, point, change }, hit) => change({ pick3d: hit, noteStorey: storey, pending: point }),
  remove: (place, hit) => withOpening(removeOpening, place, openingHit(place, hit), IN_3D),
  kind: (place, hit) => withOpening(toggleOpening, place, openingHit(place, hit), IN_3D),
  rename: nameRoom,
};

export function clickIn3d(hit: PickResult, stage: Stage): void {
  // Height is dropped from the point, as the corrections work in plan; it serves only to find the
  // storey.
  const [x, y] = hit.point;
  TOOLS_3D[stage.screen.tool3d]({ ...stage, point: [x, y], storey: storeyOfHit(stage.bim, hit) }, hit);
}

/** Of the element itself: by its height alone, the head of a wall would belong to the storey above. */
function storeyOfHit(bim: BimModel, { name, point }: PickResult): number {
  // An element's storey counts only if the model lists it; otherwise the height of the hit
  // decides.
  const own = bodyOf(bim, readName(name).id)?.storey;
  // The parapet of a roof stands above all storeys.
  return bim.storeys.find(({ index }) => index === own)?.index ?? storeyAtZ(bim, point[2]);
}

/**
 * The picked object's own name comes first. Only if it names no opening is the nearest one sought,
 * on the storey of the hit.
 */
const openingHit = ({ bim, point, storey }: Place, { name }: PickResult): Opening | null =>
  openingNamed(bim, name) ?? openingNear(bim, point, storey);

const ON_PLAN = "της κάτοψης";
const IN_3D = "του μοντέλου";

function withOpening(
  correct: (bim: BimModel, opening: Opening) => void,
  { bim }: Place,
  opening: Opening | null,
  where: string,
): void {
  if (opening) correct(bim, opening);
  else refuse(`Κάνε κλικ πάνω σε ένα παράθυρο ή μια πόρτα ${where}.`);
}

/**
 * The new opening is selected by the id that addOpening returns. This works although bim here
 * predates it, because select looks ids up in the store's current model. An empty width field
 * passes 0.
 */
const addOpeningAt = (kind: Opening["kind"], { storey, point, screen, selection }: Place): void =>
  selection.select(addOpening(storey, kind, point, screen.width ?? 0));

/**
 * A name of blanks alone is refused, so a room can't lose its name by a click.
 */
function nameRoom({ storey, point, screen }: Place): void {
  const name = screen.roomName.trim();
  if (name) renameRoom(storey, point, name);
  else refuse("Γράψε πρώτα το όνομα του χώρου.");
}
