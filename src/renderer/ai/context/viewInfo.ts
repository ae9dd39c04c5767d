import type { RoomInfo } from "../../../shared/ai/images";
import type { BimModel, Space } from "../../../shared/bim/model";
import { DEFAULT_PARAMS } from "../../../shared/bim/params";
import { bboxOfPoints, bboxSize } from "../../../shared/geometry/box";
import { round } from "../../../shared/geometry/vector";
import { perRecord } from "../../../shared/perRecord";
import type { Project } from "../../../shared/project/project";
import type { Camera } from "../../../shared/scene/camera";
import { type EffectiveCamera, effectiveCamera, type RoomResolution } from "../../../shared/scene/cameraSemantics";
import { ROOM_FUNCTION_EN, roomFunctionHint, roomFunctionOf } from "../../../shared/scene/roomFunctions";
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

/** The camera with the type that its place tells. Null without a model, or when the camera is gone. */
export function effectiveCameraOf(cameraId: string, project = store().project): EffectiveCamera | null {
  const camera = cameraIn(project, cameraId);
  return camera && project.bim ? corrected(camera)(project.bim) : null;
}

export function viewGeometryOf(cameraId: string, project = store().project): ViewGeometry | null {
  const camera = cameraIn(project, cameraId);
  return camera && project.bim ? seen(camera)(project.bim, northOf(project)) : null;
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

function sizeText({ polygon }: Space): string | undefined {
  const box = bboxOfPoints(polygon);
  if (!box) return undefined;
  const [width, depth] = bboxSize(box);
  return `${width.toFixed(1)} × ${depth.toFixed(1)} m`;
}
