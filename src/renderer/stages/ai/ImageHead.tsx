/*
 * Shows where an image came from, with its earlier picture, camera, time, age and notes, next to
 * the tools for comparing, saving, excluding and deleting it. What it shows is read from the
 * project store and the image, and exclusion and deletion go back to that store. Comparison is a
 * matter of the studio instead, where the picture frame picks it up.
 */
import { ageOf } from "../../../shared/project/pictureTitle";
import type { AiImage } from "../../../shared/project/project";
import { Button } from "../../components/Button";
import { savePng } from "../../pictures/renderActions";
import { Thumbnail } from "../../pictures/Thumbnail";
import { attempt } from "../../store/attempt";
import { store, useStore } from "../../store/store";
import styles from "./AiStage.module.css";
import { beforeOf } from "./beforeOf";
import { type Studio, useStudio } from "./studio";

/** What an image was made from, when, and what can be done with it as it is. */
export function ImageHead({ studio, image }: { studio: Studio; image: AiImage }) {
  // Pressing the button flips this and closes the comments either way, as the two modes exclude
  // each other.
  const isCompared = useStudio(studio, (state) => state.isCompared);
  // `beforeOf` builds a new object on each call; picking the string out of it lets the store see
  // that nothing changed.
  const before = useStore(({ project }) => beforeOf(image, project).dataUrl);
  // Undefined without a scene or once the camera is gone; the heading then shows the camera id.
  const name = useStore(({ project }) => project.scene?.cameras.find(({ id }) => id === image.cameraId)?.name);
  const age = useStore(({ project }) => ageOf(image, project));
  // A missing `excluded` counts as false, so the first press excludes the image.
  const { id, cameraId, createdAt, notes, excluded = false } = image;
  const at = new Date(createdAt).toLocaleString("el-GR", { dateStyle: "medium", timeStyle: "short" });
  return (
    <header className={styles.head}>
      <Thumbnail dataUrl={before} />
      <div>
        <strong>{name ?? cameraId}</strong>
        <p className={styles.faint} title={notes}>
          {[at, age, notes].filter(Boolean).join(" · ")}
        </p>
        <div className={styles.tools}>
          <Button
            small
            on={isCompared}
            onClick={() => studio.setState({ isCompared: !isCompared, isCommented: false })}
          >
            ⇔ Σύγκριση
          </Button>
          <Button small onClick={() => attempt("Αποθήκευση PNG", () => savePng(image))}>
            💾 PNG
          </Button>
          <Button
            small
            title="Οι επόμενες εικόνες ακολουθούν όσες είναι αναφορές"
            onClick={() => store().setAiImageExcluded(id, !excluded)}
          >
            {excluded ? "🔗 εκτός αναφορών" : "🔗 αναφορά"}
          </Button>
          <Button small tone="quiet" aria-label="Διαγραφή" onClick={() => store().removeAiImage(id)}>
            ✕
          </Button>
        </div>
      </div>
    </header>
  );
}
