/*
 * Draws one pressable tile for the 3D view and one for each AI image of the project, or a line of
 * instructions while there are no images. The images come from the project store, the base picture
 * from the studio's capture, and the pressed tile from `shown`, so the gallery holds no selection
 * of its own. A click goes to `showImage` with an image's id, or with null for the model.
 */
import { memo } from "react";
import type { AiImage } from "../../../shared/project/project";
import type { Camera } from "../../../shared/scene/camera";
import { Thumbnail } from "../../pictures/Thumbnail";
import { useStore } from "../../store/store";
import styles from "./Gallery.module.css";
import { type Studio, showImage, useStudio } from "./studio";

interface GalleryProps {
  studio: Studio;
  shown: AiImage | undefined;
  cameras: readonly Camera[];
}

/** The way from the model to each of its photographs, and back. */
export function Gallery({ studio, shown, cameras }: GalleryProps) {
  const images = useStore(({ project }) => project.aiImages);
  // Undefined until there is a capture; the house sign then stands in for the thumbnail.
  const base = useStudio(studio, ({ capture }) => capture?.render.dataUrl);
  return (
    <section className={styles.gallery}>
      <h3>AI εικόνες ({images.length})</h3>
      {images.length === 0 ? (
        <p>Δεν υπάρχουν AI εικόνες ακόμη. Βήματα: 1 λήψη → 2 prompt → 3 δημιουργία → 4 αξιολόγηση → 5 βελτίωση.</p>
      ) : (
        <div className={styles.tiles}>
          <button type="button" className={styles.tile} aria-pressed={!shown} onClick={() => showImage(studio, null)}>
            {base ? <Thumbnail dataUrl={base} /> : <span className={styles.model}>🏠</span>}
            <span className={styles.words}>Θέα 3D</span>
          </button>
          {images.map((image) => (
            <Tile
              key={image.id}
              studio={studio}
              image={image}
              name={cameras.find(({ id }) => id === image.cameraId)?.name ?? image.cameraId}
              isShown={image.id === shown?.id}
            />
          ))}
        </div>
      )}
    </section>
  );
}

interface TileProps {
  studio: Studio;
  image: AiImage;
  /**
   * The camera's name, or the bare camera id when that camera isn't among those given.
   */
  name: string;
  isShown: boolean;
}

/**
 * With `memo`, choosing another image redraws only the tiles whose `isShown` flips, as long as
 * their other props keep their identity.
 */
const Tile = memo(({ studio, image, name, isShown }: TileProps) => {
  const { id, dataUrl, comments = [], editedFrom, critique, excluded, backend } = image;
  // A score wins over exclusion, and exclusion over the engine's name: an excluded image with a
  // score of 7 reads "7/10".
  const state = critique ? `${critique.score}/10` : excluded ? "εκτός αναφ." : backend;
  return (
    <button
      type="button"
      className={styles.tile}
      aria-pressed={isShown}
      onClick={() => showImage(studio, id, comments.length > 0)}
    >
      <Thumbnail dataUrl={dataUrl} />
      <span className={styles.marks}>
        {comments.length > 0 && <i>💬 {comments.length}</i>}
        {editedFrom && <i title={`Διόρθωση της ${editedFrom}`}>↻</i>}
      </span>
      <span className={styles.words}>
        <b>{name}</b>
        <small>{state}</small>
      </span>
    </button>
  );
});
