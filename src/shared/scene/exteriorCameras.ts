import type { BimModel, Point3 } from "../bim/model";
import { groundHeight } from "../bim/terrainHeight";
import { type BBox, bboxCenter, bboxOfPoints, bboxSize } from "../geometry/box";
import { bearingOf, COMPASS_SHORT, compassOf } from "../geometry/compass";
import { pointInPolygon } from "../geometry/polygon";
import { distPointSeg } from "../geometry/segment";
import { add, dist, mul, norm, type Point, rotate, sub } from "../geometry/vector";
import { buffersOf } from "../meshes/meshBuffers";
import { isSite } from "../meshes/meshNames";
import { perRecord } from "../perRecord";
import type { Camera } from "./camera";
import type { View } from "./frameProjection";
import { centred, holds, nearestView, solidOf } from "./framing";
import { rayToPolygon } from "./outsideOfWall";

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

/** Degrees by which a view may turn aside from its diagonal, where a tree or a neighbour stands before it. */
const SIDESTEPS = [0, 8, -8, 16, -16, 24, -24];

/**
 * A person's view of the building from each diagonal, as near as it fits into the picture, from inside the plot where
 * that has the room. Named as if the drawing's +y were north.
 */
export function exteriorCameras(bim: BimModel): Camera[] {
  const solid = solidOf(bim);
  const plot = plotBox(bim);
  return CORNERS.map((corner, i) => {
    const towards = (degrees: number) => viewFrom(rotate(norm(corner), (degrees * Math.PI) / 180), bim, solid, plot);
    const clear = SIDESTEPS.find((degrees) => !isHidden(towards(degrees), bim));
    return { id: `ext-${i}`, name: sideName(corner, 0), type: "exterior", ...towards(clear ?? 0) };
  });
}

export function aerialCamera(bim: BimModel): Camera {
  const [x, y] = bboxCenter(bim.bbox);
  const top = bim.bbox3.max[2];
  const solid = solidOf(bim);
  const viewAt = (away: number) =>
    centred({ position: [x - away, y - away, top + away], target: [x, y, top / 2], fov: 45 }, solid);
  return { id: "aerial", name: "Αεροφωτογραφία", type: "aerial", ...nearestView(reachOf(bim), viewAt, solid) };
}

/** From the middle of the building to its farthest corner, and a step. */
const reachOf = ({ bbox }: BimModel): number => 1 + Math.hypot(...bboxSize(bbox)) / 2;

const FOV = 50;
/** A wider picture would bend the building. */
const WIDEST = 75;

function viewFrom(direction: Point, bim: BimModel, solid: readonly Point3[], plot: PlotBox | null): View {
  const centre = bboxCenter(bim.bbox);
  const level = bim.groundLevel ?? 0;
  const lookFrom = (at: Point, fov = FOV, eye = EYE_HEIGHT): View => {
    const position: Point3 = [...at, Math.max(level + eye, groundHeight(bim, at) + EYE_HEIGHT)];
    return centred({ position, target: [...centre, position[2]], fov }, solid);
  };
  const freely = (eye?: number) =>
    nearestView(reachOf(bim), (away) => lookFrom(add(centre, mul(direction, away)), FOV, eye), solid);

  const free = freely();
  if (!plot) return free;
  const [x, y] = free.position;
  const at: Point = [
    Math.min(plot.maxX - 1, Math.max(plot.minX + 1, x)),
    Math.min(plot.maxY - 1, Math.max(plot.minY + 1, y)),
  ];
  if (dist(at, [x, y]) < 0.01) return free;
  for (let fov = FOV; fov <= WIDEST && !isNear(at, bim.bbox, 0.5); fov++) {
    const view = lookFrom(at, fov);
    if (holds(view, solid)) return view;
  }
  // The plot leaves no room: a view from the street, over the fence.
  return freely(Math.max(EYE_HEIGHT, plot.fenceHeight + 0.6));
}

/** Whether a tree stands right before the lens, or a neighbour's house before the building. */
function isHidden({ position: [x, y, z], target }: View, bim: BimModel): boolean {
  const { bbox, site } = bim;
  const eye: Point = [x, y];
  const middle: Point = [target[0], target[1]];
  const halfWay = mul(add(eye, middle), 0.5);
  if (treePoints(bim).some(([px, py, height]) => height > z && distPointSeg([px, py], eye, halfWay) < 1)) return true;
  if (!site) return false;
  const ahead = norm(sub(middle, eye));
  const free = dist(eye, middle) - Math.hypot(...bboxSize(bbox)) / 2;
  return (
    site.trees.some(({ position, radius }) => distPointSeg(position, eye, halfWay) < radius + 1) ||
    site.neighbours.some((ring) => pointInPolygon(eye, ring) || (rayToPolygon(eye, ahead, ring) ?? free) < free)
  );
}

/** Trees that came with a model are known by their faces alone. Lower things don't stand before a lens. */
const treePoints = perRecord(({ imported = [] }: BimModel): Point3[] =>
  imported.filter(isSite).flatMap((mesh) => {
    const { positions } = buffersOf(mesh);
    const points: Point3[] = [];
    for (let i = 0; i + 2 < positions.length; i += 3) {
      if (positions[i + 2] > EYE_HEIGHT) points.push([positions[i], positions[i + 1], positions[i + 2]]);
    }
    return points;
  }),
);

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
