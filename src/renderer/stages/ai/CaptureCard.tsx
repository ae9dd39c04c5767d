/*
 * Shows what was captured of the active camera's view: its notes and, below them, the pictures
 * that go to the image engine. The capture lives in the studio and may belong to another camera,
 * in which case it is treated as absent. The notes panel is there in either case, while the maps
 * need a capture.
 */
import { useState } from "react";
import type { PromptPin } from "../../../shared/ai/images";
import { counted } from "../../../shared/text/counted";
import { Card } from "../../components/Card";
import { Tabs } from "../../components/Tabs";
import { useStore } from "../../store/store";
import styles from "./AiStage.module.css";
import type { Capture } from "./studio";
import { promptFor, type Studio, useStudio } from "./studio";
import { ViewNotesPanel } from "./ViewNotesPanel";

/** What was captured of the view, and goes along with its prompt. */
export function CaptureCard({ studio }: { studio: Studio }) {
  const cameraId = useStore(({ project }) => project.scene?.activeCameraId ?? "");
  const capture = useStudio(studio, (state) => (state.capture?.render.cameraId === cameraId ? state.capture : null));
  const { honoured } = useStudio(studio, (state) => promptFor(cameraId, state));
  const hasNotes = useStore(({ project }) => project.annotations.length > 0);
  // Null and an empty list differ here: null says that the project has notes but none were
  // captured for this view, and the empty list that there are no notes at all.
  const pins = capture?.notes?.pins ?? (hasNotes ? null : NONE);
  return (
    <>
      <ViewNotesPanel pins={pins} honoured={honoured} captured={capture !== null} />
      {capture && <Maps capture={capture} />}
    </>
  );
}

/**
 * One shared array keeps the same identity between renders, which a fresh literal would not.
 */
const NONE: PromptPin[] = [];

type Shown = "base" | "depth" | "line" | "pins";

function Maps({ capture: { render, maps, notes } }: { capture: Capture }) {
  const [chosen, choose] = useState<Shown>("base");
  const annotated = notes?.annotated;
  const tabs: [Shown, string][] = [
    ["base", "Βάση"],
    ["depth", "Βάθος"],
    ["line", "Γραμμές"],
    ...(annotated ? [["pins", "📌 Σημειώσεις"] as [Shown, string]] : []),
  ];
  // The render is a complete data URL, while the two maps are bare base64 and need the prefix. The
  // pins fall back to the base picture, because the chosen tab can outlive a capture that had
  // annotations.
  const pictures = {
    base: render.dataUrl,
    depth: `data:image/png;base64,${maps.depth}`,
    line: `data:image/png;base64,${maps.line}`,
    pins: annotated ?? render.dataUrl,
  };
  return (
    <Card>
      <Tabs tabs={tabs} current={chosen} onChange={(id) => choose(id)} aria-label="Εικόνες της λήψης" />
      <p className={styles.faint}>Αυτά στέλνονται στη μηχανή εικόνας μαζί με το prompt.</p>
      {notes && <p className={styles.faint}>{countText(notes.pins)}</p>}
      <img className={styles.map} src={pictures[chosen]} alt="" />
    </Card>
  );
}

/**
 * Mandatory pins count as this view's own, and the rest as those of other rooms. Of five pins with
 * three mandatory and two of these in the frame, the text gives 3 notes, 2 in the frame, 1 outside
 * it and 2 elsewhere.
 */
function countText(pins: readonly PromptPin[]): string {
  const own = pins.filter(({ mandatory }) => mandatory);
  const seen = own.filter(({ inFrame }) => inFrame).length;
  return `${counted(own.length, "σημείωση", "σημειώσεις")} αυτής της θέας (${seen} στο κάδρο, ${own.length - seen} εκτός/πίσω) · ${pins.length - own.length} σε άλλους χώρους — όλες δηλώνονται στο prompt`;
}
