import { footprintCenter } from "../bim/analysis/analyzePlan";
import type { BimModel, Wall } from "../bim/model";
import { type BuildParams, plansFromFloors, storeyPlanIds } from "../bim/params";
import { type BBox, bboxOfPoints, bboxOverlap } from "../geometry/box";
import { type Point, round } from "../geometry/vector";
import { bboxArea } from "../reading/sheets/boxes";
import { counted } from "../text/counted";
import type { Floor, Project } from "./project";

/** Metres from the origin up to which 3D views, which count in single precision, keep millimetres. */
const NEAR = 2000;

export interface Placement {
  floors: Floor[];
  /** What was moved, for the user. */
  lines: string[];
}

/**
 * Where the floors belong after a first look at their model: the building near the origin, though its drawing lies in
 * the coordinates of a national grid, and over the ground floor what was drawn elsewhere on its sheet. A floor that
 * the user has placed stays, and so does a building that notes or corrections refer to, or that lies on a survey. Null when nothing is to be moved.
 */
export function placeFloors(project: Project, bim: BimModel, params: BuildParams): Placement | null {
  const [ground, ...upper] = project.floors;
  const boxOf = outlines(project.floors, bim, params);
  const under = boxOf(ground);
  if (!under || params.plan3d) return null;

  const lines: string[] = [];
  const home = isFar(under) && !isReferredTo(project) ? homeFrom(under) : HERE;
  if (home !== HERE) {
    lines.push(`Οι συντεταγμένες του σχεδίου μετατοπίστηκαν κατά (${home.join(", ")}) m για αριθμητική ακρίβεια.`);
  }
  const placedGround = moved(ground, home);
  let laidOver = 0;
  const place = (floor: Floor): Floor => {
    const own = boxOf(floor);
    if (!own || meet(own, under)) return moved(floor, home);
    if (isPlaced(floor) || hasCorrections(floor)) return floor;
    // Drawn in the same coordinates as a ground floor that was moved before.
    if (meet(shifted(own, ground.offset), under)) return moved(floor, placedGround.offset);
    const offset = offsetOver(placedGround, floor);
    if (!offset) return floor;
    laidOver++;
    return { ...floor, offset };
  };
  const floors = [placedGround, ...upper.map(place)];
  if (laidOver > 0) {
    lines.push(`${counted(laidOver, "όροφος τοποθετήθηκε", "όροφοι τοποθετήθηκαν")} πάνω στο ισόγειο.`);
  }
  return floors.some((floor, i) => floor !== project.floors[i]) ? { floors, lines } : null;
}

/** Names the storeys that stand on nothing, or mostly beside the one below. */
export function hangingStoreys({ storeys, walls }: BimModel): string[] {
  const boxes = storeys.map(({ index }) => outlineOf(walls, index));
  return storeys.flatMap(({ name }, i) => {
    const [under, own] = [boxes[i - 1], boxes[i]];
    if (!under || !own) return [];
    const common = bboxOverlap(own, under);
    // A basement may be smaller than what stands on it.
    if (common && bboxArea(common) >= 0.5 * Math.min(bboxArea(own), bboxArea(under))) return [];
    const how = common ? "πατάει λιγότερο από το μισό" : "δεν πατάει πουθενά";
    return [`«${name}»: ${how} στον όροφο κάτω του· έλεγξε τη μετατόπιση της κάτοψής του.`];
  });
}

/** The offset that lays the middle of a floor's outline over that of the ground floor; null without an outline. */
export function offsetOver(ground: Floor, floor: Floor): Point | null {
  const under = footprintCenter(ground.dxf, ground.interpretation);
  const own = footprintCenter(floor.dxf, floor.interpretation);
  if (!under || !own) return null;
  const shift = (axis: 0 | 1) => round(under[axis] + ground.offset[axis] - own[axis], 3);
  return [shift(0), shift(1)];
}

/** Around the walls of the lowest storey that a floor serves. */
function outlines(floors: readonly Floor[], bim: BimModel, params: BuildParams) {
  const plans = storeyPlanIds(plansFromFloors(floors), params);
  return ({ id }: Floor): BBox | null => outlineOf(bim.walls, plans.indexOf(id));
}

/** Without parapets, which stand on the storey below, and fences. */
const outlineOf = (walls: readonly Wall[], storey: number): BBox | null =>
  bboxOfPoints(walls.filter((wall) => wall.storey === storey && !wall.kind).flatMap(({ start, end }) => [start, end]));

const HERE: Point = [0, 0];

/** Whether a building stands so far from the origin that 3D views tear it apart. */
export const isFar = ({ minX, minY }: Pick<BBox, "minX" | "minY">) => Math.max(Math.abs(minX), Math.abs(minY)) > NEAR;
/** What brings its corner to the origin, in whole metres. */
export const homeFrom = ({ minX, minY }: Pick<BBox, "minX" | "minY">): Point => [-Math.floor(minX), -Math.floor(minY)];

const isPlaced = ({ offset: [dx, dy] }: Floor) => dx !== 0 || dy !== 0;

const hasCorrections = ({ interpretation: { overrides } }: Floor) =>
  overrides !== undefined && Object.values(overrides).some((list) => list.length > 0);

/** Cameras go along with a building that moves. Notes near the origin were made on an earlier drawing there. */
const isReferredTo = ({ floors, annotations, site, bim }: Project) =>
  annotations.some(({ position: [x, y] }) => isFar({ minX: x, minY: y })) ||
  (site !== null && bim !== null) ||
  floors.some(hasCorrections);

const moved = (floor: Floor, by: Point): Floor =>
  by[0] === 0 && by[1] === 0 ? floor : { ...floor, offset: [floor.offset[0] + by[0], floor.offset[1] + by[1]] };

const shifted = (box: BBox, [dx, dy]: Point): BBox => ({
  minX: box.minX + dx,
  minY: box.minY + dy,
  maxX: box.maxX + dx,
  maxY: box.maxY + dy,
});

const meet = (a: BBox, b: BBox) => a.minX <= b.maxX && b.minX <= a.maxX && a.minY <= b.maxY && b.minY <= a.maxY;
