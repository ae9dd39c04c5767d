import { bboxCenter, bboxOfPoints, isInBox } from "../geometry/box";
import { halfTurn } from "../geometry/compass";
import { orientedBBox } from "../geometry/hull";
import { pointInPolygon, polygonCentroid, type Ring } from "../geometry/polygon";
import { type Point, rotate, round, sub } from "../geometry/vector";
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
 * Where a plan that was drawn on the survey lay before its building was moved to the origin by `moved`; null for a plan
 * that was drawn elsewhere, and where the survey's own outline tells more.
 */
export function asDrawnOnSurvey(
  { buildingOutline, bbox }: Pick<SiteData, "buildingOutline" | "bbox">,
  footprint: Ring | null,
  moved: Readonly<Point>,
): Placement | null {
  if (buildingOutline || !bbox || !footprint || (moved[0] === 0 && moved[1] === 0)) return null;
  const isOnIt = isInBox(sub(polygonCentroid(footprint), moved), bbox);
  return isOnIt ? { anchor: [-moved[0], -moved[1]], rotationDeg: 0 } : null;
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

/** How many of 60 × 60 places over the first ring lie in both. */
function overlap(ring: Ring, other: Ring): number {
  const box = bboxOfPoints(ring);
  if (!box) return 0;
  let shared = 0;
  for (let i = 0.5; i < 60; i++) {
    for (let j = 0.5; j < 60; j++) {
      const p: Point = [box.minX + ((box.maxX - box.minX) * i) / 60, box.minY + ((box.maxY - box.minY) * j) / 60];
      if (pointInPolygon(p, ring) && pointInPolygon(p, other)) shared++;
    }
  }
  return shared;
}
