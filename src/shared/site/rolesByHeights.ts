import type { DxfEntity, DxfModel } from "../dxf/model";
import type { UnitGuess } from "../dxf/units";
import { round } from "../geometry/vector";
import { intervalOf, isMultiple } from "./contourHeights";
import { isGround } from "./groundLabels";
import { surveyEntities } from "./surveyEntities";
import { heightsWritten, levelOf, readContours, readSpots, surveyedPoints } from "./surveyHeights";
import { writtenToMeters } from "./surveyLabels";

/** So many different heights are no chance. */
const ENOUGH = 3;

/**
 * Which of these layers hold contours or spot heights, by what is drawn and written on them. `known` are layers that hold
 * contours by their names.
 */
export function rolesByHeights(
  dxf: DxfModel,
  { unit, toMeters }: UnitGuess,
  names: readonly string[],
  known: readonly string[],
): Map<string, "contour" | "spot"> {
  const scale = { drawn: toMeters, written: writtenToMeters(unit) };
  const { blocks } = dxf;
  const entities = surveyEntities(dxf);
  const labels = heightsWritten(entities, blocks, scale);
  const byLayer = groupByLayer(entities);
  const on = (name: string) => byLayer.get(name) ?? [];
  const roles = new Map<string, "contour" | "spot">();
  for (const name of names) {
    const own = on(name);
    const texts = own.filter(({ kind }) => kind === "text");
    const { contours, unlabelled } = readContours(own, labels, scale);
    if (contours.length > unlabelled / 3 && areLevels(contours)) roles.set(name, "contour");
    else if (
      levelsOf(surveyedPoints(own, blocks, scale)).length >= ENOUGH ||
      isGround(readSpots(texts, labels, blocks, scale))
    )
      roles.set(name, "spot");
  }

  // Only some contours are labelled, and the others often have a layer of their own between them.
  const labelled = [...known, ...names.filter((name) => roles.get(name) === "contour")].flatMap(on);
  const isFlat = labelled.some((entity) => entity.kind === "polyline" && levelOf(entity) === 0);
  for (const name of isFlat ? names : []) {
    const lines = new Set(on(name).flatMap(({ kind, id }) => (kind === "polyline" ? [id] : [])));
    if (roles.has(name) || lines.size < ENOUGH) continue;
    const counted = readContours([...labelled, ...on(name)], labels, scale).contours.filter(({ id }) => lines.has(id));
    if (counted.length > lines.size / 2 && areLevels(counted)) roles.set(name, "contour");
  }
  return roles;
}

function groupByLayer(entities: readonly DxfEntity[]): Map<string, DxfEntity[]> {
  const byLayer = new Map<string, DxfEntity[]>();
  for (const entity of entities) {
    const members = byLayer.get(entity.layer);
    if (members) members.push(entity);
    else byLayer.set(entity.layer, [entity]);
  }
  return byLayer;
}

/** The different heights, from the lowest up. */
const levelsOf = (heights: readonly { z: number }[]): number[] =>
  [...new Set(heights.map(({ z }) => round(z, 2)))].sort((a, b) => a - b);

/** Heights in equal steps with few of them missing, as contours have; those of walls with a number beside them don't. */
function areLevels(heights: readonly { z: number }[]): boolean {
  const interval = intervalOf(heights.map(({ z }) => z));
  const levels = levelsOf(heights).filter((z) => isMultiple(z, interval));
  return levels.length >= ENOUGH && levels.length > (levels[levels.length - 1] - levels[0]) / interval / 2;
}
