import type { Annotation } from "../../shared/bim/annotation";
import { dist, type Point } from "../../shared/geometry/vector";
import { boxOf, footprint, type Grip, gripsOf, inside, type ObjectBox } from "./objectEdit";
import { type PlanView, toPx, toWorld } from "./view";

/** Pixels. */
const PIN_REACH = 12;
const GRIP_REACH = 8;
const KNOB = 18;

/** The note under a pixel: its pin, else the smallest of the objects that lie there. */
export function noteAt(list: readonly Annotation[], storey: number, view: PlanView, at: Point): Annotation | undefined {
  const here = list.filter((annotation) => annotation.storey === storey);
  const point = toWorld(view, ...at);
  return (
    here.find(({ position }) => dist(toPx(view, position), at) <= PIN_REACH) ??
    here
      .filter((annotation) => annotation.placeholder && inside(point, footprint(boxOf(annotation))))
      .sort((a, b) => a.size.w * a.size.d - b.size.w * b.size.d)[0]
  );
}

/** The turning knob keeps its distance on the screen. */
export const screenGrips = (box: ObjectBox, view: PlanView): { grip: Grip; at: Point }[] =>
  gripsOf(box, KNOB / view.scale).map(({ grip, point }) => ({ grip, at: toPx(view, point) }));

/** The handles of a small box meet in its middle, which still moves it. */
export function gripAt(box: ObjectBox, view: PlanView, at: Point): Grip | undefined {
  const reach = Math.min(GRIP_REACH, dist(toPx(view, box.position), at));
  return screenGrips(box, view).find((knob) => dist(knob.at, at) <= reach)?.grip;
}
