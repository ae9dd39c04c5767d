import type { Annotation } from "../bim/annotation";
import { buildBimFromPlans } from "../bim/assembly/buildBim";
import type { BimModel } from "../bim/model";
import { type BuildParams, plansFromFloors } from "../bim/params";
import { roomAt } from "../bim/spaces";
import { storeyLabel } from "../bim/storeyLabel";
import { add, type Point, sub } from "../geometry/vector";
import { layOver, type PlanLines, planLines } from "../reading/study/layOver";
import { applySite } from "../site/applySite";
import { asideOf, joinPlans } from "./joinPlans";
import { motionOf } from "./motion";
import type { Floor, Project } from "./project";
import { withOverrides } from "./relaid";
import { inRoom } from "./roomNames";

/** A storey of the building that a 3D plan shows floor by floor. */
interface Level {
  storey: number;
  name: string;
  floor: Floor;
  notes: Annotation[];
}

/** The building of a 3D plan, before it is built. */
export interface WholePlan {
  /** From the lowest one up. */
  levels: Level[];
  params: BuildParams;
}

/** The plans of a 3D plan over each other, as storeys at full height. Null for any other project. */
export function wholePlan({ plan3d, params: cut, ...project }: Project): WholePlan | null {
  if (!plan3d || !cut) return null;
  const hidden = new Map(Object.entries(plan3d.notes ?? {}));
  const storeys = plan3d.sheets
    .flatMap(({ id, storey, title }): Level[] => {
      const floor = project.floors.find((one) => one.id === id);
      const notes = id === project.activeFloorId ? project.annotations : (hidden.get(id) ?? []);
      return floor ? [{ storey: storey ?? 0, name: storey === null ? title : storeyLabel(storey), floor, notes }] : [];
    })
    .sort((a, b) => a.storey - b.storey);
  const below = storeys.filter(({ storey }) => storey < 0).length;
  // Without a ground floor the highest basement is what the others stand over.
  const ground = storeys[Math.min(below, storeys.length - 1)];
  if (!ground) return null;
  const under = linesOf(ground.floor);
  const levels: Level[] = [];
  let moved: Point = [0, 0];
  for (const level of storeys) {
    const { storey, floor } = level;
    const last = levels.at(-1);
    if (last?.storey === storey) {
      levels[levels.length - 1] = beside(last, movedBy(level, moved));
      continue;
    }
    const shift = floor === ground.floor ? null : layOver(under, linesOf(floor));
    moved = shift ? sub(add(ground.floor.offset, shift), floor.offset) : [0, 0];
    levels.push(movedBy(level, moved));
  }
  const { plan3d: _, storeyHeights: __, ...params } = cut;
  const basements = levels.filter(({ storey }) => storey < 0 && storey !== ground.storey).length;
  const storeyPlans = levels.map(({ floor }) => floor.id);
  return { levels, params: { ...params, storeys: levels.length, storeyPlans, basements } };
}

/** Without its place. */
const linesOf = ({ dxf, interpretation }: Floor): PlanLines => planLines(dxf, interpretation);

/** The project as the building that its 3D plan shows: for tables and for programs that ask for a building. */
export function withWholePlan(project: Project, { levels, params }: WholePlan): Project {
  const floors = levels.map(({ floor }) => floor);
  const bim = applySite(named(buildBimFromPlans(plansFromFloors(floors), params), levels), project.site);
  const annotations = levels.flatMap(({ notes }, storey) =>
    notes.map((note) => inRoom({ ...note, storey }, roomAt(bim, storey, note.position))),
  );
  const { plan3d: _, ...rest } = project;
  return { ...rest, floors, params, bim, annotations };
}

const named = (bim: BimModel, levels: readonly Level[]): BimModel => ({
  ...bim,
  storeys: bim.storeys.map((storey) => ({ ...storey, name: levels[storey.index]?.name ?? storey.name })),
});

function movedBy({ floor, notes, ...level }: Level, by: Point): Level {
  const moved = { ...floor, offset: add(floor.offset, by) };
  const motion = motionOf(floor, moved);
  return {
    ...level,
    floor: withOverrides(moved, motion),
    notes: notes.map((note) => ({ ...note, position: motion.place(note.position) })),
  };
}

/** Two plans of one storey stand beside each other. */
function beside(first: Level, second: Level): Level {
  const placed = movedBy(second, asideOf(first.floor, second.floor));
  const floor = { ...first.floor, ...joinPlans(first.floor, placed.floor) };
  return { ...first, floor, notes: [...first.notes, ...placed.notes] };
}
