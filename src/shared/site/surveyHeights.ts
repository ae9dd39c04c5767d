import { boxOfLine, findByPlace } from "../bim/geometry/boxIndex";
import type { Blocks, DxfEntity, LineEntity, PolylineEntity } from "../dxf/model";
import { polygonCentroid } from "../geometry/polygon";
import { dist, mul, type Point } from "../geometry/vector";
import { countHeights, type DrawnContour } from "./contourHeights";
import { withLabels } from "./contourLabels";
import { groundLabels, withoutCounts } from "./groundLabels";
import { thinned } from "./polylines";
import { type HeightLabel, heightLabels, isDrawnHeight, type Scale } from "./surveyLabels";
import { linesOf } from "./surveyOutlines";
import { heightOfPoint } from "./surveyPoints";
import type { SiteData } from "./types";

type Contour = SiteData["contours"][number];
type Spot = SiteData["spots"][number];

/** Programs write contours with a vertex every few centimetres; nobody needs more than one a metre. */
const CONTOUR_DETAIL = 1;
/** How far from a spot's symbol its label may lie, metres. */
const SPOT_LABEL = 2.5;

/** The numbers of a drawing that may tell heights. */
export const heightsWritten = (entities: readonly DxfEntity[], blocks: Blocks, scale: Scale): readonly HeightLabel[] =>
  groundLabels(heightLabels(entities, scale), surveyedPoints(entities, blocks, scale));

/** Contours with their heights, and the spots of lines whose ends differ; `unlabelled` counts those without any height. */
export function readContours(entities: readonly DxfEntity[], labels: readonly HeightLabel[], { drawn }: Scale) {
  const contours: DrawnContour[] = [];
  const spots: Spot[] = [];
  const add = (entity: LineEntity | PolylineEntity, level: number) => {
    const { id, layer } = entity;
    const z = isDrawnHeight(level) ? level * drawn : null;
    for (const line of linesOf(entity, drawn)) contours.push({ id, layer, points: thinned(line, CONTOUR_DETAIL), z });
  };
  const spotAt = (p: Point, z: number) => spots.push({ p: mul(p, drawn), z: z * drawn });

  for (const entity of entities) {
    if (entity.kind === "line") {
      const { a, b, az = 0, bz = 0 } = entity;
      if (Math.abs(az - bz) < 1e-6) add(entity, az);
      else {
        spotAt(a, az);
        spotAt(b, bz);
      }
    } else if (entity.kind === "polyline" && entity.points.length >= 2) {
      const level = levelOf(entity);
      if (level !== null) add(entity, level);
      else for (const [i, z] of (entity.zs ?? []).entries()) spotAt(entity.points[i], z);
    }
  }
  const counted = contours.some(({ z }) => z === null) ? countHeights(withLabels(contours, labels)) : contours;
  const heighted = counted.filter((contour): contour is DrawnContour & Contour => contour.z !== null);
  return { contours: heighted, spots, unlabelled: counted.length - heighted.length };
}

/** The one height of a polyline, 0 without any; null when it rises. Some programs write it at the first vertex only. */
export function levelOf({ zs, bulges, elevation = 0 }: PolylineEntity): number | null {
  if (!zs || bulges) return elevation;
  const [first, ...others] = zs;
  return others.every((z) => z === 0) ? first : null;
}

/** Points, symbols with a number beside them, and numbers that stand alone. */
export function readSpots(
  entities: readonly DxfEntity[],
  labels: readonly HeightLabel[],
  blocks: Blocks,
  scale: Scale,
): Spot[] {
  const heights = withoutCounts(labels);
  const labelsNear = findByPlace(heights, ({ p }) => boxOfLine(p));
  const symbols = entities.flatMap((entity) => {
    const middle = middleOfSymbol(entity);
    if (!middle) return [];
    const p = mul(middle, scale.drawn);
    const away = (label: HeightLabel) => dist(label.p, p);
    const near = labelsNear(boxOfLine(p), SPOT_LABEL).filter((label) => away(label) <= SPOT_LABEL);
    const [label] = withoutNames(near).sort((a, b) => away(a) - away(b));
    return label ? [{ p, z: label.value }] : [];
  });
  const spots = [...surveyedPoints(entities, blocks, scale), ...symbols];
  const spotsNear = findByPlace(spots, ({ p }) => boxOfLine(p));
  const own = new Set(entities);
  for (const { text, p, size, value } of withoutNames(heights.filter(({ text }) => own.has(text)))) {
    if (spotsNear(boxOfLine(p), 3 * size).length === 0) spots.push({ p: mul(text.position, scale.drawn), z: value });
  }
  return spots;
}

/** A whole number beside a height with decimals names the point. */
function withoutNames(labels: readonly HeightLabel[]): HeightLabel[] {
  const exact = labels.filter(({ value, decimals }) => decimals > 0 || !Number.isInteger(value));
  return exact.length > 0 ? exact : [...labels];
}

function middleOfSymbol(entity: DxfEntity): Point | null {
  if (entity.kind === "circle") return entity.center;
  if (entity.kind === "point") return isDrawnHeight(entity.z) ? null : entity.position;
  return entity.kind === "polyline" ? polygonCentroid(entity.points) : null;
}

/** Points and blocks that tell their own height. */
export const surveyedPoints = (entities: readonly DxfEntity[], blocks: Blocks, scale: Scale): Spot[] =>
  entities.flatMap((entity) => {
    if (entity.kind !== "point" && entity.kind !== "insert") return [];
    const height = heightOfPoint(entity, blocks);
    if (!height) return [];
    const z = "drawn" in height ? height.drawn * scale.drawn : height.written * scale.written;
    return [{ p: mul(entity.position, scale.drawn), z }];
  });
