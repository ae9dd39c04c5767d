/*
 * Adds, moves, changes and removes the cameras of the open project's scene. Each action reads the
 * store when it is called and writes a new setup through setScene, leaving the old arrays and
 * cameras as they were. Changes and removals go through editCameras and withCameras, which keep
 * the active id pointing at a camera in the list. Adding sets that id itself. Without a scene
 * nothing is written.
 */
import type { BimModel } from "../../shared/bim/model";
import type { Camera } from "../../shared/scene/camera";
import { CAMERA_TYPE_GR, classifyCamera } from "../../shared/scene/cameraSemantics";
import type { View } from "../../shared/scene/frameProjection";
import type { SceneSetup } from "../../shared/scene/setup";
import { useStore } from "../store/store";

/** A new camera where the user stands; it becomes the active one. */
export function addCameraFromView(view: View): void {
  const { project, setScene, toast } = useStore.getState();
  const { bim, scene } = project;
  if (!bim || !scene) return;
  const { camera, reason } = cameraFromView(view, scene.cameras, bim);
  // The camera and its id go in with one write, so the active id never names a camera that isn't
  // in the list yet.
  setScene({ ...scene, cameras: [...scene.cameras, camera], activeCameraId: camera.id });
  const inRoom = camera.room ? ` στον χώρο «${camera.room}»` : "";
  toast(`Νέα ${CAMERA_TYPE_GR[camera.type]} κάμερα${inRoom} (${reason}).`);
}

function cameraFromView(view: View, cameras: readonly Camera[], bim: BimModel): { camera: Camera; reason: string } {
  const { type, room, reason } = classifyCamera(view, bim);
  const id = `cam-${Date.now().toString(36)}`;
  // An interior view for which no room was found is named by number too, and carries no room.
  if (type !== "interior" || !room) {
    return { camera: { id, name: `Κάμερα ${cameras.length + 1}`, type, ...view }, reason };
  }
  // Counts the cameras that already show this room: with one there, the new one gets (2).
  const ordinal = cameras.filter((camera) => camera.room === room.name).length + 1;
  return {
    camera: { id, name: `Εσωτερική: ${room.name} (${ordinal})`, type, room: room.name, ...view },
    reason,
  };
}

/** Moves the active camera to where the user stands. The room that it shows goes along, unless it was fixed by hand. */
export function moveActiveCamera(view: View): void {
  const { bim, scene } = useStore.getState().project;
  const camera = scene?.cameras.find(({ id }) => id === scene.activeCameraId);
  if (!bim || !camera) return;
  const room = camera.typeLocked ? camera.room : classifyCamera(view, bim).room?.name;
  // `room` is passed even when it is undefined, so that a camera moved out of a room loses it.
  updateCamera(camera.id, { ...view, room });
}

export function updateCamera(id: string, change: Partial<Camera>): void {
  // An unknown id changes no camera.
  editCameras((cameras) => cameras.map((camera) => (camera.id === id ? { ...camera, ...change } : camera)));
}

/** When it was the active one, the first of the others takes over. */
export function removeCamera(id: string): void {
  editCameras((cameras) => cameras.filter((camera) => camera.id !== id));
}

function editCameras(edit: (cameras: readonly Camera[]) => Camera[]): void {
  const { project, setScene } = useStore.getState();
  if (project.scene) setScene(withCameras(project.scene, edit(project.scene.cameras)));
}

function withCameras(setup: SceneSetup, cameras: Camera[]): SceneSetup {
  // An active id that is still in the list stays; otherwise the first camera takes over, or ""
  // when the list is empty.
  const isKept = cameras.some(({ id }) => id === setup.activeCameraId);
  return { ...setup, cameras, activeCameraId: isKept ? setup.activeCameraId : (cameras[0]?.id ?? "") };
}
