/*
 * Lists the renders of the project as buttons with picture, camera and quality. A click only
 * writes the render's id to the desk, the state shared with the panel that shows the selected
 * render.
 */
import type { RenderRecord } from "../../../shared/project/project";
import type { Camera } from "../../../shared/scene/camera";
import { Card } from "../../components/Card";
import { type Desk, useDesk } from "../../pictures/desk";
import { Thumbnail } from "../../pictures/Thumbnail";
import { useStore } from "../../store/store";
import styles from "./RenderStage.module.css";

export function RenderHistory({ desk, cameras }: { desk: Desk; cameras: readonly Camera[] }) {
  const renders = useStore((state) => state.project.renders);
  // Until something is chosen, the first render is marked, the same one SelectedRender falls back
  // to.
  const selectedId = useDesk(desk, (state) => state.selectedId) ?? renders[0]?.id;
  // A render keeps just its camera's id. If that camera is no longer in the scene, the id is shown
  // in place of a name.
  const names = new Map(cameras.map(({ id, name }) => [id, name]));
  return (
    <Card title={`Ιστορικό renders (${renders.length})`}>
      {renders.length === 0 && <p className={styles.tip}>Δεν υπάρχουν renders ακόμη.</p>}
      <div className={styles.history}>
        {renders.map((render) => (
          <button
            key={render.id}
            type="button"
            className={styles.taken}
            aria-pressed={render.id === selectedId}
            onClick={() => desk.setState({ selectedId: render.id })}
          >
            <Thumbnail dataUrl={render.dataUrl} />
            <span>{names.get(render.cameraId) ?? render.cameraId}</span>
            <small>{madeWith(render)}</small>
          </button>
        ))}
      </div>
    </Card>
  );
}

/**
 * The "s" counts samples, not seconds: 800 samples with a score of 7 give "800s · 7/10".
 */
const madeWith = ({ samples, critique }: RenderRecord) =>
  critique ? `${samples}s · ${critique.score}/10` : `${samples}s`;
