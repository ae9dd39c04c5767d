import type { BimModel } from "../bim/model";
import { groundHeight } from "../bim/terrainHeight";
import { bboxCenter, bboxSize } from "../geometry/box";
import { pointInPolygon, polygonCentroid, type Ring } from "../geometry/polygon";
import { add, mul, type Point, perp, round, sub } from "../geometry/vector";
import { bearingOf, COMPASS8, type Compass, compassOf } from "../scene/compass";
import { dirVector } from "../scene/directions";
import type { SurroundingItem, SurroundingsSheet } from "../scene/surroundings";

/** A neighbouring building as a prism on the ground. */
export interface NeighbourSolid {
  /** "survey:<outline>" or "sheet:<item>". */
  id: string;
  /** Seen from the building. */
  dir: Compass;
  outline: Ring;
  baseZ: number;
  height: number;
  source: "survey" | "sheet";
  /** A default height is only an estimate. */
  heightFrom: "survey-text" | "sheet" | "default";
  text?: string;
}

const DEFAULT_HEIGHT = 6.5;
/** Metres to which a neighbour is moved off the plot. */
const FARTHEST = 200;

/** The survey's neighbours, and one building for each side on which only the surroundings sheet knows of one. */
export function neighbourSolids(
  bim: Pick<BimModel, "bbox" | "site" | "groundLevel">,
  northAngleDeg: number,
  sheet: SurroundingsSheet | null,
): NeighbourSolid[] {
  const centre = bboxCenter(bim.bbox);
  const half = Math.max(...bboxSize(bim.bbox)) / 2;
  const groundAt = (place: Point) => round(groundHeight(bim, place), 3);
  const items = sheet?.items ?? [];
  const solids: NeighbourSolid[] = [];

  for (const [i, outline] of (bim.site?.neighbours ?? []).entries()) {
    if (outline.length < 3) continue;
    const middle = polygonCentroid(outline);
    const [dx, dy] = sub(middle, centre);
    const dir = compassOf(bearingOf(dx, dy, northAngleDeg));
    const surveyed = bim.site?.neighbourHeights?.[i];
    const item = itemWithHeight(items, dir);
    solids.push({
      id: `survey:${i}`,
      dir,
      outline,
      baseZ: groundAt(middle),
      height: Math.max(2.5, surveyed ?? item?.height ?? DEFAULT_HEIGHT),
      source: "survey",
      heightFrom: typeof surveyed === "number" ? "survey-text" : item ? "sheet" : "default",
      text: item?.text,
    });
  }

  const plot = bim.site?.boundary;
  const surveyedSides = new Set(solids.map((solid) => solid.dir));
  for (const [i, { kind, dir, source, distance, height, text }] of items.entries()) {
    if (kind !== "neighbour" || source === "survey" || surveyedSides.has(dir)) continue;
    const away = dirVector(dir, northAngleDeg);
    const middleAt = (distance: number) => add(centre, mul(away, distance));
    let out = distance ?? half + 14;
    // Distances on the sheet are estimates, the plot is surveyed: no neighbour stands on it.
    while (plot && out < FARTHEST && isOn(houseAt(middleAt(out), away), plot)) out++;
    const middle = middleAt(out);
    solids.push({
      id: `sheet:${i}`,
      dir,
      outline: houseAt(middle, away),
      baseZ: groundAt(middle),
      height: Math.max(3, height ?? DEFAULT_HEIGHT),
      source: "sheet",
      heightFrom: height ? "sheet" : "default",
      text,
    });
  }
  return solids;
}

/** The sheet's neighbour with a height in this direction, else in one next to it. */
function itemWithHeight(items: readonly SurroundingItem[], dir: Compass): SurroundingItem | undefined {
  const neighbours = items.filter((item) => item.kind === "neighbour" && item.height);
  const eighths = (item: SurroundingItem) => (COMPASS8.indexOf(item.dir) - COMPASS8.indexOf(dir) + 8) % 8;
  return (
    neighbours.find((item) => item.dir === dir) ?? neighbours.find((item) => eighths(item) === 1 || eighths(item) === 7)
  );
}

const isOn = (house: Ring, plot: Ring): boolean =>
  house.some((corner) => pointInPolygon(corner, plot)) || plot.some((corner) => pointInPolygon(corner, house));

/** 12 m across the direction, 9 m along it. */
function houseAt(middle: Point, away: Point): Ring {
  const corners: Point[] = [
    [-6, -4.5],
    [6, -4.5],
    [6, 4.5],
    [-6, 4.5],
  ];
  return corners.map(([across, along]) => {
    const [x, y] = add(middle, add(mul(perp(away), across), mul(away, along)));
    return [round(x, 3), round(y, 3)];
  });
}
