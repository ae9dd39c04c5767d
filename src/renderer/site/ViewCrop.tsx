/*
 * Draws the crop of the satellite image for the active camera, but only once the user unfolds the
 * section. Unfolding sets a flag that starts an effect; the effect draws asynchronously and puts
 * the data URL into state. A change of camera, building, parameters or image while it is open
 * draws again.
 */
import { useEffect, useState } from "react";
import type { BimModel } from "../../shared/bim/model";
import { DEFAULT_PARAMS } from "../../shared/bim/params";
import { analyseView } from "../../shared/scene/viewGeometry";
import type { SatelliteImage } from "../../shared/site/satellite";
import { useStore } from "../store/store";
import styles from "./SiteContextPanel.module.css";
import { satelliteCropForView } from "./satelliteCrop";

/** Pixels. */
const WIDTH = 420;

/** The part of the satellite image that the active camera's AI images follow; drawn while it is looked at. */
export function ViewCrop({ satellite, bim }: { satellite: SatelliteImage; bim: BimModel }) {
  const params = useStore(({ project }) => project.params) ?? DEFAULT_PARAMS;
  const camera = useStore(({ project: { scene } }) => scene?.cameras.find(({ id }) => id === scene.activeCameraId));
  const [isOpen, setIsOpen] = useState(false);
  const [crop, setCrop] = useState<string | null>(null);
  // The earlier crop stays in view until the new one is ready, and a failed drawing takes it away.
  useEffect(() => {
    if (!isOpen || !camera) return;
    let isLast = true;
    const [x, y] = camera.position;
    satelliteCropForView(satellite, bim, params, analyseView(camera, bim, params), [x, y], WIDTH).then(
      (drawn) => isLast && setCrop(drawn),
      () => isLast && setCrop(null),
    );
    // Runs before the next drawing starts and when the component goes. Without it a slow drawing
    // for the previous camera could arrive late and replace the right one.
    return () => {
      isLast = false;
    };
  }, [isOpen, satellite, bim, params, camera]);
  // An aerial view gets no crop. The return must stay below the hooks, as React needs them called
  // in the same order on every render.
  if (!camera || analyseView(camera, bim, params).cameraType === "aerial") return null;
  return (
    <details className={styles.crop} onToggle={(event) => setIsOpen(event.currentTarget.open)}>
      <summary>Τι «βλέπει» η ενεργή κάμερα στο φόντο (κρόπ δορυφορικής που στέλνεται ως αναφορά)</summary>
      {crop && <img src={crop} alt="" />}
    </details>
  );
}
