import type { Ring } from "../../geometry/polygon";
import { dist, rotate } from "../../geometry/vector";
import { dominantSegAngle } from "../geometry/mainDirection";
import { ringEdges } from "../geometry/ringEdges";
import type { Point3, Roof } from "../model";
import { pitchTangent } from "./buildRoof";
import { joinWings } from "./joinWings";
import { onRaster, wingsOf } from "./wings";

/**
 * The pitched roof of a house with several wings, its slopes equally steep; null for a house without. `elevation` is
 * that of the eaves.
 */
export function buildWingedRoof(
  outline: Ring,
  type: Roof["type"],
  elevation: number,
  pitchDeg: number,
  overhang: number,
): Roof | null {
  const angle = dominantSegAngle(ringEdges(outline));
  const straight = outline.map((p) => rotate(p, -angle));
  const wings = isSquare(straight) ? wingsOf(straight) : [];
  if (wings.length < 2) return null;

  const reach = onRaster(overhang);
  const rectangles = wings.map(({ minX, minY, maxX, maxY }) => {
    const corners: Ring = [
      [minX - reach, minY - reach],
      [maxX + reach, minY - reach],
      [maxX + reach, maxY + reach],
      [minX - reach, maxY + reach],
    ];
    return corners.map((p) => rotate(p, angle));
  });
  const joined = joinWings(rectangles, type === "gable");
  const rise = pitchTangent(pitchDeg);
  return {
    id: "roof",
    type,
    footprint: joined.outline,
    elevation,
    pitchDeg,
    overhang,
    ridgeHeight: rise * Math.max(...joined.faces.flat().map(([, , height]) => height)),
    faces: joined.faces.map((face) => face.map(([x, y, height]): Point3 => [x, y, elevation + rise * height])),
  };
}

/** Whether most walls run along the axes: a round house, or one with a bend, has no wings of this kind. */
function isSquare(outline: Ring): boolean {
  let [all, along] = [0, 0];
  for (const { a, b } of ringEdges(outline)) {
    const length = dist(a, b);
    all += length;
    if (Math.min(Math.abs(b[0] - a[0]), Math.abs(b[1] - a[1])) < 0.1 * length) along += length;
  }
  return along > 0.8 * all;
}
