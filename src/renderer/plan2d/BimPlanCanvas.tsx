/*
 * Draws one storey and lets the user pick, move and resize the annotations on it. usePanZoom turns
 * pointer events into grab, click and hover, and calls paint. While a drag lasts, its result lives
 * only in the `live` state, which paint lays over the given annotations. The owner hears of the
 * new position or box once, at the end of the drag, and must pass changed annotations back for the
 * change to stay on screen.
 */
import { useCallback, useMemo, useState } from "react";
import type { Annotation } from "../../shared/bim/annotation";
import type { BimModel } from "../../shared/bim/model";
import { dist, type Point } from "../../shared/geometry/vector";
import { planSection } from "../../shared/meshes/planSection";
import { drawAnnotationPins } from "./annotationPins";
import { drawGrips, drawMeasure } from "./drawGrips";
import { drawBimOverlay } from "./drawModel";
import { drawSection } from "./drawSection";
import { gripAt, noteAt } from "./noteHits";
import { boxOf, draggedBox, type Grip, type ObjectBox } from "./objectEdit";
import styles from "./Plan.module.css";
import { CLICK_REACH, type Drag, type Spot } from "./panZoom";
import { usePanZoom } from "./usePanZoom";
import type { PlanView } from "./view";

interface BimPlanCanvasProps {
  bim: BimModel;
  storey: number;
  annotations?: readonly Annotation[];
  /** The selected annotation's id. */
  selected?: string | null;
  /** A click beside all notes, in model metres. */
  onClickPoint?(point: Point): void;
  onPickAnnotation?(id: string): void;
  /** Notes can be dragged when it is given. */
  onMoveAnnotation?(id: string, position: Point): void;
  /** The selected object has grips when it is given. */
  onEditAnnotation?(id: string, box: ObjectBox): void;
  /** CSS cursor. */
  cursor?: string;
  /** Pixels. */
  height?: number;
}

/**
 * The unsaved result of a drag: which annotation, what part of it is held, and the box it would
 * get if released now.
 */
interface LiveDrag {
  id: string;
  grip: Grip | "move";
  box: ObjectBox;
}

/** Metres around the building that the fitted plan shows. */
const MARGIN = 1.5;
const SECTION_HEIGHT = 1.2;
const NO_ANNOTATIONS: readonly Annotation[] = [];

/** One storey of the model, with the notes and objects on it. */
export function BimPlanCanvas(props: BimPlanCanvasProps) {
  const { bim, storey, annotations = NO_ANNOTATIONS, selected, cursor = "grab", height = 420 } = props;
  const { onClickPoint, onPickAnnotation, onMoveAnnotation, onEditAnnotation } = props;
  const [live, setLive] = useState<LiveDrag | null>(null);
  const [isOverNote, setIsOverNote] = useState(false);
  const canEdit = onEditAnnotation !== undefined;
  const { minX, minY, maxX, maxY } = bim.bbox;
  // Rebuilt only when a number of the box changes, so a new `bim` object with the same extent
  // leaves the bounds as they are.
  const bounds = useMemo(
    () => ({ minX: minX - MARGIN, minY: minY - MARGIN, maxX: maxX + MARGIN, maxY: maxY + MARGIN }),
    [minX, minY, maxX, maxY],
  );

  // Later calls paint over earlier ones, so grips and measures come last. `live` is among the
  // dependencies because each step of a drag has to give a new function, and with it a new
  // picture.
  const paint = useCallback(
    (ctx: CanvasRenderingContext2D, view: PlanView) => {
      ctx.fillStyle = "#0f1114";
      ctx.fillRect(0, 0, view.width, view.height);
      if (bim.imported?.length) drawSection(ctx, view, planSection(bim, storey, SECTION_HEIGHT), SECTION_HEIGHT);
      drawBimOverlay(ctx, bim, view, { storey, grid: "readable" });
      // The dragged annotation is replaced by a copy with the live box. The array from the props
      // is never changed.
      const shown = live ? annotations.map((one) => (one.id === live.id ? { ...one, ...live.box } : one)) : annotations;
      drawAnnotationPins(ctx, view, shown, storey, (point) => [...point], selected);
      const edited = canEdit && editedOf(shown, storey, selected);
      if (edited) drawGrips(ctx, view, boxOf(edited));
      if (live) drawMeasure(ctx, view, live.box, live.grip === "move");
    },
    [bim, storey, annotations, selected, live, canEdit],
  );

  // Looks for grips on the selected object alone, and gives null when editing is off, nothing
  // fitting is selected or no grip is near.
  const gripUnder = ({ at, view }: Spot) => {
    const edited = canEdit && editedOf(annotations, storey, selected);
    const grip = edited && gripAt(boxOf(edited), view, at);
    return grip ? { annotation: edited, grip } : null;
  };
  const noteUnder = ({ at, view }: Spot) => noteAt(annotations, storey, view, at);

  // One drag from press to release. `box` stays null until the pointer has really moved, which is
  // how `end` tells a drag from a plain press.
  const dragOf = (annotation: Annotation, grip: LiveDrag["grip"], start: Spot): Drag => {
    const atPress = boxOf(annotation);
    let box: ObjectBox | null = null;
    return {
      // To start, the pointer must go more than 0.02 in the model and at least CLICK_REACH pixels
      // on screen. Once started, the test is skipped, so the object can also be brought back to
      // where it was.
      move(to) {
        // A trembling hand moves nothing.
        if (!box && (dist(to.point, start.point) <= 0.02 || dist(to.at, start.at) < CLICK_REACH)) return;
        // Worked out from the box at the press each time, not from the last one, so small errors
        // don't add up over many moves.
        box = draggedBox(atPress, grip, start.point, to.point, to.shiftKey);
        setLive({ id: annotation.id, grip, box });
      },
      end() {
        setLive(null);
        if (!box) return;
        if (grip === "move") onMoveAnnotation?.(annotation.id, box.position);
        else onEditAnnotation?.(annotation.id, box);
      },
    };
  };

  const { canvas } = usePanZoom({
    bounds,
    paint,
    // Grips are tried before notes, as a press on a grip may also hit the object it belongs to. A
    // note is picked as soon as it is grabbed. Null means that there is nothing here to drag.
    grab(start) {
      const held = gripUnder(start);
      if (held) return dragOf(held.annotation, held.grip, start);
      const note = onMoveAnnotation && noteUnder(start);
      if (!note) return null;
      onPickAnnotation?.(note.id);
      return dragOf(note, "move", start);
    },
    // Without onPickAnnotation, notes are not looked for, and a click on one counts as a click on
    // the plan.
    click(spot) {
      const note = onPickAnnotation && noteUnder(spot);
      if (note) onPickAnnotation(note.id);
      else onClickPoint?.(spot.point);
    },
    hover: (spot) => setIsOverNote(spot !== null && (gripUnder(spot) ?? noteUnder(spot)) !== undefined),
  });

  const hasNotes = annotations.some((annotation) => annotation.storey === storey);
  const noteCursor = live ? "grabbing" : isOverNote && onMoveAnnotation ? "move" : cursor;
  return (
    <div className={styles.plan} style={{ flex: "none" }}>
      <div className={styles.box} style={{ height, cursor: noteCursor }}>
        <canvas ref={canvas} tabIndex={0} aria-label="Κάτοψη" />
        {onMoveAnnotation && hasNotes && <p className={styles.hint}>{canEdit ? EDIT_HINT : MOVE_HINT}</p>}
      </div>
    </div>
  );
}

const EDIT_HINT =
  "σύρε ένα αντικείμενο για να το μετακινήσεις · λευκές λαβές: διαστάσεις · κίτρινη: περιστροφή (Shift: ελεύθερα) · κλικ = επιλογή";
const MOVE_HINT = "σύρε ένα pin για να το μετακινήσεις · κλικ = επιλογή";

/** The selected annotation, if it is an object on this storey: notes have no size to change. */
const editedOf = (list: readonly Annotation[], storey: number, selected: string | null | undefined) =>
  list.find((one) => one.id === selected && one.storey === storey && one.placeholder);
