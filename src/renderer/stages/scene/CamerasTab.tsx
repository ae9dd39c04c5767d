/*
 * Lists the scene's cameras in rows where each can be renamed, shown, removed or given another
 * field of view. Edits go to the store by the camera's id, and the view is moved in a separate
 * step through its handle. The rows keep no state of their own: a changed value comes back to them
 * with the next setup.
 */
import type { RefObject } from "react";
import type { Camera } from "../../../shared/scene/camera";
import { CAMERA_TYPE_GR } from "../../../shared/scene/cameraSemantics";
import type { SceneSetup } from "../../../shared/scene/setup";
import { Button } from "../../components/Button";
import { TextField } from "../../components/controls";
import { NumberField } from "../../components/NumberField";
import { Table } from "../../components/Table";
import type { Viewport3DHandle } from "../../graphics/view/viewport3DHandle";
import { removeCamera, updateCamera } from "../../scene/cameraActions";
import { useStore } from "../../store/store";
import styles from "./CamerasTab.module.css";

interface CamerasTabProps {
  setup: SceneSetup;
  view: RefObject<Viewport3DHandle | null>;
}

export function CamerasTab({ setup, view }: CamerasTabProps) {
  const show = (camera: Camera) => {
    // The store is patched only for another camera, so showing the active one again changes no
    // scene data.
    if (camera.id !== setup.activeCameraId) useStore.getState().patchScene({ activeCameraId: camera.id });
    // The view may have been turned away from the active one.
    view.current?.setCamera(camera);
  };
  const setFov = (camera: Camera, fov: number) => {
    // Stored for whichever camera the row holds, while the view follows only for the active one:
    // 60 typed for another camera is kept and leaves the view as it is.
    updateCamera(camera.id, { fov });
    // This pose replaces the stored one in the object below. There `fov` has to come last, because
    // `camera` still holds the value from before the change.
    const pose = view.current?.cameraPose();
    // Seen at once, from where the user stands.
    if (pose && camera.id === setup.activeCameraId) view.current?.setCamera({ ...camera, ...pose, fov });
  };
  return (
    <Table marks className={styles.cameras} columns={["Κάμερα", "FOV", ""]}>
      {setup.cameras.map((camera) => (
        <CameraRow
          key={camera.id}
          camera={camera}
          active={camera.id === setup.activeCameraId}
          onShow={() => show(camera)}
          onFov={(fov) => setFov(camera, fov)}
        />
      ))}
    </Table>
  );
}

interface CameraRowProps {
  camera: Camera;
  active: boolean;
  onShow(): void;
  onFov(degrees: number): void;
}

/**
 * Renaming and removing go straight to the store by id, while showing and the field of view go up
 * to `CamerasTab`, which has the view's handle.
 */
function CameraRow({ camera, active, onShow, onFov }: CameraRowProps) {
  const { id, name, type, room, typeLocked, fov } = camera;
  return (
    <tr aria-selected={active}>
      <td className={styles.named}>
        <TextField
          value={name}
          title={name}
          aria-label="Όνομα κάμερας"
          onChange={(event) => updateCamera(id, { name: event.target.value })}
        />
        <small title={typeLocked ? "Τύπος κλειδωμένος από τον χρήστη" : "Τύπος από τη γεωμετρία"}>
          {CAMERA_TYPE_GR[type]}
          {type === "interior" && room && ` · χώρος: ${room}`}
          {typeLocked && " 🔒"}
        </small>
      </td>
      <td>
        <NumberField digits={3} value={fov} min={20} max={110} aria-label={`FOV: ${name}`} onChange={onFov} />
      </td>
      <td>
        <div className={styles.rowTools}>
          <Button small onClick={onShow}>
            Προβολή
          </Button>
          <Button small tone="quiet" aria-label={`Διαγραφή: ${name}`} onClick={() => removeCamera(id)}>
            ✕
          </Button>
        </div>
      </td>
    </tr>
  );
}
