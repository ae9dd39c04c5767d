import type { RoomInfo } from "../../../shared/ai/images";
import type { BimModel, Point3, Space } from "../../../shared/bim/model";
import { roomKeys } from "../../../shared/bim/namesakes";
import { DEFAULT_PARAMS } from "../../../shared/bim/params";
import { ROOM_FUNCTION_EN, roomFunctionHint, roomFunctionOf } from "../../../shared/bim/roomFunctions";
import { bboxOfPoints, bboxSize } from "../../../shared/geometry/box";
import { round } from "../../../shared/geometry/vector";
import { perRecord } from "../../../shared/perRecord";
import type { AiImage, Project } from "../../../shared/project/project";
import type { Camera } from "../../../shared/scene/camera";
import { type EffectiveCamera, effectiveCamera, type RoomResolution } from "../../../shared/scene/cameraSemantics";
import type { RoomSheet } from "../../../shared/scene/sheetRecord";
import { analyseView, type ViewGeometry } from "../../../shared/scene/viewGeometry";
import { store } from "../../store/store";

// What a camera of the project really shows. Panels ask again with every change of the project: the answers are kept
// as long as the camera and the model are the same.

const corrected = perRecord((camera: Camera) => perRecord((bim: BimModel) => effectiveCamera(camera, bim)));

const seen = perRecord((camera: Camera) =>
  perRecord((bim: BimModel, northAngleDeg: number) => analyseView(camera, bim, { northAngleDeg })),
);

/** Clockwise from drawing +y. */
export const northOf = ({ params }: Project): number => (params ?? DEFAULT_PARAMS).northAngleDeg;

export const cameraIn = ({ scene }: Project, cameraId: string): Camera | undefined =>
  scene?.cameras.find(({ id }) => id === cameraId);

/** A picture that was made of a view. */
type Taken = Pick<AiImage, "cameraId" | "view">;

/** A camera that is composed anew after an edit comes to stand a little elsewhere: no other view, metres. */
const SAME_PLACE = 0.1;

/** Whether a picture shows what its camera sees now. Older ones don't tell where it stood. */
const isSameView = ({ view }: Taken, { position, target, fov }: Camera): boolean =>
  !view ||
  (Math.abs(view.fov - fov) < 1 &&
    isNear(view.position, position, SAME_PLACE) &&
    isNear(view.target, target, SAME_PLACE));

const isNear = (a: Point3, b: Point3, reach: number): boolean =>
  Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]) <= reach;

/** Its room is the one that it stood in. */
const standingThen = perRecord(({ view }: Taken) =>
  perRecord(({ room: _, ...camera }: Camera): Camera => ({ ...camera, ...view })),
);

/** The camera of a picture where it stood then; absent when it is gone. */
export function cameraOf(picture: Taken, project: Project): Camera | undefined {
  const camera = cameraIn(project, picture.cameraId);
  return !camera || isSameView(picture, camera) ? camera : standingThen(picture)(camera);
}

/** The project with that camera in its old place: whatever is computed for the picture is computed of this. */
export function asSeenBy<Seen extends Project>(picture: Taken, project: Seen): Seen {
  const { scene } = project;
  const camera = cameraOf(picture, project);
  if (!scene || !camera || scene.cameras.includes(camera)) return project;
  const cameras = scene.cameras.map((one) => (one.id === camera.id ? camera : one));
  return { ...project, scene: { ...scene, cameras } };
}

/** The camera with the type that its place tells. Null without a model, or when the camera is gone. */
export function effectiveCameraOf(cameraId: string, project = store().project): EffectiveCamera | null {
  const camera = cameraIn(project, cameraId);
  return camera && project.bim ? corrected(camera)(project.bim) : null;
}

export function viewGeometryOf(cameraId: string, project = store().project): ViewGeometry | null {
  const camera = cameraIn(project, cameraId);
  return camera && project.bim ? seen(camera)(project.bim, northOf(project)) : null;
}

/** Whether a camera looks into rooms that are cut open. */
export function showsPlan(cameraId: string, project: Project): boolean {
  const type = effectiveCameraOf(cameraId, project)?.cam.type;
  return type !== undefined && type !== "interior" && !!project.bim?.plan3d;
}

/** How a room was found, as the assistant and the user are told. */
export const ROOM_HOW_GR: Readonly<Record<RoomResolution["how"], string>> = {
  explicit: "ορισμένος στην κάμερα",
  position: "η κάμερα βρίσκεται μέσα στον χώρο",
  nearest: "ο πλησιέστερος χώρος στην κάμερα (≤ 1,5 m)",
  target: "ο χώρος προς τον οποίο κοιτά η κάμερα",
  name: "από το όνομα της κάμερας",
  none: "δεν βρέθηκε χώρος",
};

/** The room that an interior camera stands in. */
export function roomInfoFor(cameraId: string, project = store().project): RoomInfo | undefined {
  const { cam, room } = effectiveCameraOf(cameraId, project) ?? {};
  const { bim } = project;
  if (!bim || !room || cam?.type !== "interior") return undefined;
  const { space, how, storey } = room;
  const name = space?.name ?? (cam.room || cam.name);
  const roomFunction = roomFunctionOf(name);
  const others = bim.spaces.filter((one) => one !== space && one.storey === storey);
  return {
    name,
    function: ROOM_FUNCTION_EN[roomFunction],
    functionHint: roomFunctionHint(roomFunction),
    ...(space && { area: round(space.area, 1), size: sizeText(space) }),
    storeyName: bim.storeys.find(({ index }) => index === storey)?.name,
    how: ROOM_HOW_GR[how],
    otherRooms: others.map((one) => one.name),
  };
}

/** What accepted images established of a room. */
export function sheetOf({ bim, ai }: Project, room: Space | null | undefined): RoomSheet | undefined {
  const key = bim && room && roomKeys(bim).get(room);
  return key && ai.rooms && Object.hasOwn(ai.rooms, key) ? ai.rooms[key] : undefined;
}

function sizeText({ polygon }: Space): string | undefined {
  const box = bboxOfPoints(polygon);
  if (!box) return undefined;
  const [width, depth] = bboxSize(box);
  return `${width.toFixed(1)} × ${depth.toFixed(1)} m`;
}
