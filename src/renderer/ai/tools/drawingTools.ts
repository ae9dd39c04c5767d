import type { BimModel } from "../../../shared/bim/model";
import { defaultParams, plansFromFloors, storeyPlanIds } from "../../../shared/bim/params";
import { BLOCK_ROLES, LAYER_ROLES } from "../../../shared/interpretation/layerRoles";
import type { Interpretation } from "../../../shared/interpretation/record";
import type { Floor } from "../../../shared/project/project";
import { showsOpening } from "../../building/corrections";
import { addDrawnOpening, nameRoom, removeDrawnOpening } from "../../building/drawnCorrections";
import { canAddOpenings } from "../../building/openings";
import { withBlockRole, withLayerRole } from "../../drawings/edits";
import { keepingStale } from "../../store/steps";
import { store } from "../../store/store";
import { type Asked, type Input, isPlace, placeOf, pointOf, records, rolesOf, type Tool } from "./asked";

const NO_PLACE = "Μη έγκυρη θέση.";

const floorOf = ({ floorId }: Asked): Floor | undefined => store().project.floors.find(({ id }) => id === floorId);

const interpretationOf = (floorId: string): Interpretation => (floorOf({ floorId, notes: [] }) as Floor).interpretation;

/** A tool that changes what the drawing means. */
const onFloor =
  (change: (input: Input, floorId: string) => string): Tool =>
  (input, asked) => {
    const floor = floorOf(asked);
    return floor ? change(input, floor.id) : "Δεν υπάρχει η κάτοψη DXF για αυτή την αλλαγή.";
  };

/** One that corrects what the model shows: the model takes it up, and it asks nothing of the parameters. */
const correction =
  (change: Tool): Tool =>
  (input, asked) =>
    keepingStale(() => change(input, asked), ["params"]);

/** One edit after the other, as if the user had made them. */
const withAll =
  <Role>(
    roles: ReadonlyMap<string, Role>,
    edit: (name: string, role: Role) => (old: Interpretation) => Interpretation,
  ) =>
  (old: Interpretation): Interpretation =>
    [...roles].reduce((now, [name, role]) => edit(name, role)(now), old);

export const DRAWING_TOOLS: Readonly<Record<string, Tool>> = {
  set_layer_roles: onFloor((input, floorId) => {
    const { roles, line } = rolesOf("Ρόλοι layers", {
      ...{ items: records(input.layers), key: "name", known: LAYER_ROLES },
      names: interpretationOf(floorId).layers.map(({ name }) => name),
    });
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
    const given = (value: unknown, old: number) => (Number(value) > 0 ? Number(value) : old);
    store().updateInterpretation(
      ({ wallThicknessHints: old, ...rest }) => ({
        ...rest,
        wallThicknessHints: { exterior: given(exterior, old.exterior), interior: given(interior, old.interior) },
      }),
      floorId,
    );
    return `Πάχη τοίχων: εξωτ. ${exterior} m, εσωτ. ${interior} m`;
  }),

  set_floor_alignment({ floorId, offset, rotationDeg }) {
    const floor = store().project.floors.find(({ id, name }) => id === floorId || name === floorId);
    if (!floor) return `Άγνωστος όροφος ${floorId}`;
    const point = pointOf(offset);
    const patch = { ...(point && { offset: point }), ...(Number.isFinite(rotationDeg) && { rotationDeg }) };
    store().updateFloor(floor.id, patch as Partial<Floor>);
    return `Ευθυγράμμιση ${floor.name}: ${JSON.stringify(patch)}`;
  },

  add_opening: correction((input, asked) => {
    const place = placeOf(input);
    const floor = floorOf(asked);
    if (!isPlace(place)) return NO_PLACE;
    if (!floor) return "Το μοντέλο δεν έγινε από κάτοψη: δεν δέχεται νέα ανοίγματα.";
    if (!canAddOpenings(floor)) {
      return store().project.plan3d
        ? "Αυτή η κάτοψη δεν δέχεται νέα ανοίγματα από εδώ: πρόσθεσέ τα στην ενότητα «3D κάτοψη»."
        : "Αυτή η κάτοψη δεν δέχεται νέα ανοίγματα: έχει ήδη όσα δηλώθηκαν.";
    }
    return addDrawnOpening(input.kind === "window" ? "window" : "door", place, Number(input.width), floor.id);
  }),

  remove_opening: correction(
    onFloor((input, floorId) => {
      const place = placeOf(input);
      return isPlace(place) ? removeDrawnOpening(place, floorId) : NO_PLACE;
    }),
  ),

  rename_room: correction((input, asked) => {
    const place = placeOf(input);
    const storey = typeof input.storey === "number" ? input.storey : undefined;
    return isPlace(place) ? nameRoom(place, String(input.name ?? "").trim(), storey, asked.floorId) : NO_PLACE;
  }),
};

/** Says why walls are as thick as before; null where they have changed. */
export function unchangedWalls(before: BimModel, { walls }: BimModel): string | null {
  const isSame =
    walls.length === before.walls.length && walls.every((wall, i) => wall.thickness === before.walls[i].thickness);
  return isSame ? "Τα πάχη των τοίχων έμειναν όπως είναι: μετριούνται από τις διπλές γραμμές του σχεδίου." : null;
}

/**
 * Looks for an opening that was added to the drawing in the model that was built since. Where it found no place it is
 * forgotten, or it would turn up after some later change; the answer then says so, and is null otherwise.
 */
export function withdrawUnplaced(input: Input, { floorId }: Asked, bim: BimModel): string | null {
  const { project, updateOverrides } = store();
  const { x, y } = placeOf(input);
  const isAdded = ({ x: ownX, y: ownY }: { x: number; y: number }) => ownX === x && ownY === y;
  const floor = project.floors.find(({ id }) => id === floorId);
  if (!floor?.interpretation.overrides?.extraOpenings.some(isAdded)) return null;
  const plans = storeyPlanIds(plansFromFloors(project.floors), project.params ?? defaultParams());
  if (plans.some((plan, storey) => plan === floorId && showsOpening(bim, storey, [x, y]))) return null;
  updateOverrides(
    (old) => ({ ...old, extraOpenings: old.extraOpenings.filter((opening) => !isAdded(opening)) }),
    floorId,
  );
  return `Δεν χώρεσε άνοιγμα στο (${x.toFixed(2)}, ${y.toFixed(2)}): χρειάζεται τοίχος, μακριά από άλλα ανοίγματα.`;
}
