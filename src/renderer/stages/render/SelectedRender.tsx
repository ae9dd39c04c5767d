/*
 * Shows one render large, with its facts and the actions on it: preview, saving, deleting and a
 * critique by AI. The desk holds only the id of the choice; the render itself is looked up in the
 * project, so a critique stored there appears here without further steps.
 */
import { useState } from "react";
import { ageOf } from "../../../shared/project/pictureTitle";
import { AiButton } from "../../account/AiButton";
import { estimateAction } from "../../account/estimates";
import { runCritique } from "../../ai/critiqueRender";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { CritiqueText } from "../../pictures/CritiqueText";
import { type Desk, isAtWork, useDesk } from "../../pictures/desk";
import { PicturePreview } from "../../pictures/PicturePreview";
import { savePng } from "../../pictures/renderActions";
import { attempt } from "../../store/attempt";
import { useStore } from "../../store/store";
import styles from "./RenderStage.module.css";

/** The render that is looked at: the chosen one, or the newest. */
export function SelectedRender({ desk }: { desk: Desk }) {
  const selectedId = useDesk(desk, (state) => state.selectedId);
  // If the chosen render has been deleted, its id matches nothing and the first in the list takes
  // its place. An empty list gives undefined.
  const render = useStore(({ project: { renders } }) => renders.find(({ id }) => id === selectedId) ?? renders[0]);
  // The check for a render comes first, because this hook runs even when there is none. An empty
  // age is filtered out of the facts line below.
  const age = useStore(({ project }) => render && ageOf(render, project));
  const isWorking = useDesk(desk, isAtWork);
  // The setter is called preview: true opens the large picture, false closes it.
  const [isPreviewed, preview] = useState(false);
  if (!render) return null;
  const { id, dataUrl, width, height, samples, createdAt, critique } = render;
  return (
    <Card className={styles.selected}>
      <button type="button" className={styles.picture} aria-label="Προεπισκόπηση" onClick={() => preview(true)}>
        <img src={dataUrl} alt="" />
      </button>
      <div className={styles.row}>
        <span className={styles.facts}>
          {[`${width}×${height}`, `${samples} δείγμ.`, timeOf(createdAt), age].filter(Boolean).join(" · ")}
        </span>
        <Button small onClick={() => attempt("Αποθήκευση PNG", () => savePng(render))}>
          💾 PNG
        </Button>
        <Button small tone="quiet" aria-label="Διαγραφή" onClick={() => useStore.getState().removeRender(id)}>
          ✕
        </Button>
      </div>
      <AiButton
        icon="👁"
        disabled={isWorking}
        estimate={() => estimateAction("critiqueRender")}
        action={() => runCritique(render)}
      >
        Αξιολόγηση από Claude
      </AiButton>
      {critique && <CritiqueText critique={critique} desk={desk} />}
      {isPreviewed && <PicturePreview dataUrl={dataUrl} onClose={() => preview(false)} />}
    </Card>
  );
}

/**
 * Date and time are written the Greek way, in the time zone of the user's computer.
 */
const timeOf = (createdAt: string) =>
  new Date(createdAt).toLocaleString("el-GR", { dateStyle: "short", timeStyle: "short" });
