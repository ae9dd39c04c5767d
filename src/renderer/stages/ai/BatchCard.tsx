/*
 * Offers two batch runs, one for the rooms and one for all cameras except those from the air,
 * along with settings that belong to the whole project. Each camera's type is worked out once per
 * render, and the buttons receive filtered lists of camera and type. The types serve the cost
 * estimate, while the cameras go to the batch itself. Edits to seed, style sheet and negative
 * prompt are written straight to the project's AI data.
 */
import type { Camera, CameraType } from "../../../shared/scene/camera";
import type { SceneSetup } from "../../../shared/scene/setup";
import { AiButton } from "../../account/AiButton";
import { Card } from "../../components/Card";
import { Check, TextArea, TextField } from "../../components/controls";
import { store, useStore } from "../../store/store";
import styles from "./AiStage.module.css";
import { batchCost } from "./costs";
import { runBatch } from "./imageBatch";
import type { Studio } from "./studio";
import { typeOf, useAsked } from "./useAsked";

/** Images of many cameras, and what all images have in common. */
export function BatchCard({ studio, setup }: { studio: Studio; setup: SceneSetup }) {
  const project = useStore((state) => state.project);
  const { seed, lockSeed, styleSheet, negative } = project.ai;
  // With three interior, one exterior and one aerial camera, the first button gets three views and
  // the second four.
  const views = setup.cameras.map((camera) => ({ camera, type: typeOf(camera.id, project) }));
  // A project that has never set lockSeed counts as locked, since only an explicit false clears
  // the check.
  return (
    <Card>
      <div className={styles.two}>
        <BatchButton studio={studio} label="▶ Όλοι οι χώροι" views={views.filter(({ type }) => type === "interior")} />
        <BatchButton studio={studio} label="▶ Όλες οι κάμερες" views={views.filter(({ type }) => type !== "aerial")} />
      </div>
      <Check checked={lockSeed !== false} onChange={(on) => store().setAi({ lockSeed: on })}>
        σταθερό seed ({seed})
      </Check>
      <details className={styles.inner}>
        <summary>🧾 Style sheet{styleSheet?.trim() && " ✓"}</summary>
        <TextArea
          value={styleSheet}
          rows={4}
          aria-label="Style sheet"
          onChange={({ target }) => store().setAi({ styleSheet: target.value })}
        />
        <TextField
          value={negative}
          placeholder="Negative prompt του έργου"
          aria-label="Negative prompt του έργου"
          onChange={({ target }) => store().setAi({ negative: target.value })}
        />
      </details>
    </Card>
  );
}

interface BatchButtonProps {
  studio: Studio;
  label: string;
  views: readonly { camera: Camera; type: CameraType }[];
}

function BatchButton({ studio, label, views }: BatchButtonProps) {
  const asked = useAsked("");
  // A function rather than a number, so the button can ask for the estimate and the click computes
  // it anew for the batch. It passes one type per camera, so three rooms count three times.
  const cost = () =>
    batchCost(
      asked,
      views.map(({ type }) => type),
    );
  // Sheets count as switched on unless autoSheets is explicitly false, so the tooltip names them
  // by default.
  const parts = `prompt + εικόνα + αξιολόγηση${asked.ai.autoSheets === false ? "" : " + δελτίο"}`;
  return (
    <AiButton
      estimate={cost}
      costTitle={`${parts} ανά κάμερα (${views.length} κάμερες)`}
      action={() =>
        runBatch(
          studio,
          views.map(({ camera }) => camera),
          cost(),
        )
      }
    >
      {label}
    </AiButton>
  );
}
