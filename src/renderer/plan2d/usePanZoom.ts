import { type RefObject, useEffect, useRef } from "react";
import { PanZoom, type PlanScene } from "./panZoom";

interface PlanCanvasHandle {
  canvas: RefObject<HTMLCanvasElement | null>;
  /** Shows the whole plan again. */
  fit(): void;
  /** Lets go of what is dragged, without effect. */
  drop(): void;
}

/** A canvas that shows the scene; it is painted anew when `bounds` or `paint` is another one. */
export function usePanZoom(scene: PlanScene): PlanCanvasHandle {
  const canvas = useRef<HTMLCanvasElement>(null);
  const panZoom = useRef<PanZoom>(null);
  useEffect(() => {
    const made = new PanZoom(canvas.current as HTMLCanvasElement);
    panZoom.current = made;
    return () => made.dispose();
  }, []);
  useEffect(() => panZoom.current?.show(scene));
  return { canvas, fit: () => panZoom.current?.fit(), drop: () => panZoom.current?.drop() };
}
