import { bboxCenter, bboxOfPoints, bboxSize, isInBox } from "../geometry/box";
import { halfTurn } from "../geometry/compass";
import { orientedBBox } from "../geometry/hull";
import { pointInPolygon, polygonArea, polygonCentroid, type Ring } from "../geometry/polygon";
import { type Point, rotate, round, sub } from "../geometry/vector";
import { buildingToSite } from "./placement";
import type { Placement, SiteData } from "./types";

const DEGREE = Math.PI / 180;

/**
 * Lays the survey under the building: the footprint on the survey's outline of it, else, unturned, on the middle of the
 * plot or of the whole drawing.
 */
export function autoAnchor(
  { buildingOutline, boundary, bbox }: Pick<SiteData, "buildingOutline" | "boundary" | "bbox">,
  footprint: Ring | null,
): Placement {
  const middle = footprint ? polygonCentroid(footprint) : ([0, 0] satisfies Point);
  const rotationDeg = buildingOutline && footprint ? turnOnto(footprint, buildingOutline) : 0;
  const target = buildingOutline ?? boundary;
  const [x, y] = target ? polygonCentroid(target) : bbox ? bboxCenter(bbox) : [0, 0];
  const [dx, dy] = rotate(middle, -rotationDeg * DEGREE);
  return { anchor: [round(x - dx, 3), round(y - dy, 3)], rotationDeg };
}

/**
 * Whether a building that was drawn on the survey lies on it where its drawing has it: not where that was drawn elsewhere,
 * and not beside the plot where the survey's own outline tells more.
 */
export function isDrawnOnSurvey(
  { buildingOutline, boundary, bbox }: Pick<SiteData, "buildingOutline" | "boundary" | "bbox">,
  footprint: Ring | null,
  drawn: Placement,
): boolean {
  if (!bbox || !footprint) return false;
  const middle = buildingToSite(polygonCentroid(footprint), drawn);
  return buildingOutline ? !!boundary && pointInPolygon(middle, boundary) : isInBox(middle, bbox);
}

/** The share of the larger one that a house and its outline in a survey have in common, at least. */
const COVERS = 0.5;

/** Whether an outline is that of the house, and not of an old shed that makes room for it. */
export function isOutlineOf(footprint: Ring, outline: Ring): boolean {
  const turn = turnOnto(footprint, outline) * DEGREE;
  const house = centred(footprint);
  const [width, depth] = bboxSize(bboxOfPoints(house) ?? { minX: 0, minY: 0, maxX: 0, maxY: 0 });
  const places = overlap(
    house,
    centred(outline).map((p) => rotate(p, turn)),
  );
  const larger = Math.max(...[footprint, outline].map((ring) => Math.abs(polygonArea(ring))));
  return (places * width * depth) / PLACES ** 2 >= COVERS * larger;
}

/**
 * The turn of the survey, in degrees, after which its outline covers most of the footprint. Of the four that lay the
 * smallest enclosing rectangles over each other, equal ones by a hair, the least.
 */
function turnOnto(footprint: Ring, outline: Ring): number {
  const start = orientedBBox(footprint).angle - orientedBBox(outline).angle;
  const turns = [0, 1, 2, 3]
    .map((quarters) => halfTurn(round(start / DEGREE + 90 * quarters, 2)))
    .sort((a, b) => Math.abs(a) - Math.abs(b));
  const house = centred(footprint);
  const drawn = centred(outline);
  let best = turns[0];
  let most = 0;
  for (const turn of turns) {
    const covered = overlap(
      house,
      drawn.map((p) => rotate(p, turn * DEGREE)),
    );
    if (covered <= most * 1.01) continue;
    most = covered;
    best = turn;
  }
  return best;
}

function centred(ring: Ring): Ring {
  const middle = polygonCentroid(ring);
  return ring.map((p) => sub(p, middle));
}

/** So many places along each side of a ring's box are tried. */
const PLACES = 60;

/** How many places over the first ring lie in both. */
function overlap(ring: Ring, other: Ring): number {
  const box = bboxOfPoints(ring);
  if (!box) return 0;
  let shared = 0;
  for (let i = 0.5; i < PLACES; i++) {
    for (let j = 0.5; j < PLACES; j++) {
      const p: Point = [
        box.minX + ((box.maxX - box.minX) * i) / PLACES,
        box.minY + ((box.maxY - box.minY) * j) / PLACES,
      ];
      if (pointInPolygon(p, ring) && pointInPolygon(p, other)) shared++;
    }
  }
  return shared;
}
