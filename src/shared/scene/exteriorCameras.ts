import type { BimModel } from "../bim/model";
import { groundHeight } from "../bim/terrainHeight";
import { type BBox, bboxCenter, bboxOfPoints, bboxSize } from "../geometry/box";
import { bearingOf, COMPASS_SHORT, compassOf } from "../geometry/compass";
import { dist, type Point, round } from "../geometry/vector";
import type { Camera } from "./camera";

const EYE_HEIGHT = 1.7;

/** Of the drawing. */
const CORNERS: Point[] = [
  [-1, -1],
  [1, -1],
  [1, 1],
  [-1, 1],
];

const sideName = ([dx, dy]: Point, northAngleDeg: number): string =>
  `Εξωτερική ${COMPASS_SHORT[compassOf(bearingOf(dx, dy, northAngleDeg))]}`;

const GIVEN_NAME = new RegExp(`^Εξωτερική (${Object.values(COMPASS_SHORT).join("|")})$`);

/** The outside views with the names of their sides by this north. A name that the user gave stays. */
export const withSideNames = (cameras: readonly Camera[], northAngleDeg: number): Camera[] =>
  cameras.map((camera) => {
    const corner = CORNERS[Number(/^ext-(\d)$/.exec(camera.id)?.[1] ?? -1)];
    const name = corner && GIVEN_NAME.test(camera.name) ? sideName(corner, northAngleDeg) : camera.name;
    return name === camera.name ? camera : { ...camera, name };
  });

/**
 * A person's view of the building from each diagonal, from inside the plot when there is one. Named as if the drawing's
 * +y were north.
 */
export function exteriorCameras(bim: BimModel): Camera[] {
  const centre = bboxCenter(bim.bbox);
  const away = viewingDistance(bim.bbox);
  const plot = plotBox(bim);
  return CORNERS.map((corner, i) => {
    const [dx, dy] = corner;
    const wanted: Point = [centre[0] + (dx * away) / Math.SQRT2, centre[1] + (dy * away) / Math.SQRT2];
    const { at, eye, fov } = standInPlot(wanted, centre, bim.bbox, plot);
    return {
      id: `ext-${i}`,
      name: sideName(corner, 0),
      type: "exterior",
      position: [at[0], at[1], Math.max(eye, groundHeight(bim, at) + EYE_HEIGHT)],
      target: [centre[0], centre[1], 0.4 * bim.bbox3.max[2]],
      fov,
    };
  });
}

export function aerialCamera(bim: BimModel): Camera {
  const [x, y] = bboxCenter(bim.bbox);
  const away = 0.8 * viewingDistance(bim.bbox);
  const top = bim.bbox3.max[2];
  return {
    id: "aerial",
    name: "Αεροφωτογραφία",
    type: "aerial",
    position: [x - away, y - away, top + away],
    target: [x, y, top / 2],
    fov: 45,
  };
}

const viewingDistance = (box: BBox): number => Math.max(10, 1.3 * Math.hypot(...bboxSize(box)));

/** Moves a camera from beyond the plot into it; what it loses in distance it gains in angle. */
function standInPlot(wanted: Point, centre: Point, building: BBox, plot: PlotBox | null) {
  const free = { at: wanted, eye: EYE_HEIGHT, fov: 50 };
  if (!plot) return free;
  const at: Point = [
    Math.min(plot.maxX - 1, Math.max(plot.minX + 1, wanted[0])),
    Math.min(plot.maxY - 1, Math.max(plot.minY + 1, wanted[1])),
  ];
  const pulled = dist(at, centre) / dist(wanted, centre);
  // A house on the plot line leaves no room there: better a view from the street than from inside a wall.
  if (pulled >= 0.98 || isNear(at, building, 0.5)) return free;
  const ratio = Math.max(0.25, pulled);
  return {
    at,
    // This near, a plot wall would fill the picture: look over it.
    eye: ratio < 0.6 ? Math.max(EYE_HEIGHT, plot.fenceHeight + 0.6) : EYE_HEIGHT,
    fov: Math.min(75, round(50 / Math.sqrt(ratio), 0)),
  };
}

const isNear = ([x, y]: Point, box: BBox, margin: number): boolean =>
  x > box.minX - margin && x < box.maxX + margin && y > box.minY - margin && y < box.maxY + margin;

export interface PlotBox extends BBox {
  fenceHeight: number;
}

/** Extent of the plot by its fences, else by the survey; null unless it surrounds the building with room to stand. */
export function plotBox(bim: BimModel): PlotBox | null {
  const fences = bim.walls.filter((wall) => wall.kind === "fence");
  const fenced = fences.flatMap((fence) => [fence.start, fence.end]);
  const box = bboxOfPoints(fenced) ?? bboxOfPoints(bim.site?.boundary ?? []);
  if (!box) return null;

  const building = bim.bbox;
  const surrounds =
    box.minX <= building.minX + 0.5 &&
    box.maxX >= building.maxX - 0.5 &&
    box.minY <= building.minY + 0.5 &&
    box.maxY >= building.maxY - 0.5;
  const [width, depth] = bboxSize(box);
  const [ownWidth, ownDepth] = bboxSize(building);
  if (!surrounds || width <= ownWidth + 2 || depth <= ownDepth + 2) return null;
  return { ...box, fenceHeight: Math.max(0, ...fences.map((fence) => fence.height)) || 1.6 };
}
