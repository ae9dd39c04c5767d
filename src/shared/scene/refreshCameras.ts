import type { BimModel, Rooms, Space } from "../bim/model";
import { storeyAt } from "../bim/spaces";
import type { Camera } from "./camera";
import { normalizeCameras } from "./cameraSemantics";
import { defaultCameras } from "./defaultCameras";
import { groundSizeFor } from "./defaultSetup";
import { exteriorCameras } from "./exteriorCameras";
import { interiorCameras, isRoomView } from "./interiorCameras";
import type { SceneSetup } from "./setup";

const GENERATED_ID = /^(?:(?:int|ext)-\d+|aerial|plan-.*)$/;

/**
 * The setup after its model was rebuilt. Rooms come and go, so their cameras are made anew; the outside views stay as
 * the user left them. A 3D plan gets all its own views anew. Every other camera is the user's and stays, at its height
 * above the floor that `last` tells; so does a view that the user has changed. Rooms without an id get no view.
 */
export function refreshCameras(
  setup: SceneSetup,
  bim: BimModel,
  last: Rooms = bim,
  idOf?: (room: Space) => string | undefined,
): SceneSetup {
  const isMadeAnew = ({ id, isOwn }: Camera) => !isOwn && (bim.plan3d ? GENERATED_ID.test(id) : isRoomView(id));
  const kept = setup.cameras.filter((camera) => !isMadeAnew(camera));
  const isMissing = ({ id }: Camera) => !kept.some((camera) => camera.id === id);
  if (bim.plan3d) {
    const fresh = defaultCameras(bim).filter(isMissing);
    const context = { ...setup.context, groundSize: groundSizeFor(bim) };
    return withValidActive({ ...setup, context, cameras: [...fresh, ...kept] });
  }
  const cameras = [
    ...kept.map((camera) => onItsFloor(camera, last, bim)),
    ...interiorCameras(bim, idOf).filter(isMissing),
  ];
  return withValidActive(normalizeCameras({ ...setup, cameras }, bim).scene);
}

/** After the ground round the building has changed: the outside views that nobody has moved stand on it anew. */
export function onNewGround(setup: SceneSetup, last: BimModel, bim: BimModel): SceneSetup {
  const [before, now] = [last, bim].map((one) => new Map(exteriorCameras(one).map((view) => [view.id, view])));
  const cameras = setup.cameras.map((camera) => {
    const [old, fresh] = [before.get(camera.id), now.get(camera.id)];
    const isMoved = String(old?.position) !== String(camera.position);
    if (!fresh || isMoved || camera.isOwn || String(fresh.position) === String(camera.position)) return camera;
    return { ...camera, position: fresh.position, target: fresh.target, fov: fresh.fov };
  });
  return cameras.every((camera, i) => camera === setup.cameras[i]) ? setup : { ...setup, cameras };
}

const USERS_WORD = ["name", "position", "target", "fov", "room", "typeLocked"] as const;

/** Marks the views that differ from those before as the user's own. */
export const withOwnViews = (cameras: readonly Camera[], before: readonly Camera[]): Camera[] =>
  cameras.map((camera) => {
    const last = GENERATED_ID.test(camera.id) && before.find(({ id }) => id === camera.id);
    const isChanged = last && USERS_WORD.some((field) => String(camera[field]) !== String(last[field]));
    return isChanged ? { ...camera, isOwn: true } : camera;
  });

function onItsFloor(camera: Camera, last: Rooms, now: Rooms): Camera {
  const storey = storeyAt(last, camera.position[2]);
  const [from, to] = [last, now].map(({ storeys }) => storeys.find(({ index }) => index === storey)?.elevation ?? 0);
  return camera.type === "interior" && from !== to ? raised(camera, to - from) : camera;
}

function withValidActive(setup: SceneSetup): SceneSetup {
  if (setup.cameras.some((camera) => camera.id === setup.activeCameraId)) return setup;
  return { ...setup, activeCameraId: setup.cameras[0]?.id ?? "" };
}

/** The cameras of a model that was set lower by so many metres. */
export function lowerCameras(setup: SceneSetup, metres: number): SceneSetup {
  if (Math.abs(metres) <= 1e-6) return setup;
  return { ...setup, cameras: setup.cameras.map((camera) => raised(camera, -metres)) };
}

export function raised<View extends Pick<Camera, "position" | "target">>(camera: View, metres: number): View {
  const at = ([x, y, z]: Camera["position"]): Camera["position"] => [x, y, z + metres];
  return { ...camera, position: at(camera.position), target: at(camera.target) };
}
