/*
 * Shows the project's AI images and then its renders as captioned thumbnails, both read from the
 * store. The two kinds are first brought to one shape of id, picture and caption, so that a single
 * loop can draw them. Without pictures only the title, with its two zeros, and the note remain.
 */
import { Card } from "../../components/Card";
import { Thumbnail } from "../../pictures/Thumbnail";
import { useStore } from "../../store/store";
import styles from "./ExportStage.module.css";

/** All pictures that the project has. */
export function GalleryCard() {
  const renders = useStore((state) => state.project.renders);
  const aiImages = useStore((state) => state.project.aiImages);
  // The id becomes the key of the figure, so it has to be unique across both kinds.
  const pictures = [
    ...aiImages.map(({ id, dataUrl, backend }) => ({ id, dataUrl, caption: `AI · ${backend}` })),
    ...renders.map(({ id, dataUrl, width, height, samples }) => {
      return { id, dataUrl, caption: `${width}×${height} · ${samples}s` };
    }),
  ];
  return (
    <Card
      className={styles.gallery}
      title={`Renders (${renders.length}) & AI εικόνες (${aiImages.length})`}
      aside={<p className={styles.note}>Κάθε εικόνα αποθηκεύεται ως PNG από το αντίστοιχο στάδιο (κουμπί 💾 PNG).</p>}
    >
      {pictures.length > 0 && (
        <div className={styles.pictures}>
          {pictures.map(({ id, dataUrl, caption }) => (
            <figure key={id}>
              <Thumbnail dataUrl={dataUrl} />
              <figcaption>{caption}</figcaption>
            </figure>
          ))}
        </div>
      )}
    </Card>
  );
}
