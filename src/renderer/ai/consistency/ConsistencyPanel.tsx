/*
 * Shows what the next image of a camera will be held to, and lets the user steer it. One
 * `consistencyPreview`, worked out from the project, feeds the heading, the lines about the view
 * and the list of sheets, so they agree with each other. The switches write their choice into
 * `project.ai`, while making, showing or forgetting sheets goes through the sheet actions. Nothing
 * is handed back up: the changes land in the store, and the panel redraws from there.
 */
import { useState } from "react";
import type { AiImage } from "../../../shared/project/project";
import { counted } from "../../../shared/text/counted";
import { messageOf } from "../../../shared/text/messageOf";
import { AiButton } from "../../account/AiButton";
import { Cost } from "../../account/Cost";
import { type CostEstimate, estimateAction, estimateSheet, useEstimate } from "../../account/estimates";
import { Button } from "../../components/Button";
import { Check } from "../../components/controls";
import { SiteContextPanel } from "../../site/SiteContextPanel";
import { store, useStore } from "../../store/store";
import { consistencyPreview } from "../context/spatialContext";
import { forgetSheets, runSheetExtraction, showSheetVolumes } from "../sheetActions";
import styles from "./ConsistencyPanel.module.css";
import { SheetsList } from "./SheetsList";
import { Surroundings } from "./Surroundings";
import { ViewLines } from "./ViewLines";

interface ConsistencyPanelProps {
  /**
   * Decides both the preview and which image a new sheet is taken from.
   */
  cameraId: string;
  /** Without what lies around the building. */
  compact?: boolean;
}

/** What the next image of a camera has to agree with, and what earlier ones established. */
export function ConsistencyPanel({ cameraId, compact = false }: ConsistencyPanelProps) {
  // The whole project, because the preview is computed from it; a change anywhere in the project
  // therefore draws the panel again.
  const project = useStore((state) => state.project);
  const [showsSheets, showSheets] = useState(false);
  const { ai, annotations, aiImages } = project;
  const preview = consistencyPreview(cameraId, project);
  // Also false when the preview has no view, so the costs are then estimated as for an outside
  // one.
  const isInterior = preview.view?.cameraType === "interior";
  const rooms = Object.keys(ai.rooms ?? {}).length;
  const facades = Object.keys(ai.facades ?? {}).length;
  // Notes that came from sheets; those from another source aren't counted.
  const volumes = annotations.filter(({ source }) => source === "sheet").length;
  // While this is `undefined` the button for a new sheet is disabled, and the `latest!` in its
  // action rests on that.
  const latest = latestOf(aiImages, cameraId);
  const references = preview.refs.length > 0 ? counted(preview.refs.length, "αναφορά", "αναφορές") : "χωρίς αναφορές";
  const around = `${ai.surroundings?.items.length ?? 0} στοιχεία περιβάλλοντος`;
  return (
    <>
      {!compact && <SiteContextPanel />}
      <details className={styles.panel} open>
        <summary>
          <h2>🧭 Χωρική συνέπεια</h2>
          <small>
            {references} · {around} · {rooms} δελτία χώρων · {facades} όψεις
          </small>
        </summary>
        <div className={styles.body}>
          <Switches isInterior={isInterior} />
          {volumes > 0 && (
            <p>
              {volumes} όγκοι επίπλων από δελτία στο 3D (καρτέλα 📌 Σημειώσεις στο BIM — μπορείς να τους
              μετακινήσεις/διαγράψεις).
            </p>
          )}
          <ViewLines
            cameraId={cameraId}
            preview={preview}
            surroundingsAt={compact ? "στο στάδιο «Σκηνή & Υλικά»" : "παρακάτω"}
          />
          <div className={styles.buttons}>
            <Button small on={showsSheets} onClick={() => showSheets(!showsSheets)}>
              📒 Δελτία ({rooms + facades})
            </Button>
            <AiButton
              small
              disabled={!latest}
              title="Καταγραφή από την τελευταία εικόνα αυτής της κάμερας"
              estimate={() => estimateSheet(isInterior)}
              action={() => extractFrom(latest!)}
            >
              ✍ Δελτίο από την τελευταία εικόνα
            </AiButton>
            <Button
              small
              tone="quiet"
              disabled={rooms + facades === 0}
              title="Διαγραφή όλων των δελτίων (οι εικόνες μένουν)"
              onClick={() => forgetSheets()}
            >
              Καθαρισμός δελτίων
            </Button>
          </div>
          {showsSheets && <SheetsList preview={preview.sheet} />}
        </div>
      </details>
      {!compact && <Surroundings />}
    </>
  );
}

/**
 * Looks at `createdAt` and not at the place in the list, and passes over excluded images. With
 * times 5, 9 and 9 the first 9 wins, since `>=` keeps the one already found. No image of this
 * camera gives `undefined`.
 */
function latestOf(images: readonly AiImage[], cameraId: string): AiImage | undefined {
  const own = images.filter((image) => image.cameraId === cameraId && !image.excluded);
  return own.reduce<AiImage | undefined>(
    (latest, image) => (latest && latest.createdAt >= image.createdAt ? latest : image),
    undefined,
  );
}

/**
 * The toast waits for the extraction, so it appears after a success alone. A failure is thrown on
 * with «Δελτίο: » in front, for the caller to deal with; of the original error just the message is
 * kept.
 */
async function extractFrom(image: AiImage): Promise<void> {
  try {
    await runSheetExtraction(image);
    store().toast("Το δελτίο ενημερώθηκε από την τελευταία εικόνα αυτής της κάμερας.");
  } catch (error) {
    throw new Error(`Δελτίο: ${messageOf(error)}`);
  }
}

interface Switch {
  /**
   * The key in `project.ai` that the tick reads and writes. It is also the React key, so no two
   * switches may share one.
   */
  field: "useConsistency" | "autoSheets" | "sheetPlaceholders" | "autoFix";
  label: string;
  title: string;
  /**
   * Left out where switching on is given no price of its own. `estimate` is called while drawing,
   * with the kind of view the camera has, so the price follows the camera.
   */
  cost?: { estimate(isInterior: boolean): CostEstimate; title: string };
}

/**
 * Drawn in this order. A new switch needs its field added to the union above, and starts out on in
 * projects that have no value for it.
 */
const SWITCHES: readonly Switch[] = [
  {
    field: "useConsistency",
    label: "χρήση προηγούμενων εικόνων ως αναφορές",
    title:
      "Οι προηγούμενες αποδεκτές εικόνες του ίδιου χώρου/κτιρίου στέλνονται στο Claude και στη μηχανή εικόνας ως αναφορές συνέπειας",
  },
  {
    field: "autoSheets",
    label: "αυτόματα δελτία μετά από κάθε εικόνα",
    title:
      "Μετά από κάθε εικόνα το Claude καταγράφει έπιπλα/υλικά/φωτισμό (ή την περιγραφή της όψης) — μία επιπλέον κλήση",
    cost: { estimate: estimateSheet, title: "ανά εικόνα" },
  },
  {
    field: "sheetPlaceholders",
    label: "έπιπλα δελτίου ως όγκοι στο 3D",
    title:
      "Τα έπιπλα του δελτίου μπαίνουν ως όγκοι (σημειώσεις «από δελτίο») στο 3D — η επόμενη βάση/χάρτης βάθους τα έχει στην ίδια θέση, άρα η μηχανή εικόνας δεν τα μετακινεί",
  },
  {
    field: "autoFix",
    label: "αυτόματη διόρθωση ασυνεπειών (1 επανάληψη)",
    title:
      "Μετά από κάθε εικόνα: άμεση αξιολόγηση· αν το Claude βρει «Ασυνέπεια» (άλλος καναπές, άλλη επένδυση, μετακινημένο έπιπλο) ξαναπαράγεται μία φορά με τη διόρθωση ως feedback (η πρώτη προσπάθεια εξαιρείται από τις αναφορές)",
    cost: {
      // Ignores `isInterior`, as the assessment is estimated alike for both kinds of view. The sum
      // covers that assessment; what a found inconsistency adds is told in the title and not
      // counted.
      estimate: () => estimateAction("critiqueAi"),
      title: "αξιολόγηση ανά εικόνα· αν βρεθεί ασυνέπεια, επιπλέον prompt + εικόνα + αξιολόγηση",
    },
  },
];

/** Each of them is on unless it was switched off. */
function Switches({ isInterior }: { isInterior: boolean }) {
  const ai = useStore(({ project }) => project.ai);
  // A missing value counts as on, so switching off has to store an explicit `false`; removing the
  // key would switch it on again. `sheetPlaceholders` goes through `showSheetVolumes`, because its
  // volumes are annotations in the project and not just a setting.
  return SWITCHES.map(({ field, label, title, cost }) => (
    <Check
      key={field}
      checked={ai[field] !== false}
      title={title}
      onChange={(on) => (field === "sheetPlaceholders" ? showSheetVolumes(on) : store().setAi({ [field]: on }))}
    >
      {label} {cost && <SwitchCost estimate={() => cost.estimate(isInterior)} title={cost.title} />}
    </Check>
  ));
}

/**
 * A component of its own because `useEstimate` is a hook: `cost` is optional, and a hook may not
 * be called for some switches and skipped for others.
 */
const SwitchCost = ({ estimate, title }: { estimate(): CostEstimate; title: string }) => (
  <Cost estimate={useEstimate(estimate)} title={title} />
);
