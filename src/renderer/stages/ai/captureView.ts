import type { Project, RenderRecord } from "../../../shared/project/project";
import type { Camera } from "../../../shared/scene/camera";
import { runAiAction } from "../../account/runAiAction";
import { cameraIn } from "../../ai/context/viewInfo";
import { annotatedBase, promptAnnotations } from "../../ai/images/promptPins";
import { painted } from "../../lib/painted";
import { chooseCamera, sceneOnScreen, viewOf } from "../../pictures/renderActions";
import { store } from "../../store/store";
import { type Capture, SIZES, type Studio } from "./studio";

/** The last capture while it still tells the truth of this camera, else a new one. Without a camera it is the active one. */
export async function captureOf(studio: Studio, cameraId = sceneOnScreen().activeCameraId): Promise<Capture> {
  const { capture } = studio.getState();
  const { project } = store();
  const camera = cameraIn(project, cameraId);
  const isTrue = camera && capture?.render.cameraId === cameraId && capture.subject === subjectOf(project, camera);
  return isTrue ? capture : captureView(studio, cameraId);
}

/** Where the camera stands, and the user's notes with their numbers: a prompt from older ones would leave some out. */
export const subjectOf = ({ annotations }: Project, { position, target, fov }: Camera): string =>
  JSON.stringify([
    [position, target, fov],
    annotations.flatMap(({ source, text, kind, position, z, size }, index) =>
      source === "sheet" ? [] : [[index, text, kind, position, z, size]],
    ),
  ]);

/** Takes the picture of a camera with its maps, and finds the notes that it shows. */
export async function captureView(studio: Studio, cameraId = sceneOnScreen().activeCameraId): Promise<Capture> {
  const { project } = store();
  const camera = cameraIn(project, cameraId);
  if (!camera) throw new Error("Η κάμερα αυτής της εικόνας δεν υπάρχει πια: δεν στάλθηκε τίποτα στο AI.");
  const { desk, size } = studio.getState();
  const { width, height } = SIZES[size];
  return runAiAction("Λήψη βάσης και χαρτών βάθους/γραμμών…", async (ai) => {
    if (sceneOnScreen().activeCameraId !== cameraId) chooseCamera(cameraId);
    desk.setState({ isViewTaken: true, cameraId });
    try {
      // The view learns of the last changes when it is drawn, and then builds its scene anew.
      await ai.ready(painted());
      await ai.ready(viewOf(desk).whenSettled());
      const view = viewOf(desk);
      // The user may have turned away from it.
      view.setCamera(camera);
      const hasNotes = project.annotations.length > 0;
      const pins = hasNotes ? promptAnnotations(view.projectAnnotations(), cameraId, width / height) : null;
      const maps = await ai.ready(view.captureMaps(width, height));
      const render: RenderRecord = {
        id: `R${Date.now().toString(36)}`,
        cameraId,
        createdAt: new Date().toISOString(),
        samples: 1,
        width,
        height,
        dataUrl: `data:image/png;base64,${maps.base}`,
      };
      const notes = pins && { pins, annotated: await ai.ready(annotatedBase(render.dataUrl, pins)) };
      store().addRender(render);
      const capture: Capture = { render, maps, notes, subject: subjectOf(project, camera) };
      studio.setState({ capture, honoured: undefined });
      return capture;
    } finally {
      desk.setState({ isViewTaken: false, cameraId: null });
    }
  });
}
