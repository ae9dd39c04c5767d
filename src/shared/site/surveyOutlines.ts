import { boxOfLine, findByPlace } from "../bim/geometry/boxIndex";
import { lieTogether } from "../checks";
import type { DxfEntity, TextRecord } from "../dxf/model";
import { bboxOfPoints } from "../geometry/box";
import { bulgePolyline } from "../geometry/curve";
import { pointInPolygon, polygonArea, polygonCentroid, type Ring } from "../geometry/polygon";
import type { Segment } from "../geometry/segment";
import { dist, mul, type Point } from "../geometry/vector";
import { withoutAccents } from "../text/withoutAccents";
import { chainLoops } from "./chainLoops";
import { withoutSlips } from "./polylines";

/** Ends of lines that are one corner, metres. */
const SAME_CORNER = 0.05;

/** A line or polyline in survey metres; nothing of other kinds. */
export function linesOf(entity: DxfEntity, toMeters: number): Point[][] {
  if (entity.kind !== "line" && entity.kind !== "polyline") return [];
  const points =
    entity.kind === "line" ? [entity.a, entity.b] : bulgePolyline(entity.points, entity.bulges, entity.closed);
  const line = withoutSlips(points.map((p) => mul(p, toMeters)));
  return line.length < 2 ? [] : [line];
}

/** Closed outlines, also those of hatches and of loose lines that meet. */
export function readRings(entities: readonly DxfEntity[], toMeters: number): Ring[] {
  const rings: Ring[] = [];
  const loose: Segment[] = [];
  for (const entity of entities) {
    if (entity.kind === "hatch") rings.push(...entity.loops.map((loop) => loop.map((p) => mul(p, toMeters))));
    for (const line of linesOf(entity, toMeters)) {
      const isClosed =
        (entity.kind === "polyline" && entity.closed) ||
        (line.length >= 4 && dist(line[0], line[line.length - 1]) <= SAME_CORNER);
      if (isClosed) rings.push(line);
      else for (let i = 1; i < line.length; i++) loose.push({ a: line[i - 1], b: line[i] });
    }
  }
  return [...rings, ...chainLoops(loose, SAME_CORNER)].filter((ring) => ring.length >= 3 && lieTogether(ring));
}

const areaOf = (ring: Ring) => Math.abs(polygonArea(ring));
const byArea = (rings: readonly Ring[]) => rings.toSorted((a, b) => areaOf(b) - areaOf(a));

/**
 * The plot: the largest outline whose area is written in the drawing, as the law asks for, else the largest of all. City
 * blocks and the plots next door lie on the same layers.
 */
export function plotAmong(rings: readonly Ring[], texts: readonly TextRecord[]): Ring | null {
  const sorted = byArea(rings);
  const written = texts.flatMap(writtenAreas);
  const isWritten = (area: number) => written.some((value) => Math.abs(value - area) < Math.max(0.1, 0.001 * area));
  return sorted.find((ring) => isWritten(areaOf(ring))) ?? sorted[0] ?? null;
}

/** «Ε = 1.523,45 τ.μ.», «ΕΜΒΑΔΟΝ: 523.45 m²». */
const AREA = /εμβ|τ\.?\s?μ|[μm][2²]|^\s*[εe]\S{0,8}\s*=/i;
const THOUSANDS = /[.,](?=\d{3}(?:\D|$))/g;

function writtenAreas({ text }: TextRecord): number[] {
  const plain = withoutAccents(text);
  if (!AREA.test(plain)) return [];
  return (plain.match(/\d[\d.,]*/g) ?? []).map((number) => Number(number.replace(THOUSANDS, "").replace(",", ".")));
}

/** m² */
const SMALLEST_BUILDING = 15;

/** The building on the plot and the others, largest first. What lies within another outline is a part or a hatch of it. */
export function sortBuildings(rings: readonly Ring[], boundary: Ring | null) {
  const large = byArea(rings.filter((ring) => areaOf(ring) >= SMALLEST_BUILDING));
  const ringsNear = findByPlace(large, bboxOfPoints);
  const found = new Set<Ring>();
  for (const ring of large) {
    const middle = polygonCentroid(ring);
    if (!ringsNear(boxOfLine(middle)).some((other) => found.has(other) && pointInPolygon(middle, other)))
      found.add(ring);
  }
  const buildings = [...found];
  // On an empty plot the new building takes nobody's place.
  const buildingOutline =
    (boundary ? buildings.find((ring) => pointInPolygon(polygonCentroid(ring), boundary)) : buildings[0]) ?? null;
  return { buildingOutline, neighbours: buildings.filter((ring) => ring !== buildingOutline) };
}
