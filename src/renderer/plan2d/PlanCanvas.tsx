import { useCallback, useMemo, useState } from "react";
import type { DxfModel, TextEntity } from "../../shared/dxf/model";
import type { Point } from "../../shared/geometry/vector";
import { LAYER_ROLE_LABELS } from "../../shared/interpretation/layerRoles";
import type { Interpretation } from "../../shared/interpretation/record";
import { Button } from "../components/Button";
import { classes } from "../components/classes";
import { Select } from "../components/controls";
import { drawHighlight, hiddenIn } from "./drawPlan";
import { mainBox } from "./mainBox";
import styles from "./Plan.module.css";
import type { Frame, Spot } from "./panZoom";
import { pickLayer } from "./pickLayer";
import { PlanPicture } from "./planPicture";
import { ROLE_COLORS } from "./roleColors";
import { usePanZoom } from "./usePanZoom";
import type { PlanView } from "./view";

interface PlanCanvasProps {
  model: DxfModel;
  /** Only the roles of its layers are read. */
  interp: Interpretation;
  highlightLayer?: string | null;
  /** In place of those that the drawing itself hides. */
  hiddenLayers?: ReadonlySet<string>;
  /** Texts that `onDraw` writes itself; remember it like that. */
  hidesText?(text: TextEntity): boolean;
  /** The layer of what was clicked, or null beside everything. */
  onPickLayer?(layer: string | null): void;
  /** Paints over the drawing. The plan is painted anew whenever it is another function, so remember it. */
  onDraw?(ctx: CanvasRenderingContext2D, view: PlanView): void;
  /** Takes every click, in drawing units; no layer is picked then. */
  onClickPoint?(point: Point): void;
  /** CSS cursor. */
  cursor?: string;
}

type ColorMode = "role" | "layer";
const COLOR_MODES: readonly (readonly [ColorMode, string])[] = [
  ["role", "Χρώμα ανά ρόλο"],
  ["layer", "Χρώμα DXF layer"],
];

const BACKGROUND = "#0f1114";
/** Drawn in thin lines, and still three times as bright as the background. */
const PICKABLE = "#8a919b";
/** Pixels from a line at which a click still means it. */
const PICK_REACH = 8;

/** One floor's drawing. Give it a `key` of its own for every floor. */
export function PlanCanvas(props: PlanCanvasProps) {
  const { model, interp, highlightLayer, hiddenLayers, hidesText, onPickLayer, onDraw, onClickPoint } = props;
  const [colorMode, setColorMode] = useState<ColorMode>("role");
  const [showTexts, setShowTexts] = useState(true);
  const roles = useMemo(() => new Map(interp.layers.map(({ name, role }) => [name, role])), [interp.layers]);

  const picksLayers = onPickLayer !== undefined && !onClickPoint;
  const look = useMemo(() => {
    const ignored = picksLayers ? PICKABLE : undefined;
    return { colorMode, roles, background: BACKGROUND, ignored, showTexts, hiddenLayers, hidesText };
  }, [colorMode, roles, picksLayers, showTexts, hiddenLayers, hidesText]);
  const [picture] = useState(() => new PlanPicture());
  const paint = useCallback(
    (ctx: CanvasRenderingContext2D, view: PlanView, frame: Frame) => {
      picture.show(ctx, { model, look, view }, frame);
      if (highlightLayer) drawHighlight(ctx, model, view, look, highlightLayer);
      onDraw?.(ctx, view);
    },
    [picture, model, look, highlightLayer, onDraw],
  );
  const layerAt = ({ point, view }: Spot) =>
    pickLayer(model.entities, point, PICK_REACH / view.scale, hiddenIn(model, look));
  const [isOverLine, setIsOverLine] = useState(false);
  const { canvas, fit } = usePanZoom({
    bounds: mainBox(model),
    paint,
    click(spot) {
      if (onClickPoint) onClickPoint(spot.point);
      else onPickLayer?.(layerAt(spot));
    },
    hover: (spot) => setIsOverLine(picksLayers && spot !== null && layerAt(spot) !== null),
  });

  return (
    <div className={styles.plan}>
      <div className={styles.tools}>
        <Button onClick={fit}>⤢ Προσαρμογή</Button>
        <Select aria-label="Χρώματα" value={colorMode} options={COLOR_MODES} onChange={(mode) => setColorMode(mode)} />
        <Button on={showTexts} title="Κείμενα" onClick={() => setShowTexts(!showTexts)}>
          Αa
        </Button>
      </div>
      <div
        className={classes(styles.box, styles.drawing)}
        style={{ cursor: props.cursor ?? (isOverLine ? "pointer" : "grab") }}
      >
        <canvas ref={canvas} tabIndex={0} aria-label="Κάτοψη" />
      </div>
      {colorMode === "role" && <Legend interp={interp} />}
    </div>
  );
}

function Legend({ interp }: { interp: Interpretation }) {
  const roles = new Set(interp.layers.map(({ role }) => role));
  roles.delete("ignore");
  return (
    <ul className={styles.legend}>
      {[...roles].map((role) => (
        <li key={role}>
          <i style={{ background: ROLE_COLORS[role] }} />
          {LAYER_ROLE_LABELS[role].split(" (")[0]}
        </li>
      ))}
    </ul>
  );
}
