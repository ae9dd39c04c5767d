/*
 * Draws one storey of the model on a canvas and turns clicks on it into selections. A click asks
 * elementAt for the element under the point and hands its id, or null on empty ground, to select;
 * the new body then gives paint a new identity.
 */
import { useCallback } from "react";
import type { BimModel } from "../../../shared/bim/model";
import { elementAt } from "../../building/elements";
import { drawBimOverlay } from "../../plan2d/drawModel";
import { usePanZoom } from "../../plan2d/usePanZoom";
import type { PlanView } from "../../plan2d/view";
import { drawSelection } from "./drawSelection";
import styles from "./StoreyPlan.module.css";
import type { Selection } from "./useSelection";

interface StoreyPlanProps {
  bim: BimModel;
  storey: number;
  selection: Selection;
}

/** Shows beside a list where the selected element stands; a click selects another one. */
export function StoreyPlan({ bim, storey, selection: { body, select } }: StoreyPlanProps) {
  const paint = useCallback(
    (ctx: CanvasRenderingContext2D, view: PlanView) => {
      ctx.fillStyle = "#0f1114";
      ctx.fillRect(0, 0, view.width, view.height);
      drawBimOverlay(ctx, bim, view, { storey, labels: false });
      // A body on another storey isn't drawn. The view is bounded by the model's box, so the map
      // hands model metres on unchanged.
      if (body?.storey === storey) drawSelection(ctx, view, body, (point) => [...point]);
    },
    [bim, storey, body],
  );
  const { canvas } = usePanZoom({
    bounds: bim.bbox,
    paint,
    click: ({ point }) => select(elementAt(bim, storey, point)?.id ?? null),
  });
  return (
    <div className={styles.plan}>
      <canvas ref={canvas} tabIndex={0} aria-label="Κάτοψη του μοντέλου" />
    </div>
  );
}
