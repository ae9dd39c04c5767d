import { boxOfLine, findByPlace } from "../bim/geometry/boxIndex";
import type { Blocks, DxfEntity, LineEntity, PolylineEntity } from "../dxf/model";
import { polygonCentroid } from "../geometry/polygon";
import { dist, mul, type Point } from "../geometry/vector";
import { countHeights, type DrawnContour } from "./contourHeights";
import { withLabels } from "./contourLabels";
import { thinned } from "./polylines";
import { type HeightLabel, heightLabels, type Scale } from "./surveyLabels";
import { linesOf } from "./surveyOutlines";
import { heightOfPoint, isDrawnHeight } from "./surveyPoints";
import type { SiteData } from "./types";

type Contour = SiteData["contours"][number];
type Spot = SiteData["spots"][number];

/** Programs write contours with a vertex every few centimetres; nobody needs more than one a metre. */
const CONTOUR_DETAIL = 1;
/** How far from a spot's symbol its label may lie, metres. */
const SPOT_LABEL = 2.5;

/** Contours with their heights, and the spots of lines whose ends differ; `unlabelled` counts those without any height. */
export function readContours(entities: readonly DxfEntity[], labels: readonly HeightLabel[], { drawn }: Scale) {
  const contours: DrawnContour[] = [];
  const spots: Spot[] = [];
  const add = (entity: LineEntity | PolylineEntity, z: number) => {
    for (const line of linesOf(entity, drawn))
      contours.push({ id: entity.id, points: thinned(line, CONTOUR_DETAIL), z: isDrawnHeight(z) ? z * drawn : null });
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
  const heighted = counted.filter((contour): contour is Contour => contour.z !== null);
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
  const labelsNear = findByPlace(labels, ({ p }) => boxOfLine(p));
  const symbols = entities.flatMap((entity) => {
    const middle = middleOfSymbol(entity);
    if (!middle) return [];
    const p = mul(middle, scale.drawn);
    const label = labelsNear(boxOfLine(p), SPOT_LABEL).find((near) => dist(near.p, p) <= SPOT_LABEL);
    return label ? [{ p, z: label.value }] : [];
  });
  const spots = [...surveyedPoints(entities, blocks, scale), ...symbols];
  const spotsNear = findByPlace(spots, ({ p }) => boxOfLine(p));
  for (const entity of entities) {
    const [label] = heightLabels([entity], scale);
    if (entity.kind !== "text" || !label || spotsNear(boxOfLine(label.p), 3 * label.size).length > 0) continue;
    const p = mul(entity.position, scale.drawn);
    // A whole number at a height of its own names the point.
    const own = Number.isInteger(label.value) && isDrawnHeight(entity.z) ? entity.z * scale.drawn : null;
    spots.push({ p, z: own ?? label.value });
  }
  return spots;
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
