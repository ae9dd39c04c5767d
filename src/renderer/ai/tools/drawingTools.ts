/*
 * Turns the assistant's wishes about floor plans into edits of the stored project, each answered
 * with a line that says what was done or refused. The role and thickness tools work on the drawing
 * that was active when the question was put, the place tools on a checked point with its storey
 * and plan, and the alignment tool on a floor it names itself. Handlers take ids and read the
 * store again, so an edit is visible to the line that reports it. The two exported functions at
 * the end judge a model built after the edits, so they belong after a rebuild.
 */
import type { BimModel } from "../../../shared/bim/model";
import { type Range, withinRanges } from "../../../shared/bim/paramRanges";
import { defaultParams, plansFromFloors, storeyPlanIds } from "../../../shared/bim/params";
import { roomAt } from "../../../shared/bim/spaces";
import { BLOCK_ROLES, LAYER_ROLES } from "../../../shared/interpretation/layerRoles";
import type { Interpretation } from "../../../shared/interpretation/record";
import type { Floor } from "../../../shared/project/project";
import { showsOpening } from "../../building/corrections";
import { addDrawnOpening, nameRoom, OPENING_REACH, removeDrawnOpening } from "../../building/drawnCorrections";
import { canAddOpenings, openingNear } from "../../building/openings";
import { withBlockRole, withLayerRole } from "../../drawings/edits";
import { keepingStale } from "../../store/steps";
import { store } from "../../store/store";
import {
  type Asked,
  hasChanged,
  type Input,
  isPlace,
  missingStorey,
  placeOf,
  pointOf,
  records,
  rolesOf,
  type Tool,
  UNCHANGED,
} from "./asked";

/** Metres. */
const WALL_THICKNESS: Range = [0.03, 1.5];

/**
 * Searches the store as it is now by the id from the time of asking, so a floor removed in between
 * gives undefined.
 */
const floorOf = ({ floorId }: Asked): Floor | undefined => store().project.floors.find(({ id }) => id === floorId);

/**
 * The cast holds only while the floor exists, which onFloor has checked before a handler runs.
 * Each call reads the store anew, so a call after an update sees the new interpretation. The empty
 * notes only fill the type: floorOf reads nothing but the id.
 */
const interpretationOf = (floorId: string): Interpretation => (floorOf({ floorId, notes: [] }) as Floor).interpretation;

/** A tool that changes what the drawing means. */
const onFloor =
  (change: (input: Input, floorId: string) => string): Tool =>
  (input, asked) => {
    // Only the id goes on to the handler. A floor object held across an update could be out of
    // date.
    const floor = floorOf(asked);
    return floor ? change(input, floor.id) : "Δεν υπάρχει η κάτοψη DXF για αυτή την αλλαγή.";
  };

/** One edit after the other, as if the user had made them. */
const withAll =
  <Role>(
    roles: ReadonlyMap<string, Role>,
    edit: (name: string, role: Role) => (old: Interpretation) => Interpretation,
  ) =>
  (old: Interpretation): Interpretation =>
    [...roles].reduce((now, [name, role]) => edit(name, role)(now), old);

/**
 * onFloor is a const and has to stand above this table, which calls it while being built. atPlace
 * is a function declaration, hoisted, and may stand below.
 */
export const DRAWING_TOOLS: Readonly<Record<string, Tool>> = {
  set_layer_roles: onFloor((input, floorId) => {
    const { roles, line } = rolesOf("Ρόλοι layers", {
      ...{ items: records(input.layers), key: "name", known: LAYER_ROLES },
      names: interpretationOf(floorId).layers.map(({ name }) => name),
    });
    // All accepted roles go into one update, folded one after the other by withAll. When none was
    // accepted the store is left alone, and the line still tells what was refused.
    if (roles.size > 0) store().updateInterpretation(withAll(roles, withLayerRole), floorId);
    return line;
  }),

  set_block_roles: onFloor((input, floorId) => {
    const { roles, line } = rolesOf("Ρόλοι blocks", {
      ...{ items: records(input.blocks), key: "name", known: BLOCK_ROLES },
      names: interpretationOf(floorId).blocks.map(({ name }) => name),
    });
    if (roles.size > 0) store().updateInterpretation(withAll(roles, withBlockRole), floorId);
    return line;
  }),

  set_wall_thickness: onFloor(({ exterior, interior }, floorId) => {
    // A value that is no number is left out altogether. As an undefined field it would overwrite
    // the stored hint in the spread below.
    const asked = {
      ...(typeof exterior === "number" && { exterior }),
      ...(typeof interior === "number" && { interior }),
    };
    const [given, refused] = withinRanges(asked, { exterior: WALL_THICKNESS, interior: WALL_THICKNESS });
    // The merge keeps the thickness that was not given: hints of 0.3 outside and 0.1 inside with a
    // given interior of 0.12 become 0.3 and 0.12. The same numbers again compare as equal, so
    // hasChanged takes the step back.
    const isDone = hasChanged("floors", () =>
      store().updateInterpretation(
        ({ wallThicknessHints, ...rest }) => ({ ...rest, wallThicknessHints: { ...wallThicknessHints, ...given } }),
        floorId,
      ),
    );
    // Read after the update, so the answer tells both thicknesses as they now stand, also the one
    // that was not asked for.
    const { wallThicknessHints: now } = interpretationOf(floorId);
    const told = isDone ? `εξωτ. ${now.exterior} m, εσωτ. ${now.interior} m` : UNCHANGED;
    return [`Πάχη τοίχων: ${told}`, ...refused.map((one) => `δεν γίνεται: ${one}`)].join(" · ");
  }),

  set_floor_alignment({ floorId, offset, rotationDeg }) {
    // Either the id or the name will do. Where two floors share a name, the first in the list is
    // taken.
    const floor = store().project.floors.find(({ id, name }) => id === floorId || name === floorId);
    if (!floor) return `Άγνωστος όροφος ${floorId}`;
    const point = pointOf(offset);
    // An offset that is not exactly two finite numbers is dropped, as is a rotation that is no
    // number; the other one still applies.
    const patch: Partial<Floor> = {
      ...(point && { offset: point }),
      ...(typeof rotationDeg === "number" && { rotationDeg }),
    };
    const isDone = hasChanged("floors", () => store().updateFloor(floor.id, patch));
    return `Ευθυγράμμιση ${floor.name}: ${isDone ? JSON.stringify(patch) : UNCHANGED}`;
  },

  add_opening: atPlace(({ place, storey, floor }, input) => {
    // The floor is absent only where the project has no floors at all; spotOf turns the other
    // cases into a refusal.
    if (!floor) return "Το μοντέλο δεν έγινε από κάτοψη: δεν δέχεται νέα ανοίγματα.";
    if (!canAddOpenings(store().project, floor)) {
      return store().project.plan3d
        ? "Αυτή η κάτοψη δεν δέχεται νέα ανοίγματα από εδώ: πρόσθεσέ τα στην ενότητα «3D κάτοψη»."
        : "Αυτή η κάτοψη δεν δέχεται νέα ανοίγματα: έχει ήδη όσα δηλώθηκαν.";
    }
    // Whatever is not exactly "window" counts as a door, a missing kind too.
    const kind = input.kind === "window" ? "window" : "door";
    return addDrawnOpening(kind, place, Number(input.width), storey, floor.id);
  }),

  remove_opening: atPlace(({ place: { x, y }, storey, floor }) => {
    // The opening is looked up in the built model but removed through the drawing, so both are
    // needed.
    const { bim } = store().project;
    if (!floor || !bim) return "Δεν υπάρχει η κάτοψη DXF για αυτή την αλλαγή.";
    const opening = openingNear(bim, [x, y], storey, OPENING_REACH);
    return opening
      ? removeDrawnOpening(bim, opening, floor.id)
      : `Δεν βρέθηκε άνοιγμα κοντά στο (${x.toFixed(2)}, ${y.toFixed(2)}): δεν αφαιρέθηκε κανένα.`;
  }),

  rename_room: atPlace(({ place, storey, floor }, input) => {
    const name = String(input.name ?? "").trim();
    const { bim } = store().project;
    // Only a project with a drawing and a model is checked for a room at the point. An empty name
    // skips the refusal and goes on to nameRoom.
    const isOutside = floor && bim && roomAt(bim, storey, [place.x, place.y]) === undefined;
    if (name && isOutside) return "Δεν βρέθηκε χώρος στο σημείο.";
    // Without a drawing, spotOf fills in storey 0 when none was named. That guess is not passed
    // on: nameRoom then gets undefined.
    return nameRoom(place, name, floor || typeof input.storey === "number" ? storey : undefined, floor?.id);
  }),
};

/** A place on the plan, with its storey and the drawing that serves it; imported models have none. */
interface Spot {
  /**
   * Finite numbers, as spotOf has checked.
   */
  place: { x: number; y: number };
  storey: number;
  floor?: Floor;
}

/** A tool that corrects what the model shows: the model takes it up, and it asks nothing of the parameters. */
function atPlace(change: (spot: Spot, input: Input) => string): Tool {
  return (input, asked) => {
    // A text in place of a spot is a refusal. It goes straight out as the answer and the change is
    // not run.
    const spot = spotOf(input, asked);
    return typeof spot === "string" ? spot : keepingStale(() => change(spot, input), ["params"]);
  };
}

/** On the storey that the tool names, else on the one that was on show. Says why there is no such place. */
function spotOf(input: Input, asked: Asked): Spot | string {
  // The coordinates pass through Number, so "3.5" serves as well as 3.5, while a missing one
  // becomes NaN and is refused.
  const place = placeOf(input);
  if (!isPlace(place)) return "Μη έγκυρη θέση.";
  const { project } = store();
  const { bim, floors } = project;
  const named = typeof input.storey === "number" ? input.storey : undefined;
  const missing = bim && named !== undefined && missingStorey(bim, named);
  if (missing) return `Δεν άλλαξε τίποτα: ${missing}.`;
  if (floors.length === 0) return { place, storey: named ?? 0 };
  const plans = storeyPlanIds(plansFromFloors(floors), project.params ?? defaultParams());
  // The position in plans is the storey. With plans a, b, b and b on show, the storey is 1, the
  // lowest that b serves. A floor not among them gives -1, which finds no plan and ends in the
  // refusal below.
  const storey = named ?? plans.indexOf(asked.floorId ?? "");
  const floor = floors.find(({ id }) => id === plans[storey]);
  return floor ? { place, storey, floor } : "Δεν άλλαξε τίποτα: η κάτοψη δεν φαίνεται πια στο μοντέλο.";
}

/** Says why walls are as thick as before; null where they have changed. */
export function unchangedWalls(before: BimModel, { walls }: BimModel): string | null {
  // Walls are compared by position and exact thickness, so a differing number of walls already
  // counts as a change.
  const isSame =
    walls.length === before.walls.length && walls.every((wall, i) => wall.thickness === before.walls[i].thickness);
  return isSame ? "Τα πάχη των τοίχων έμειναν όπως είναι: μετριούνται από τις διπλές γραμμές του σχεδίου." : null;
}

/**
 * Looks for an opening that was added to the drawing in the model that was built since. Where it found no place it is
 * forgotten, or it would turn up after some later change; the answer then says so, and is null otherwise.
 */
export function withdrawUnplaced(input: Input, asked: Asked, bim: BimModel): string | null {
  const spot = spotOf(input, asked);
  if (typeof spot === "string" || !spot.floor) return null;
  const { place, storey, floor } = spot;
  const { x, y } = place;
  // Exact equality: an added opening matches only if both stored coordinates are the very numbers
  // of this input.
  const isAdded = ({ x: ownX, y: ownY }: { x: number; y: number }) => ownX === x && ownY === y;
  // Null where no such opening is on record, also without any overrides, or where the model shows
  // one at the place. Only one that is recorded but not shown goes on to be removed.
  if (!floor.interpretation.overrides?.extraOpenings.some(isAdded) || showsOpening(bim, storey, [x, y])) return null;
  store().updateOverrides(
    (old) => ({ ...old, extraOpenings: old.extraOpenings.filter((opening) => !isAdded(opening)) }),
    floor.id,
  );
  return `Δεν χώρεσε άνοιγμα στο (${x.toFixed(2)}, ${y.toFixed(2)}): χρειάζεται τοίχος, μακριά από άλλα ανοίγματα.`;
}
