/*
 * Offers the choice of camera and image size above the model, with the view's own tools and the
 * semantics bar of the active camera. The camera goes through `chooseCamera`, while the size is
 * stored in the studio as an index into `SIZES`, which the frame and the next capture look up.
 */
import type { SceneSetup } from "../../../shared/scene/setup";
import { ViewSemanticsBar } from "../../ai/ViewSemanticsBar";
import { Select } from "../../components/controls";
import { ViewTools } from "../../graphics/view/ViewTools";
import { useDesk } from "../../pictures/desk";
import { chooseCamera } from "../../pictures/renderActions";
import styles from "./AiStage.module.css";
import { SIZES, type Studio, useStudio } from "./studio";

/**
 * The options carry the index as text, so the second size is "1"; `onChange` turns it back into a
 * number.
 */
const SIZE_OPTIONS = SIZES.map(({ label }, index) => [String(index), label] as const);

/** Which view is to be photographed, and what it is taken for. */
export function ModelTools({ studio, setup }: { studio: Studio; setup: SceneSetup }) {
  const size = useStudio(studio, (state) => state.size);
  const { desk } = studio.getState();
  // Locks both choices during a capture and for the length of a batch. The result is a plain
  // boolean, so a batch moving on a step doesn't redraw the tools.
  const isTaken = useDesk(desk, ({ isViewTaken, batch }) => isViewTaken || batch !== null);
  return (
    <>
      <div className={styles.tools}>
        <Select
          className={styles.camera}
          value={setup.activeCameraId}
          options={setup.cameras.map(({ id, name }) => [id, name])}
          disabled={isTaken}
          aria-label="Κάμερα"
          onChange={chooseCamera}
        />
        <Select
          className={styles.size}
          value={String(size)}
          options={SIZE_OPTIONS}
          disabled={isTaken}
          aria-label="Μέγεθος"
          onChange={(index) => studio.setState({ size: Number(index) })}
        />
        <ViewTools view={desk.getState().view} />
      </div>
      <ViewSemanticsBar cameraId={setup.activeCameraId} />
    </>
  );
}
