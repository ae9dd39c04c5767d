/*
 * Draws the toolbar over the scene's view: the choice of the active camera, the view's own tools,
 * two buttons that store the present pose and the switch for picking materials. Choosing a camera
 * writes its id to the scene in the store. The pose comes from the view's handle, and the picking
 * state belongs to the parent.
 */
import type { RefObject } from "react";
import type { View } from "../../../shared/scene/frameProjection";
import type { SceneSetup } from "../../../shared/scene/setup";
import { Button } from "../../components/Button";
import { Select } from "../../components/controls";
import { ViewTools } from "../../graphics/view/ViewTools";
import type { Viewport3DHandle } from "../../graphics/view/viewport3DHandle";
import { addCameraFromView, moveActiveCamera } from "../../scene/cameraActions";
import { useStore } from "../../store/store";
import styles from "./SceneStage.module.css";

interface CameraToolsProps {
  setup: SceneSetup;
  view: RefObject<Viewport3DHandle | null>;
  /** Clicks in the view choose materials. */
  picking: boolean;
  onPicking(on: boolean): void;
}

export function CameraTools({ setup, view, picking, onPicking }: CameraToolsProps) {
  // Takes a store action and gives back a click handler. The pose is read at the click and not at
  // render, so it is where the user stands now; without a mounted view or a pose nothing is
  // stored.
  const fromView = (store: (pose: View) => void) => () => {
    const pose = view.current?.cameraPose();
    if (pose) store(pose);
  };
  return (
    <div className={styles.tools}>
      <Select
        className={styles.camera}
        value={setup.activeCameraId}
        options={setup.cameras.map(({ id, name }) => [id, name])}
        aria-label="Κάμερα"
        onChange={(id) => useStore.getState().patchScene({ activeCameraId: id })}
      />
      <ViewTools view={view} />
      <Button small title="Αποθήκευση της τρέχουσας θέας στην ενεργή κάμερα" onClick={fromView(moveActiveCamera)}>
        ⟲ Ενημέρωση κάμερας από θέα
      </Button>
      <Button small onClick={fromView(addCameraFromView)}>
        + Νέα κάμερα από θέα
      </Button>
      <Button
        small
        on={picking}
        title="Κλικ σε στοιχείο του 3D → επιλέγεται το υλικό του στον πίνακα"
        onClick={() => onPicking(!picking)}
      >
        🎯 Υλικό με κλικ
      </Button>
    </div>
  );
}
