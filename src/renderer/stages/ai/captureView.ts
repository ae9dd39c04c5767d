import { DEFAULT_PARAMS } from "../../../shared/bim/params";
import type { AiImage, Project, RenderRecord } from "../../../shared/project/project";
import type { Camera } from "../../../shared/scene/camera";
import { runAiAction } from "../../account/runAiAction";
import { asSeenBy, cameraIn, cameraOf } from "../../ai/context/viewInfo";
import { annotatedBase, promptAnnotations } from "../../ai/images/promptPins";
import { useLibraryLists } from "../../graphics/libraryLists";
import { sceneKey } from "../../graphics/view/sceneKey";
import { painted } from "../../lib/painted";
import { chooseCamera, sceneOnScreen, viewOf } from "../../pictures/renderActions";
import { withoutStep } from "../../store/steps";
import { store } from "../../store/store";
import { type Capture, keepPrompt, SIZES, type Size, type Studio } from "./studio";

/** What a picture is taken of, and its size. */
interface Shot {
  camera: Camera | undefined;
  size: Size;
}

/** The next image of a camera, by default the active one. */
export function nextShot(studio: Studio, cameraId = sceneOnScreen().activeCameraId): Shot {
  const { width, height } = SIZES[studio.getState().size];
  return { camera: cameraIn(store().project, cameraId), size: { width, height } };
}

/** Once more what an image shows, from where it was made and in its shape. */
export function shotOf(studio: Studio, image: AiImage): Shot {
  const { width, height } = image;
  const { size } = nextShot(studio);
  return { camera: cameraOf(image, store().project), size: width && height ? { width, height } : size };
}

/** The last capture while a new one would be the same, else a new one. */
export async function captureOf(studio: Studio, shot = nextShot(studio)): Promise<Capture> {
  const { capture } = studio.getState();
  const subject = shot.camera && subjectOf(store().project, shot.camera, shot.size);
  return capture && subject?.every((part, i) => part === capture.of[i]) ? capture : captureView(studio, shot);
}

/** The picture hangs on these, and what is told of it on the user's notes with their numbers. */
export function subjectOf(project: Project, { id, position, target, fov }: Camera, { width, height }: Size): unknown[] {
  const { bim, scene, annotations, ai } = project;
  const scenery = scene && sceneKey(scene, project.params ?? DEFAULT_PARAMS, annotations, ai.surroundings ?? null);
  const notes = annotations.map(({ text, room, source }) => [text, room, source]);
  return [
    ...[bim, scenery, scene?.exposure, scene?.toneMapping, useLibraryLists.getState().changes],
    ...[width, height, JSON.stringify([id, position, target, fov, notes])],
  ];
}

/** Takes the picture of a camera with its maps, and finds the notes that it shows. */
export async function captureView(studio: Studio, { camera, size } = nextShot(studio)): Promise<Capture> {
  if (!camera) throw new Error("Η κάμερα αυτής της εικόνας δεν υπάρχει πια: δεν στάλθηκε τίποτα στο AI.");
  const { desk } = studio.getState();
  const { width, height } = size;
  const { id: cameraId, position, target, fov } = camera;
  const from = { cameraId, view: { position, target, fov } };
  return runAiAction("Λήψη βάσης και χαρτών βάθους/γραμμών…", async (ai) => {
    if (sceneOnScreen().activeCameraId !== cameraId) chooseCamera(cameraId);
    desk.setState({ isViewTaken: true, cameraId });
    studio.setState({ shape: size });
    try {
      // The view learns of the last changes when it is drawn, and then builds its scene anew.
      await ai.ready(painted());
      await ai.ready(viewOf(desk).whenSettled());
      const view = viewOf(desk);
      // The user may have turned away from it.
      view.setCamera(camera);
      const { project } = store();
      const hasNotes = project.annotations.length > 0;
      const pins = hasNotes
        ? promptAnnotations(view.projectAnnotations(), cameraId, width / height, asSeenBy(from, project))
        : null;
      const maps = await ai.ready(view.captureMaps(width, height));
      const now = cameraIn(project, cameraId);
      if (now && now !== camera) view.setCamera(now);
      const render: RenderRecord = {
        id: `R${Date.now().toString(36)}`,
        ...from,
        createdAt: new Date().toISOString(),
        samples: 1,
        width,
        height,
        dataUrl: `data:image/png;base64,${maps.base}`,
      };
      const notes = pins && { pins, annotated: await ai.ready(annotatedBase(render.dataUrl, pins)) };
      // Whoever takes a step back means something that can be seen.
      withoutStep(() => store().addRender(render));
      const capture: Capture = { render, maps, notes, of: subjectOf(project, camera, size) };
      studio.setState({ capture });
      keepPrompt(studio, cameraId, { honoured: undefined });
      return capture;
    } finally {
      desk.setState({ isViewTaken: false, cameraId: null });
      studio.setState({ shape: null });
    }
  });
}
