/*
 * Runs the editor over a sheet's plan: it paints the drawing faintly with the readings on top, and
 * turns clicks, drags and tools into edits of the sheet. Edits go to the store and come back as a
 * new `sheet`, from which the shown walls, openings, pieces and rooms are worked out again.
 * Selection, menu, hover and a half-drawn wall are local state. A dragged piece is held apart and
 * laid over the shown ones until the drag ends, when it is stored once.
 */
import { type ReactNode, useCallback, useEffect, useMemo, useState } from "react";
import type { DxfModel } from "../../../shared/dxf/model";
import { dist, type Point, round } from "../../../shared/geometry/vector";
import type { Plan3DSheet } from "../../../shared/plan3d/types";
import type { PlanPiece } from "../../../shared/reading/furniture/labels";
import { Button } from "../../components/Button";
import { useEscape } from "../../components/useEscape";
import type { PlanLook } from "../../plan2d/drawPlan";
import { gripAt } from "../../plan2d/noteHits";
import type { Grip } from "../../plan2d/objectEdit";
import type { Drag, Frame, Spot } from "../../plan2d/panZoom";
import { PlanPicture } from "../../plan2d/planPicture";
import { usePanZoom } from "../../plan2d/usePanZoom";
import type { PlanView } from "../../plan2d/view";
import { useStore } from "../../store/store";
import { addFurniture, addWall, editPiece, putOpening, setWallChoice } from "../sheetActions";
import { drawEditor } from "./drawEditor";
import { hintOf } from "./hints";
import { type Hit, hitAt, isSameHit } from "./hits";
import styles from "./Plan3DReview.module.css";
import { draggedPiece, isSameBox, objectBoxOf, type PieceBox } from "./pieceBox";
import { type Menu, ReviewDock } from "./ReviewDock";
import { extentOf, isOn, roomsOf, type ShownRoom, shownSheet } from "./shownSheet";
import { placeSize, type Tools } from "./tools";

interface Plan3DReviewProps {
  /** Give the editor a `key` of its own for every sheet. */
  sheet: Plan3DSheet;
  tools: Tools;
  /** The tool has done its work, or was laid down. */
  onToolDone(): void;
  /** Stands under the plan while nothing is chosen. */
  children: ReactNode;
}

/** A piece as a drag has it now. */
interface Held {
  /**
   * Together these replace the piece's own box in what is painted; the stored piece is untouched
   * meanwhile.
   */
  id: string;
  box: PieceBox;
}

/** Pixels. */
const MARGIN = 12;
/** Pixels: whoever has once moved farther drags, also when he comes back. */
const CLICK_RADIUS = 4;
/** Pixels per metre. */
const SCALES = [4, 600] as const;
/** Metres. */
const SHORTEST_WALL = 0.3;

/** A sheet's drawing under what was made of it: clicks and drags correct the walls, openings, furniture and rooms. */
export function Plan3DReview({ sheet, tools, onToolDone, children }: Plan3DReviewProps) {
  const { tool } = tools;
  const rooms = useRooms(sheet);
  const shown = useMemo(() => shownSheet(sheet, rooms), [sheet, rooms]);
  // An id and not the piece, because every edit may bring new piece objects. An id that the sheet
  // no longer has simply finds no piece, and nothing counts as chosen.
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [menu, setMenu] = useState<Menu | null>(null);
  const [hover, setHover] = useState<Hover>(NO_HOVER);
  const [held, setHeld] = useState<Held | null>(null);
  const [firstEnd, setFirstEnd] = useState<Point | null>(null);
  const [pointer, setPointer] = useState<Point | null>(null);
  // Painting and the dock's chosen piece follow the drag through this, while hits are looked up in
  // `shown`, where the piece still stands at its old place.
  const live = useMemo(() => (held ? withHeld(shown, held) : shown), [shown, held]);
  const selected = live.pieces.find(({ id }) => id === selectedId);

  // Leaves the tool itself alone; whoever wants to lay that down too calls `onToolDone`.
  const layDown = () => {
    setSelectedId(null);
    setMenu(null);
    setFirstEnd(null);
  };
  // Another tool makes the old hover and pointer meaningless, and a wall's first end has no sense
  // outside the wall tool.
  useEffect(() => {
    setHover(NO_HOVER);
    setPointer(null);
    if (tool !== "wall") setFirstEnd(null);
    // The selection must outlive the return to this tool: placing furniture selects the new piece
    // just before the tool is laid down, and clearing here would lose it.
    if (tool === "select") return;
    setSelectedId(null);
    setMenu(null);
  }, [tool]);

  // What lies under the pointer comes before what the open menu belongs to.
  const hot = hover.hit ?? menu?.hit ?? null;
  // Made once by the initializer and kept for the life of the editor, not once per render.
  const [picture] = useState(() => new PlanPicture());
  const { src, toMeters } = sheet;
  const paint = useCallback(
    (ctx: CanvasRenderingContext2D, view: PlanView, frame: Frame) => {
      // The drawing goes first, so that the readings lie over it. A factor of 0 would shrink it to
      // nothing, hence the 1.
      picture.show(ctx, { model: src, look: FAINT, view: drawingView(view, src, toMeters || 1) }, frame);
      drawEditor(ctx, view, live, { tools, hot, selected, isDragged: held !== null, firstEnd, pointer });
    },
    [picture, src, toMeters, live, tools, hot, selected, held, firstEnd, pointer],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: no edit moves the plan
  const bounds = useMemo(() => extentOf(sheet), [src]);

  // Undefined while nothing is chosen, as only the chosen piece has handles.
  const gripUnder = ({ at, view }: Spot) => selected && gripAt(objectBoxOf(selected), view, at);
  const hitUnder = ({ point, view }: Spot) => hitAt(shown, point, view.scale);
  // A wall is switched on or off by the click itself and gets no menu. A piece becomes the
  // selection, which brings its own menu; openings, objects and rooms open one at the clicked
  // point. With a piece chosen, a click on a room merely lays the piece down, so that clicking
  // beside it does not open a menu.
  const select = (spot: Spot) => {
    const hit = hitUnder(spot);
    setSelectedId(hit?.is === "piece" ? hit.id : null);
    setMenu(null);
    if (hit?.is === "wall") setWallChoice(sheet.id, hit.n, !isOn(shown, hit.n));
    else if (hit && hit.is !== "piece" && !(hit.is === "room" && selected)) setMenu({ hit, at: spot.point });
  };
  // The box stays null until the pointer is more than 4 pixels from the start: at 3 pixels the
  // press still counts as a click, at 5 it drags, and from then on coming back does not undo that.
  const dragOf = (piece: PlanPiece, grip: Grip | "move", start: Spot): Drag => {
    let box: PieceBox | null = null;
    return {
      move(to) {
        if (!box && dist(to.at, start.at) <= CLICK_RADIUS) return;
        // Reckoned from the piece and the point at the start of the drag and not from the last
        // box, so roundings do not add up over many moves.
        box = draggedPiece(piece, grip, start.point, to.point, to.shiftKey);
        setSelectedId(piece.id);
        setHeld({ id: piece.id, box });
      },
      // The one place where a drag is stored. A box that ends where it began writes nothing, so no
      // empty edit arises.
      end() {
        setHeld(null);
        if (box && !isSameBox(box, piece)) editPiece(sheet.id, piece.id, box);
        // A handle may lie over a wall, which is not meant.
        if (!box && grip === "move") select(start);
      },
      // Given up: the piece is painted at its stored place again, and nothing is written.
      drop: () => setHeld(null),
    };
  };
  // A wall needs two clicks, and the first only remembers its end. Furniture and openings need
  // one.
  const applyTool = ({ point }: Spot) => {
    if (tool === "wall" && !firstEnd) {
      setFirstEnd(point);
      return;
    }
    if (tool === "wall" && firstEnd) {
      // Two ends 0.3 m apart or less make no wall, as with a double click on one spot; the tool is
      // laid down all the same.
      if (dist(firstEnd, point) > SHORTEST_WALL) addWall(sheet.id, firstEnd, point, tools.wallThickness);
    } else if (tool === "furniture") {
      const { placeKind, placeLabel } = tools;
      // Only a piece that is none of the kinds takes the typed label with it.
      const own = placeKind === "generic" ? { label: placeLabel } : {};
      // The new piece is chosen at once, so its menu is open when the tool is gone.
      setSelectedId(addFurniture(sheet.id, placeKind, point, placeSize(placeKind), 0, own));
    } else if (!putOpening(sheet.id, tools.openKind, toCentimetres(point), tools.openWidth)) return;
    // An opening that could not be put returned above, so its tool stays in hand for another try.
    setFirstEnd(null);
    onToolDone();
  };

  const { canvas, fit, drop } = usePanZoom({
    bounds,
    margin: MARGIN,
    paint,
    scales: SCALES,
    clickRadius: CLICK_RADIUS,
    // Handles are asked before pieces, because they can lie over a neighbouring piece that would
    // otherwise be taken. Null means that there is nothing to drag here, and also that a tool is
    // in hand.
    grab(start) {
      if (tool !== "select") return null;
      const grip = gripUnder(start);
      if (selected && grip) return dragOf(selected, grip, start);
      const hit = hitUnder(start);
      const piece = hit?.is === "piece" && shown.pieces.find(({ id }) => id === hit.id);
      return piece ? dragOf(piece, "move", start) : null;
    },
    click: tool === "select" ? select : applyTool,
    hover(spot) {
      if (tool !== "select") setPointer(spot?.point ?? null);
      else {
        const next = spot ? { hit: hitUnder(spot), grip: gripUnder(spot) } : NO_HOVER;
        // Keeps the old object while nothing has changed, so React can skip the render that every
        // pointer move would otherwise cause.
        setHover((old) => (old.grip === next.grip && isSameHit(old.hit, next.hit) ? old : next));
      }
    },
    // The menu belongs to a point of the plan that has now moved. The number in it is stored
    // first, since the field goes with the menu; a chosen piece stays chosen.
    moved() {
      finishTyping(canvas.current);
      setMenu(null);
    },
  });
  // Escape goes back one step at a time with the wall tool: the first press forgets the first end,
  // the next lays down the tool. `firstEnd` here is still the value of this render, although
  // `layDown` has just cleared it.
  useEscape(() => {
    drop();
    layDown();
    if (!firstEnd && tool !== "select") onToolDone();
  }, "dialog *");

  const close = () => {
    layDown();
    // What was pressed is gone with its menu. A field that is just being left has lost the focus to its next place.
    if (document.activeElement !== document.body) canvas.current?.focus({ preventScroll: true });
  };
  return (
    <>
      <div
        className={styles.plan}
        style={{ cursor: held ? "grabbing" : tool === "select" ? cursorOf(hover) : "crosshair" }}
        onPointerDownCapture={() => finishTyping(canvas.current)}
      >
        <canvas ref={canvas} tabIndex={0} aria-label="Κάτοψη" />
        <Button small className={styles.fit} title="Όλη η κάτοψη" onClick={fit}>
          ⤢
        </Button>
      </div>
      <p className={styles.hint}>
        {hintOf(shown, { tools, firstEnd, hasSelection: selected !== undefined, hover: hover.hit })}
      </p>
      <ReviewDock
        sheet={sheet}
        shown={shown}
        selected={selected}
        menu={menu}
        onMenu={setMenu}
        onSelect={setSelectedId}
        onClose={close}
      >
        {children}
      </ReviewDock>
    </>
  );
}

/** A number that is still being typed is stored before anything happens on the plan. */
function finishTyping(canvas: HTMLElement | null): void {
  // Leaving the field is what makes it store its text. The canvas is left out, so it keeps the
  // focus and its keys.
  const { activeElement } = document;
  if (activeElement !== canvas) (activeElement as HTMLElement | null)?.blur();
}

interface Hover {
  hit: Hit | null;
  /** Of the chosen piece. */
  grip: Grip | undefined;
}

const NO_HOVER: Hover = { hit: null, grip: undefined };

/**
 * A handle comes before whatever lies under it, and the empty plan shows that it can be dragged
 * itself.
 */
function cursorOf({ hit, grip }: Hover): string {
  if (grip) return "pointer";
  if (!hit) return "grab";
  return hit.is === "piece" ? "move" : "pointer";
}

const toCentimetres = ([x, y]: Point): Point => [round(x, 2), round(y, 2)];

/**
 * Copies the sheet and the one piece, as both are shared with `shown`; the other pieces stay the
 * same objects.
 */
const withHeld = <Shown extends { pieces: PlanPiece[] }>(shown: Shown, { id, box }: Held): Shown => ({
  ...shown,
  pieces: shown.pieces.map((piece) => (piece.id === id ? { ...piece, ...box } : piece)),
});

/**
 * One array for all renders: a fresh one would count as a change each time and have the shown
 * sheet worked out anew.
 */
const NO_ROOMS: ShownRoom[] = [];

/** None unless the model shows this sheet. */
function useRooms(sheet: Plan3DSheet): ShownRoom[] {
  // The model describes the active floor alone, so another sheet must not take rooms from it.
  const bim = useStore(({ project }) => (project.activeFloorId === sheet.id ? project.bim : null));
  const floor = useStore(({ project }) => project.floors.find(({ id }) => id === sheet.id));
  return useMemo(() => (bim && floor ? roomsOf(sheet, floor, bim) : NO_ROOMS), [sheet, floor, bim]);
}

/** The drawing only helps to see what is missing. */
const FAINT: PlanLook = {
  colorMode: "role",
  roles: new Map(),
  ignored: "#4a4f58",
  lineWidth: 1.6,
  background: "#0f1114",
  showTexts: false,
};

/** The same view in the units of the sheet's drawing. */
const drawingView = (view: PlanView, { bbox }: DxfModel, toMeters: number): PlanView => {
  // For a drawing in millimetres at 100 pixels per metre, a unit is 0.1 pixel. If its box begins
  // at x = 2000, the origin moves left by 200 pixels, which puts that corner on the plan's own
  // origin. The sign of y is turned because pixels count downwards.
  const scale = view.scale * toMeters;
  return { ...view, scale, ox: view.ox - (bbox?.minX ?? 0) * scale, oy: view.oy + (bbox?.minY ?? 0) * scale };
};
