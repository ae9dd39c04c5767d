/*
 * Lays the model over the floor's source drawing and lets the user correct openings and room names
 * by clicking on it. The tool, its width and the room name live in the screen state: the tool row
 * writes them, and a click hands them on to clickOnPlan. A planFrame links the two coordinate
 * systems, one way for painting and the other for clicks. Corrections are kept in the floor's
 * interpretation, from which the last line counts them.
 */
import { useCallback, useMemo } from "react";
import type { BimModel } from "../../../shared/bim/model";
import type { PlanDiff } from "../../../shared/bim/planDiff";
import { emptyOverrides } from "../../../shared/interpretation/record";
import type { Floor } from "../../../shared/project/project";
import { clearCorrections } from "../../building/corrections";
import { floorOfStorey } from "../../building/floorOfStorey";
import { canAddOpenings } from "../../building/openings";
import { diffOf } from "../../building/planDifference";
import { Button } from "../../components/Button";
import { classes } from "../../components/classes";
import { Check } from "../../components/controls";
import { NumberField } from "../../components/NumberField";
import { TargetSign } from "../../components/TargetSign";
import { FloorTabs } from "../../drawings/FloorTabs";
import { drawAnnotationPins } from "../../plan2d/annotationPins";
import { drawPlanDiff } from "../../plan2d/drawDiff";
import { drawBimOverlay } from "../../plan2d/drawModel";
import { PlanCanvas } from "../../plan2d/PlanCanvas";
import { planFrame } from "../../plan2d/planFrame";
import type { PlanView } from "../../plan2d/view";
import { activeStorey } from "../../store/activeStorey";
import { useActiveFloor, useStore } from "../../store/store";
import styles from "./BimStage.module.css";
import { clickOnPlan } from "./clickTools";
import { drawSelection } from "./drawSelection";
import { labelledTexts } from "./labelledTexts";
import { RoomNameField } from "./RoomNameField";
import type { BimScreen, TabProps } from "./screen";
import { canTurnOpenings } from "./tools";
import type { Selection } from "./useSelection";

interface FixTabProps extends TabProps {
  bim: BimModel;
  selection: Selection;
}

/** The model over the drawing that it was made from. */
export function FixTab(props: FixTabProps) {
  const { screen, change, bim, selection } = props;
  // The cast asserts that a floor is active. Its id, drawing and interpretation are read below
  // without a check, so this tab may only be mounted while there is one.
  const floor = useActiveFloor() as Floor;
  const storey = useStore(({ project }) => activeStorey(project));
  // The comparison is made only while it is switched on. Null then means two things at once: no
  // figures beside the check box and no difference layer on the plan.
  const diff = useMemo(
    () => (screen.showDiff ? diffOf(floor, bim, storey) : null),
    [screen.showDiff, floor, bim, storey],
  );
  const frame = useMemo(() => planFrame(floor), [floor]);
  // A new model gives a new array even when no room has changed, which is why the memo for the
  // hidden texts doesn't depend on it directly.
  const rooms = useMemo(() => bim.spaces.filter((space) => space.storey === storey), [bim, storey]);
  // Turns the rooms into one string, so that they are compared by content and not by identity. A
  // room "Α" with corners (0, 0), (4, 0), (4, 3) adds "Α 0,0,4,0,4,3"; a rebuilt model with the
  // same names and corners gives an equal string, and hidesText keeps its old value.
  const places = rooms.map(({ name, polygon }) => `${name} ${polygon}`).join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: most corrections leave the rooms, and the drawing as it was painted
  const hidesText = useMemo(() => labelledTexts(rooms, floor.interpretation, frame.toModel), [places, frame]);
  const annotations = useStore(({ project }) => project.annotations);
  const { selectedNote } = screen;
  const { body } = selection;
  // An element selected on another storey stays selected but isn't outlined here, since its
  // outline would lie over the wrong drawing. Without a body the result is null, which onDraw
  // treats as false.
  const isOnFloor = useStore(({ project }) => body && floorOfStorey(project, body.storey) === floor.id);
  // Gets a new identity only when something it paints has changed. Whatever the painting reads has
  // to be in the dependency list, or the plan would go on showing old values.
  const onDraw = useCallback(
    (ctx: CanvasRenderingContext2D, view: PlanView) => {
      // Later calls paint over earlier ones: the model first, then differences, then the
      // selection, and the note pins on top. Each call gets toDrawing, because the elements are in
      // model coordinates.
      const { toDrawing } = frame;
      drawBimOverlay(ctx, bim, view, { storey, toD: toDrawing });
      if (diff) drawPlanDiff(ctx, view, diff, bim, storey, toDrawing);
      if (body && isOnFloor) drawSelection(ctx, view, body, toDrawing);
      drawAnnotationPins(ctx, view, annotations, storey, toDrawing, selectedNote);
    },
    [frame, bim, storey, diff, body, isOnFloor, annotations, selectedNote],
  );
  // The key on PlanCanvas mounts a new canvas for each floor, so no inner state carries over from
  // one drawing to the next. Clicks go through toModel before clickOnPlan, which also receives all
  // the props.
  return (
    <div className={styles.pane}>
      <div className={classes(styles.tools, styles.set)}>
        <FloorTabs compact />
        <Differences diff={diff} isShown={screen.showDiff} onChange={(showDiff) => change({ showDiff })} />
        <i className={styles.nextLine} />
        <span className={styles.label}>Εργαλείο:</span>
        <FixTools screen={screen} change={change} />
        <AlignButton floor={floor} />
      </div>
      <div className={styles.drawing}>
        <PlanCanvas
          key={floor.id}
          model={floor.dxf}
          interp={floor.interpretation}
          hidesText={hidesText}
          cursor={screen.tool === "none" ? "grab" : "crosshair"}
          onDraw={onDraw}
          onClickPoint={(point) => clickOnPlan(frame.toModel(point), storey, props)}
        />
      </div>
      <Corrections floor={floor} />
    </div>
  );
}

/**
 * The order here is the order of the buttons. "none" is plain viewing, and it is the one tool that
 * shows the grab cursor instead of the crosshair.
 */
const TOOLS: readonly (readonly [tool: BimScreen["tool"], label: string])[] = [
  ["none", "🖐 Προβολή"],
  ["door", "+ Πόρτα"],
  ["window", "+ Παράθυρο"],
  ["remove", "− Άνοιγμα"],
  ["kind", "⇄ Παράθυρο ↔ Πόρτα"],
  ["rename", "Αa Όνομα χώρου"],
];

/**
 * Shows the tools that the project allows, plus the one input that the chosen tool needs: a width
 * for a door or window, a name for renaming.
 */
function FixTools({ screen: { tool, width, roomName }, change }: TabProps) {
  const floor = useActiveFloor();
  // Governs the door and window buttons alone. With canAdd false and canTurn true, the filter
  // below leaves viewing, removing, turning and renaming.
  const canAdd = useStore(({ project }) => canAddOpenings(project, floor));
  const canTurn = useStore(({ project }) => canTurnOpenings(project));
  // The width field is limited to 0.4–6 m in steps of 0.05. Emptying it stores null, so a cleared
  // width stays distinct from any number.
  const adds = tool === "door" || tool === "window";
  return (
    <>
      {TOOLS.filter(([one]) => (one === "kind" ? canTurn : canAdd || (one !== "door" && one !== "window"))).map(
        ([one, label]) => (
          <Button small key={one} on={one === tool} onClick={() => change({ tool: one })}>
            {label}
          </Button>
        ),
      )}
      {adds && (
        <span className={styles.width}>
          πλάτος
          <NumberField
            aria-label="Πλάτος ανοίγματος σε μέτρα"
            digits={4}
            value={width}
            step={0.05}
            min={0.4}
            max={6}
            empty={() => change({ width: null })}
            onChange={(value) => change({ width: value })}
          />
          m
        </span>
      )}
      {tool === "rename" && <RoomNameField value={roomName} onChange={(name) => change({ roomName: name })} />}
    </>
  );
}

/** The first floor is what the others are laid over. */
function AlignButton({ floor }: { floor: Floor }) {
  // Compares ids and not positions, so whichever floor stands first in the project is the
  // reference and gets no button.
  const isUpper = useStore(({ project }) => floor.id !== project.floors[0].id);
  if (!isUpper) return null;
  // Only actions are taken from the store, so reading it once is enough and no subscription is
  // needed. The text that autoAlignFloor returns is what the toast shows.
  const { toast, autoAlignFloor } = useStore.getState();
  return (
    <Button small title="Ευθυγράμμιση του περιγράμματος με το ισόγειο" onClick={() => toast(autoAlignFloor(floor.id))}>
      <TargetSign /> Αυτόματη ευθυγράμμιση
    </Button>
  );
}

interface DifferencesProps {
  diff: PlanDiff | null;
  isShown: boolean;
  onChange(shown: boolean): void;
}

/**
 * Coverage is a fraction and is shown as a percentage: 0.875 becomes "87.5 %". The check box stays
 * when diff is null; just the figures after it go.
 */
function Differences({ diff, isShown, onChange }: DifferencesProps) {
  return (
    <div className={styles.differences}>
      <Check
        checked={isShown}
        title="Κόκκινο: γραμμές τοίχων του σχεδίου που δεν καλύπτονται από τοίχο του μοντέλου · Μπλε: τοίχοι του μοντέλου χωρίς γραμμές από κάτω"
        onChange={onChange}
      >
        Διαφορές
        {diff && (
          <span className={styles.muted}>
            {" "}
            — κάλυψη {(diff.coverage * 100).toFixed(1)} %, {diff.uncovered.length} ακάλυπτα ({diff.uncoveredLength} m),{" "}
            {diff.unsupported.length} αστήρικτοι
          </span>
        )}
      </Check>
    </div>
  );
}

/**
 * A floor that was never corrected may have no overrides, and an empty set then stands in so that
 * the three lists can be read alike.
 */
function Corrections({ floor }: { floor: Floor }) {
  const { extraOpenings, removedOpenings, roomNames } = floor.interpretation.overrides ?? emptyOverrides();
  // One correction of any sort is enough to show the counts and the link that clears them: 2
  // added, 0 removed and 1 name make 3.
  const hasAny = extraOpenings.length + removedOpenings.length + roomNames.length > 0;
  return (
    <p className={styles.hint}>
      Κλικ στην κάτοψη με επιλεγμένο εργαλείο. Οι διορθώσεις αποθηκεύονται στο έργο και εφαρμόζονται ξανά σε κάθε
      επανακατασκευή.
      {hasAny && (
        <>
          {" "}
          Ενεργές: {extraOpenings.length} προσθήκες, {removedOpenings.length} αφαιρέσεις, {roomNames.length} ονόματα —{" "}
          <button type="button" className={styles.link} onClick={clearCorrections}>
            καθαρισμός
          </button>
        </>
      )}
    </p>
  );
}
