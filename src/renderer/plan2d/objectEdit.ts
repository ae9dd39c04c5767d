import type { Annotation } from "../../shared/bim/annotation";
import { pointInPolygon } from "../../shared/geometry/polygon";
import { add, dot, mul, type Point, round, sub } from "../../shared/geometry/vector";

/** How an object stands on the plan: metres, degrees counter-clockwise, the position in its middle. */
export interface ObjectBox extends Pick<Annotation, "position" | "size"> {
  rotationDeg: number;
}

/** The middles of the four sides, and a knob beyond the side "d+". */
export type SideGrip = "w+" | "w-" | "d+" | "d-";
export type Grip = SideGrip | "turn";

export const boxOf = ({ position, size, rotationDeg }: Annotation): ObjectBox => ({
  position,
  size,
  rotationDeg: rotationDeg ?? 0,
});

export const inside = pointInPolygon;

/** Whole centimetres. */
export const r2 = (metres: number): number => round(metres, 2);

/** Along the width and along the depth. */
export function axesOf(rotationDeg: number): { ux: Point; uy: Point } {
  const angle = (rotationDeg * Math.PI) / 180;
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  return { ux: [cos, sin], uy: [-sin, cos] };
}

/** Counter-clockwise. */
export const footprint = (box: ObjectBox): [Point, Point, Point, Point] => [
  pointOn(box, -1, -1),
  pointOn(box, 1, -1),
  pointOn(box, 1, 1),
  pointOn(box, -1, 1),
];

/** `knob` metres lie between the turning knob and its side. */
export function gripsOf(box: ObjectBox, knob: number): { grip: Grip; point: Point }[] {
  const top = pointOn(box, 0, 1);
  return [
    { grip: "w+", point: pointOn(box, 1, 0) },
    { grip: "w-", point: pointOn(box, -1, 0) },
    { grip: "d+", point: top },
    { grip: "d-", point: pointOn(box, 0, -1) },
    { grip: "turn", point: add(top, mul(axesOf(box.rotationDeg).uy, knob)) },
  ];
}

/** From -1 to 1 across the box. */
function pointOn({ position, size, rotationDeg }: ObjectBox, alongWidth: number, alongDepth: number): Point {
  const { ux, uy } = axesOf(rotationDeg);
  return add(position, add(mul(ux, (alongWidth * size.w) / 2), mul(uy, (alongDepth * size.d) / 2)));
}

const ANGLE_STEP = 15;
/** Metres. */
const LENGTH_STEP = 0.05;

/** The box as it was at the press, after a drag from `start` to `to`. Unless `free`, sizes and angles go in steps. */
export function draggedBox(box: ObjectBox, grip: Grip | "move", start: Point, to: Point, free: boolean): ObjectBox {
  if (grip === "move") return { ...box, position: toCentimetres(add(box.position, sub(to, start))) };
  if (grip === "turn") return { ...box, rotationDeg: facing(sub(to, box.position), free) };
  return stretched(box, grip, to, free);
}

const toCentimetres = ([x, y]: Point): Point => [r2(x), r2(y)];

/** The side with the knob looks at the pointer. */
function facing([dx, dy]: Point, free: boolean): number {
  const angle = (Math.atan2(dy, dx) * 180) / Math.PI - 90;
  const chosen = free ? angle : Math.round(angle / ANGLE_STEP) * ANGLE_STEP;
  return round(((chosen % 360) + 360) % 360, 1) % 360;
}

/** The side across from the grip stays where it is. `least`: metres that the side keeps. */
export function stretched(box: ObjectBox, grip: SideGrip, to: Point, free: boolean, least = LENGTH_STEP): ObjectBox {
  const { ux, uy } = axesOf(box.rotationDeg);
  const side = grip[0] as "w" | "d";
  const outward = mul(side === "w" ? ux : uy, grip[1] === "+" ? 1 : -1);
  const fixed = sub(box.position, mul(outward, box.size[side] / 2));
  const reached = dot(sub(to, fixed), outward);
  const length = Math.max(least, free ? reached : Math.round(reached / LENGTH_STEP) * LENGTH_STEP);
  return {
    ...box,
    position: toCentimetres(add(fixed, mul(outward, length / 2))),
    size: { ...box.size, [side]: r2(length) },
  };
}
