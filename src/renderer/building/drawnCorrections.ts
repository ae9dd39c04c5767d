import type { BimModel, Opening } from "../../shared/bim/model";
import { dist, type Point } from "../../shared/geometry/vector";
import type { InterpretationOverrides, OpeningKind } from "../../shared/interpretation/record";
import { counted } from "../../shared/text/counted";
import { store } from "../store/store";
import { overruleFit, withoutFitted } from "./fittedOpenings";
import { openingNear, openingsUnder, storeyOfOpening } from "./openings";

// Corrections of a floor's drawing, by default the active one's. Each says in Greek what it did; none rebuilds the model.

type Place = Readonly<{ x: number; y: number }>;

/** How far a correction reaches on the plan, metres. */
export const OPENING_REACH = 0.5;
const ROOM_NAME_REACH = 0.3;
/** Two openings so near each other are one and the same. */
export const SAME_PLACE = 0.01;

const MIN_WIDTH = 0.4;
const MAX_WIDTH = 6;
const USUAL_WIDTH: Readonly<Record<OpeningKind, number>> = { door: 0.9, window: 1.2 };

/** Without a width it gets the usual one of its kind. Those that it lies over make way for good. */
export function addDrawnOpening(
  kind: OpeningKind,
  place: Place,
  wanted: number,
  storey: number,
  floorId?: string,
): string {
  const { bim, activeFloorId } = store().project;
  const width = Math.min(MAX_WIDTH, Math.max(MIN_WIDTH, wanted || USUAL_WIDTH[kind]));
  const added = { id: `m${Date.now().toString(36)}`, kind, ...place, width };
  const replaced = bim ? openingsUnder(bim, storey, added) : [];
  for (const opening of replaced) removeDrawnOpening(bim as BimModel, opening, floorId);
  // An opening that the elevations don't have makes room for the new one, and doesn't come back itself.
  const overruled = overruleFit(place, floorId ?? activeFloorId).map(({ x, y }) => ({ x, y }));
  store().updateOverrides(
    (old) => ({
      ...old,
      extraOpenings: [...old.extraOpenings, added],
      removedOpenings: [...old.removedOpenings, ...overruled],
    }),
    floorId,
  );
  const line = `Προστέθηκε ${kind === "window" ? "παράθυρο" : "πόρτα"} ${width} m στο ${placeText(place, 2)}`;
  return replaced.length > 0 ? `${line}, στη θέση ${counted(replaced.length, "ανοίγματος", "ανοιγμάτων")}` : line;
}

/** One that the user had added, or the elevations, is forgotten; one of the drawing is struck. */
export function removeDrawnOpening(bim: BimModel, opening: Opening, floorId?: string): string {
  const place = placeOf(opening);
  const { fit } = store().project;
  const next = withoutFitted(fit, opening);
  if (next !== fit) store().setFit(next ?? null);
  store().updateOverrides((old) => {
    const added = old.extraOpenings.filter(isAwayFrom(place, SAME_PLACE));
    const isDrawn = next === fit && added.length === old.extraOpenings.length;
    return {
      ...withKinds(old, isOfOther(bim, opening)),
      extraOpenings: added,
      ...(isDrawn && { removedOpenings: [...old.removedOpenings, place] }),
    };
  }, floorId);
  return `Αφαιρέθηκε άνοιγμα κοντά στο ${placeText(place, 2)}`;
}

export function turnDrawnOpening(bim: BimModel, opening: Opening, kind: OpeningKind): void {
  store().updateOverrides((old) => ({
    ...old,
    openingKinds: [...(old.openingKinds ?? []).filter(isOfOther(bim, opening)), { ...placeOf(opening), kind }],
  }));
}

/** Whether a stored place speaks of another opening of the model than this one. */
function isOfOther(bim: BimModel, opening: Opening): (place: Place) => boolean {
  const storey = storeyOfOpening(bim, opening);
  return (place) => openingNear(bim, pointOf(place), storey, OPENING_REACH) !== opening;
}

const withKinds = (overrides: InterpretationOverrides, stays: (place: Place) => boolean): InterpretationOverrides =>
  overrides.openingKinds
    ? { ...overrides, openingKinds: overrides.openingKinds.filter((entry) => stays(entry)) }
    : overrides;

/** A model that comes from no drawing holds the name itself. */
export function nameRoom(place: Place, name: string, storey?: number, floorId?: string): string {
  if (!name) return "Κενό όνομα χώρου";
  const { project, renameSpaceAt, updateOverrides } = store();
  if (project.source !== "dxf" || project.floors.length === 0) {
    const old = renameSpaceAt(pointOf(place), name, storey);
    return old === null ? "Δεν βρέθηκε χώρος στο σημείο." : `Χώρος «${old}» → «${name}»`;
  }
  updateOverrides(
    (old) => ({
      ...old,
      roomNames: [...old.roomNames.filter(isAwayFrom(place, ROOM_NAME_REACH)), { ...place, name }],
    }),
    floorId,
  );
  return `Χώρος στο ${placeText(place, 1)} → «${name}»`;
}

const isAwayFrom =
  (place: Place, reach: number) =>
  (other: Place): boolean =>
    dist(pointOf(place), pointOf(other)) > reach;

const pointOf = ({ x, y }: Place): Point => [x, y];
const placeOf = ({ center: [x, y] }: Opening): Place => ({ x, y });

const placeText = ({ x, y }: Place, decimals: number): string => `(${x.toFixed(decimals)}, ${y.toFixed(decimals)})`;
