import { type RefObject, useEffect, useRef } from "react";
import type { Point3 } from "../../../shared/bim/model";
import { fromCamera, NEAR, type View } from "../../../shared/scene/frameProjection";
import type { ElementBody } from "../../building/elements";
import type { Viewport3DHandle } from "../../graphics/view/viewport3DHandle";
import styles from "./SelectionOutline.module.css";

interface SelectionOutlineProps {
  view: RefObject<Viewport3DHandle | null>;
  body: ElementBody;
}

/** The edges of the selected element over the 3D view, also where something stands before it. */
export function SelectionOutline({ view, body }: SelectionOutlineProps) {
  const svg = useRef<SVGSVGElement>(null);
  const path = useRef<SVGPathElement>(null);
  useEffect(() => {
    const edges = edgesOf(body);
    let drawn = "";
    // The camera goes on gliding after the pointer has let it go.
    let frame = requestAnimationFrame(function follow() {
      frame = requestAnimationFrame(follow);
      const pose = view.current?.cameraPose();
      if (!pose || !svg.current || !path.current) return;
      const { clientWidth, clientHeight } = svg.current;
      const key = JSON.stringify([pose, clientWidth, clientHeight]);
      if (key === drawn) return;
      drawn = key;
      path.current.setAttribute("d", edges.map((edge) => linePath(edge, pose, clientWidth, clientHeight)).join(""));
    });
    return () => cancelAnimationFrame(frame);
  }, [view, body]);
  return (
    <svg ref={svg} className={styles.outline} aria-hidden="true">
      <path ref={path} />
    </svg>
  );
}

type Edge = [Point3, Point3];

/** Below, above and between. */
export function edgesOf({ outline, bottom, top }: ElementBody): Edge[] {
  return outline.flatMap(([x, y], i): Edge[] => {
    const [nextX, nextY] = outline[(i + 1) % outline.length];
    return [
      [
        [x, y, bottom],
        [nextX, nextY, bottom],
      ],
      [
        [x, y, top],
        [nextX, nextY, top],
      ],
      [
        [x, y, bottom],
        [x, y, top],
      ],
    ];
  });
}

/** Only the piece before the camera. */
function linePath([from, to]: Edge, view: View, width: number, height: number): string {
  let a = fromCamera(view, from);
  let b = fromCamera(view, to);
  if (a[2] < NEAR && b[2] < NEAR) return "";
  if (a[2] < NEAR) a = cut(a, b);
  if (b[2] < NEAR) b = cut(b, a);
  const focal = height / 2 / Math.tan((view.fov * Math.PI) / 360);
  const px = ([x, y, depth]: Point3) =>
    `${(width / 2 + (x / depth) * focal).toFixed(1)} ${(height / 2 - (y / depth) * focal).toFixed(1)}`;
  return `M${px(a)}L${px(b)}`;
}

/** Moves a point behind the camera along its edge until it is just before it. */
function cut(behind: Point3, before: Point3): Point3 {
  const t = (NEAR - behind[2]) / (before[2] - behind[2]);
  return [behind[0] + t * (before[0] - behind[0]), behind[1] + t * (before[1] - behind[1]), NEAR];
}
