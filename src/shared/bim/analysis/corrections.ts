import { dist } from "../../geometry/vector";
import { emptyOverrides, type Interpretation, type InterpretationOverrides } from "../../interpretation/record";
import type { PlacedOpening } from "../openings/placeOpenings";
import { innermostAround } from "../spaces";
import type { FaceSpace, PlanAnalysis } from "./types";

/** The plan with the user's word on what was found: another record, also for those who remember something of it. */
export const corrected = (
  found: PlanAnalysis,
  { overrides = emptyOverrides() }: Pick<Interpretation, "overrides">,
): PlanAnalysis => ({
  ...found,
  col: { ...found.col },
  faceSpaces: correctNames(found.faceSpaces, overrides),
  placed: correctKinds(withoutRemoved(found.placed, overrides), overrides),
});

/** Without the openings that the user took away. What the user placed there later stays. */
const withoutRemoved = (placed: readonly PlacedOpening[], { removedOpenings }: InterpretationOverrides) =>
  placed.filter(({ center, isManual }) => isManual || !removedOpenings.some(({ x, y }) => dist(center, [x, y]) < 0.5));

/** The openings with the kinds that the user gave them. */
function correctKinds(placed: readonly PlacedOpening[], { openingKinds = [] }: InterpretationOverrides) {
  const corrected = [...placed];
  for (const { x, y, kind } of openingKinds) {
    let nearest = -1;
    let least = 0.5;
    placed.forEach(({ center }, index) => {
      const distance = dist(center, [x, y]);
      if (distance >= least) return;
      least = distance;
      nearest = index;
    });
    if (nearest >= 0) corrected[nearest] = { ...corrected[nearest], kind };
  }
  return corrected;
}

/** The rooms with the names that the user gave them. */
function correctNames(rooms: readonly FaceSpace[], { roomNames }: InterpretationOverrides): FaceSpace[] {
  const corrected = [...rooms];
  for (const { x, y, name } of roomNames) {
    const room = innermostAround(rooms, [x, y], ({ boundary }) => boundary);
    if (room) corrected[rooms.indexOf(room)] = { ...room, name };
  }
  return corrected;
}
