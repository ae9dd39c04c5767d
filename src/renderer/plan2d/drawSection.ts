/*
 * Draws the cut through an imported model as a plan, with a caption in the lower left corner. The
 * dashed outline goes straight to the canvas in pixels, while the cut's segments are grouped into
 * patches and stroked by a `PatchBrush`.
 */
import { type BBox, bboxOfPoints } from "../../shared/geometry/box";
import type { MeshSection } from "../../shared/meshes/planSection";
import { perRecord } from "../../shared/perRecord";
import { makePatches, PatchBrush } from "./patches";
import { LABEL_FONT } from "./tags";
import { type PlanView, toPx } from "./view";

const FAINT = "rgba(154,163,178,0.5)";

/** The plan of an imported model, with words that tell what it is. */
export function drawSection(ctx: CanvasRenderingContext2D, view: PlanView, section: MeshSection, height: number): void {
  ctx.save();
  if (section.outline.length >= 3) {
    ctx.beginPath();
    // On an empty path the first `lineTo` only sets the starting point, so no `moveTo` is needed.
    for (const point of section.outline) ctx.lineTo(...toPx(view, point));
    ctx.closePath();
    ctx.setLineDash([5, 4]);
    ctx.strokeStyle = FAINT;
    ctx.lineWidth = 1;
    ctx.stroke();
    ctx.setLineDash([]);
  }
  ctx.strokeStyle = "#d8dbe2";
  const brush = new PatchBrush(ctx, view);
  brush.stroke(patchesOf(section), 1.3);
  // Comes before the caption, whose position is in plain canvas pixels.
  brush.lift();
  ctx.font = `11px ${LABEL_FONT}`;
  ctx.fillStyle = "rgba(154,163,178,0.9)";
  const { segments, triangles } = section;
  ctx.fillText(
    `τομή στο +${height.toFixed(2)} m (${segments.length} γραμμές από ${triangles.toLocaleString("el-GR")} τρίγωνα)`,
    8,
    view.height - 8,
  );
  ctx.restore();
}

const patchesOf = perRecord(({ segments }: MeshSection) =>
  makePatches(
    segments.map((segment) => ({ box: bboxOfPoints(segment) as BBox, segment })),
    (path, { segment: [a, b] }, [ox, oy]) => {
      // Points are stored relative to the origin that `makePatches` passes in, which keeps the
      // numbers in the path small.
      path.moveTo(a[0] - ox, a[1] - oy);
      path.lineTo(b[0] - ox, b[1] - oy);
    },
  ),
);
