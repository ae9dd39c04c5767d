import { emptyOverrides, type Interpretation, type InterpretationOverrides } from "../../interpretation/record";
import { openingAt } from "../openings/openingPlace";
import { overlap, type PlacedOpening } from "../openings/placeOpenings";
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
  placed: correctOpenings(found, overrides),
});

/** Metres within which a correction finds its opening. */
const REACH = 0.5;

/**
 * The openings without those that the user took away, and with the kinds that the user gave them. What the user placed
 * makes room for itself.
 */
function correctOpenings(
  { placed, axes }: PlanAnalysis,
  { removedOpenings, openingKinds = [] }: InterpretationOverrides,
): PlacedOpening[] {
  const meant = (openings: readonly PlacedOpening[], { x, y }: { x: number; y: number }) =>
    openingAt(openings, ({ wallIndex }) => axes[wallIndex], [x, y], REACH);
  const added = placed.filter(({ isManual }) => isManual);
  const drawn = placed.filter(({ isManual }) => !isManual);
  const removed = new Set(removedOpenings.map((place) => meant(drawn, place)));
  const isFree = (opening: PlacedOpening) => !removed.has(opening) && !added.some((other) => overlap(opening, other));
  const kept = [...drawn.filter(isFree), ...added];
  const kinds = new Map(openingKinds.map((entry) => [meant(kept, entry), entry.kind]));
  return kept.map((opening) => ({ ...opening, kind: kinds.get(opening) ?? opening.kind }));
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
