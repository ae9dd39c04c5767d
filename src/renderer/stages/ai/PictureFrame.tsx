/*
 * Keeps the 3D model mounted in a frame of the next image's proportions and lays the chosen
 * photograph and the progress of a batch over it. The desk holds the reference to the viewport and
 * the state of captures and batches; the studio holds the shape, the modes and the edited comment.
 * The photograph has three ways to behave: a slider when compared, a surface for placing comments
 * while the fold is open, and otherwise a button that enlarges it.
 */
import { type CSSProperties, type MouseEvent, useState } from "react";
import type { BimModel } from "../../../shared/bim/model";
import type { BuildParams } from "../../../shared/bim/params";
import { round } from "../../../shared/geometry/vector";
import type { AiImage } from "../../../shared/project/project";
import type { SceneSetup } from "../../../shared/scene/setup";
import { Wheel } from "../../components/Busy";
import { Button } from "../../components/Button";
import { CompareSlider } from "../../components/CompareSlider";
import { classes } from "../../components/classes";
import { Viewport3D } from "../../graphics/view/Viewport3D";
import { useDesk } from "../../pictures/desk";
import { PicturePreview } from "../../pictures/PicturePreview";
import { stopBatch } from "../../pictures/renderActions";
import { useStore } from "../../store/store";
import { beforeOf } from "./beforeOf";
import { addComment } from "./comments";
import styles from "./PictureFrame.module.css";
import { SIZES, type Studio, useStudio } from "./studio";

interface PictureFrameProps {
  studio: Studio;
  /** Lies over the model, which every new base is taken from. */
  image: AiImage | undefined;
  bim: BimModel;
  setup: SceneSetup;
  params: BuildParams;
}

/** The model, or one of its photographs, in the proportions of the next image. */
export function PictureFrame({ studio, image, bim, setup, params }: PictureFrameProps) {
  // `shape` is set for the length of a capture and null otherwise. It wins over the chosen size,
  // so a retake of an older image gets that image's proportions: 1200 by 800 gives a ratio of 1.5
  // whatever size is selected.
  const { width, height } = useStudio(studio, ({ shape, size }) => shape ?? SIZES[size]);
  const { desk } = studio.getState();
  // Set while a capture runs and null otherwise; null becomes undefined, so the viewport then gets
  // no camera id.
  const cameraId = useDesk(desk, (state) => state.cameraId) ?? undefined;
  const isTaken = useDesk(desk, (state) => state.isViewTaken);
  const isCommented = useStudio(studio, (state) => state.isCommented);
  return (
    <div
      className={classes(styles.frame, isCommented && styles.kept)}
      style={{ "--ratio": width / height } as CSSProperties}
    >
      <div className={classes(styles.model, isTaken && styles.taken)}>
        <Viewport3D
          ref={desk.getState().view}
          bim={bim}
          setup={setup}
          params={params}
          activeCameraId={cameraId}
          minHeight={0}
        />
      </div>
      {image && <Photograph key={image.id} studio={studio} image={image} />}
      <BatchProgress studio={studio} />
    </div>
  );
}

/**
 * Keyed by the image's id where it is used, so another image starts with a fresh ratio and isn't
 * enlarged.
 */
function Photograph({ studio, image }: { studio: Studio; image: AiImage }) {
  const isCompared = useStudio(studio, (state) => state.isCompared);
  const isCommented = useStudio(studio, (state) => state.isCommented);
  const edited = useStudio(studio, (state) => state.editedComment);
  const [isEnlarged, enlarge] = useState(false);
  // Worked out during rendering from the whole project, so the component draws again at each
  // change of the project.
  const before = beforeOf(
    image,
    useStore((state) => state.project),
  );
  // Without stored measurements the picture starts at 3 to 2.
  const { dataUrl, width = 3, height = 2, backend, comments = [] } = image;
  // The engine has shapes of its own, and a comment means a place in the picture as it came.
  const [ratio, setRatio] = useState(width / height);

  // Comparison wins over commenting, so no pins are drawn here. The return has to come after all
  // the hooks above, which React needs in the same order at each render.
  if (isCompared) {
    return (
      <div className={styles.photograph}>
        <CompareSlider a={before.dataUrl} b={dataUrl} labelA={before.label} labelB={`AI (${backend})`} height="100%" />
      </div>
    );
  }
  const press = ({ currentTarget, clientX, clientY }: MouseEvent) => {
    // Outside comment mode a click only enlarges the picture and adds nothing.
    if (!isCommented) return enlarge(true);
    // These are the measurements on the screen and hide the image's own `width` and `height`,
    // because the click is given in screen coordinates too.
    const { left, top, width, height } = currentTarget.getBoundingClientRect();
    // Places are kept as percentages, so they hold at whatever size the picture is drawn. With the
    // left edge at 100 and a width of 800, a click at 500 gives 100 * 400 / 800 = 50.
    const percent = (part: number, whole: number) => round((100 * part) / whole, 1);
    // The text starts empty, so the comment isn't part of a correction until something is written
    // in its row.
    addComment(studio, image, { u: percent(clientX - left, width), v: percent(clientY - top, height), text: "" });
  };
  return (
    <div className={styles.photograph}>
      <div className={styles.picture} style={{ "--own": ratio } as CSSProperties}>
        <button
          type="button"
          aria-label={isCommented ? "Σχόλιο σε σημείο της εικόνας" : "Προεπισκόπηση"}
          className={isCommented ? styles.commented : undefined}
          onClick={press}
        >
          <img
            src={dataUrl}
            alt=""
            draggable={false}
            onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => setRatio(naturalWidth / naturalHeight)}
          />
        </button>
        {isCommented &&
          comments.map(
            ({ id, n, text, u, v }) =>
              u !== undefined && (
                <button
                  key={id}
                  type="button"
                  className={styles.pin}
                  style={{ left: `${u}%`, top: `${v}%` }}
                  aria-pressed={id === edited}
                  title={text || "(χωρίς κείμενο)"}
                  onClick={() => studio.setState({ editedComment: id })}
                >
                  {n}
                </button>
              ),
          )}
      </div>
      {isEnlarged && <PicturePreview dataUrl={dataUrl} onClose={() => enlarge(false)} />}
    </div>
  );
}

/**
 * Stopping is a request: `isBatchStopped` disables the button and adds a note, while the bar stays
 * for as long as the desk has a batch. The bar stands half a step back, so step 3 of 4 shows 2.5
 * of 4 and the last step doesn't look finished while it runs.
 */
function BatchProgress({ studio }: { studio: Studio }) {
  const { desk } = studio.getState();
  const batch = useDesk(desk, (state) => state.batch);
  const isStopped = useDesk(desk, (state) => state.isBatchStopped);
  // Comes after both `useDesk` calls, so the order of hooks is the same with and without a batch.
  if (!batch) return null;
  const { position, count, name } = batch;
  return (
    <div role="status" className={styles.progress}>
      <p>
        <Wheel /> {position}/{count} · {name}
        {isStopped && " — σταματά μετά από αυτό το βήμα"}
      </p>
      <Button small disabled={isStopped} onClick={() => stopBatch(desk)}>
        Διακοπή
      </Button>
      <progress value={position - 0.5} max={count} />
    </div>
  );
}
