/*
 * Judges from a camera's position and target whether it shows an interior, an exterior or an
 * aerial view, and finds the room that belongs to it. `classifyCamera` gives a type with a
 * confidence, and `withSureType` lets a sure one replace the stored type. Both `effectiveCamera`,
 * for one camera, and `normalizeCameras`, for a whole setup, rest on that step, so they agree on
 * every correction. Room lookup is separate, since a room named by the camera may differ from the
 * one it stands in. Stored cameras are copied, not changed.
 */
import type { BimModel, Rooms, Space } from "../bim/model";
import { namesakeAt } from "../bim/namesakes";
import { nearestSpace, slabCovers, spaceAround, storeyAt } from "../bim/spaces";
import type { Point } from "../geometry/vector";
import type { Camera, CameraType } from "./camera";
import type { SceneSetup } from "./setup";

export const CAMERA_TYPE_GR: Readonly<Record<CameraType, string>> = {
  interior: "εσωτερική",
  exterior: "εξωτερική",
  aerial: "αεροφωτογραφία",
};

type Pose = Pick<Camera, "position" | "target">;

/** What a camera shows, judged by where it stands and looks. */
export interface CameraClassification {
  type: CameraType;
  room?: Space;
  storey: number;
  /** 0 to 1. */
  confidence: number;
  /** Greek, for the user. */
  reason: string;
}

/** A camera in a doorway or inside a thick wall still belongs to a room this near, metres. */
export const ROOM_REACH = 1.5;

/**
 * The first branch that fits wins, from the surest evidence of being inside down to a fallback, so
 * their order matters. The confidence decides later whether the stored type may be overridden.
 */
export function classifyCamera(camera: Pose, bim: BimModel): CameraClassification {
  const [x, y, z] = camera.position;
  const at: Point = [x, y];
  const storey = storeyAt(bim, z);
  const level = bim.storeys.find((one) => one.index === storey);
  // The 0.4 m lets a camera slightly above the storey's height still count as in it: elevation 3
  // and height 3 give 6.4. An unknown storey counts as 3 m high from 0.
  const ceiling = (level?.elevation ?? 0) + (level?.height ?? 3) + 0.4;
  const rooms = bim.spaces.filter((space) => space.storey === storey);
  const floors = bim.slabs.filter((slab) => slab.kind === "floor");
  const top = bim.bbox3.max[2];
  const { minX, minY, maxX, maxY } = bim.bbox;

  // The `room` key is left out when there is none, rather than set to null.
  const judged = (type: CameraType, confidence: number, reason: string, room?: Space | null) => ({
    type,
    ...(room && { room }),
    storey,
    confidence,
    reason,
  });

  if (z < ceiling) {
    const room = spaceAround(rooms, at);
    if (room) return judged("interior", 0.95, `μέσα στον χώρο «${room.name}»`, room);
    // On a slab but in no room means a wall or a doorway, or a part of the plan that has no space
    // drawn.
    if (floors.some((slab) => slab.storey === storey && slabCovers(slab, at))) {
      const beside = nearestSpace(rooms, at, ROOM_REACH);
      if (beside) return judged("interior", 0.8, `μέσα στο κτίριο, δίπλα στον χώρο «${beside.name}»`, beside);
      return judged("interior", 0.7, "μέσα στο περίγραμμα του κτιρίου");
    }
  }
  // Both are needed: more than 1 m above the model's top, and looking down by more than 20°. From
  // z 26 to a target 1 m away at z 0 the pitch is about −88°.
  if (z > top + 1 && pitchDeg(camera) < -20) {
    return judged("aerial", 0.85, "πάνω από το κτίριο, κοιτά προς τα κάτω");
  }
  const insideBox = x > minX + 0.3 && x < maxX - 0.3 && y > minY + 0.3 && y < maxY - 0.3;
  // The box may also cover yards and recesses, so it counts as evidence only in a model without
  // any floor slab. The 0.6 is too low to override a stored type.
  if (insideBox && z < top - 0.5 && floors.length === 0) {
    const near = nearestSpace(rooms, at, ROOM_REACH);
    return judged("interior", 0.6, "μέσα στο ορθογώνιο της κάτοψης (μοντέλο χωρίς πλάκες)", near);
  }
  // The half metre leaves cameras close to the facade to the less certain answers below.
  if (x < minX - 0.5 || x > maxX + 0.5 || y < minY - 0.5 || y > maxY + 0.5) {
    return judged("exterior", 0.9, "έξω από το κτίριο");
  }
  if (z >= ceiling) return judged("exterior", 0.6, "πάνω από την οροφή του ορόφου");
  return judged("exterior", 0.5, "έξω από τους χώρους (αυλή / εσοχή)");
}

/**
 * Angle of the gaze against the horizontal, negative when it looks down.
 */
function pitchDeg({ position, target }: Pose): number {
  const run = Math.hypot(target[0] - position[0], target[1] - position[1]) || 1e-6;
  return (Math.atan2(target[2] - position[2], run) * 180) / Math.PI;
}

/** The room that an interior camera shows, and what told it. */
export interface RoomResolution {
  space: Space | null;
  how: "explicit" | "position" | "nearest" | "target" | "name" | "none";
  storey: number;
}

/** "Εσωτερική: ΣΑΛΟΝΙ", "Interior - kitchen". */
export const NAME_RX = /^(?:εσωτερικ[ήη]|interior)\s*[:\-–—]\s*(.+)$/i;

/**
 * Tries the clues in turn: the named room, the place, the nearest room, the target, the title. A
 * named room that the model lacks is no error; the search goes on. The storey returned is that of
 * the room found by name, which may not be the camera's own.
 */
export function resolveRoom(camera: Pose & Pick<Camera, "room" | "name">, bim: Rooms): RoomResolution {
  const storey = storeyAt(bim, camera.position[2]);
  const rooms = bim.spaces.filter((space) => space.storey === storey);
  const at: Point = [camera.position[0], camera.position[1]];
  // Rooms of the camera's own storey come first, so a kitchen upstairs beats its namesake below.
  const named = (name: string) =>
    namesakeAt(rooms.filter(hasName(name)), at) ?? namesakeAt(bim.spaces.filter(hasName(name)), at);

  const explicit = camera.room ? named(camera.room) : undefined;
  if (explicit) return { space: explicit, how: "explicit", storey: explicit.storey };
  const standing = spaceAround(rooms, at);
  if (standing) return { space: standing, how: "position", storey };
  const beside = nearestSpace(rooms, at, ROOM_REACH);
  if (beside) return { space: beside, how: "nearest", storey };
  // Compares in plan on the camera's own storey; the target's height plays no part.
  const seen = spaceAround(rooms, [camera.target[0], camera.target[1]]);
  if (seen) return { space: seen, how: "target", storey };
  const label = NAME_RX.exec(camera.name)?.[1];
  const titled = label ? named(label) : undefined;
  if (titled) return { space: titled, how: "name", storey: titled.storey };
  return { space: null, how: "none", storey };
}

/**
 * Ignores case and outer blanks but not accents: "Σαλονι" matches "ΣΑΛΟΝΙ", "Σαλόνι" doesn't.
 */
function hasName(name: string): (space: Space) => boolean {
  const wanted = name.trim().toLowerCase();
  return (space) => space.name.trim().toLowerCase() === wanted;
}

/** A camera as everything but the camera list must treat it. */
export interface EffectiveCamera {
  /**
   * The stored camera itself, or a copy with the new type when `corrected` is true.
   */
  cam: Camera;
  /** The stored type contradicts the model. */
  corrected: boolean;
  classification: CameraClassification;
  room: RoomResolution;
}

export function effectiveCamera(camera: Camera, bim: BimModel): EffectiveCamera {
  const judged = withSureType(camera, bim);
  // Uses the type after correction, so a camera stored as exterior but surely inside gets its
  // room. Any other view gets none, even if it names one.
  const room: RoomResolution =
    judged.cam.type === "interior"
      ? resolveRoom(judged.cam, bim)
      : { space: null, how: "none", storey: judged.classification.storey };
  return { ...judged, room };
}

function withSureType(camera: Camera, bim: BimModel): Omit<EffectiveCamera, "room"> {
  const classification = classifyCamera(camera, bim);
  const { type, confidence } = classification;
  // At 0.7 the verdicts by room, slab, height with gaze, or clear distance count; those of 0.6 and
  // 0.5 leave the stored type alone.
  const corrected = !camera.typeLocked && confidence >= 0.7 && type !== camera.type;
  return { cam: corrected ? { ...camera, type } : camera, corrected, classification };
}

/** Gives every camera the type that its place tells, with a Greek line for each change. Unchanged: the same setup. */
export function normalizeCameras(scene: SceneSetup, bim: BimModel): { scene: SceneSetup; changes: string[] } {
  const changes: string[] = [];
  const cameras = scene.cameras.map((camera) => {
    const { cam, corrected, classification } = withSureType(camera, bim);
    if (corrected) {
      const [before, after] = [CAMERA_TYPE_GR[camera.type], CAMERA_TYPE_GR[cam.type]];
      changes.push(`«${camera.name}»: ${before} → ${after} (${classification.reason})`);
    }
    return cam;
  });
  // The new list is dropped when nothing changed, which keeps the setup's identity.
  return { scene: changes.length > 0 ? { ...scene, cameras } : scene, changes };
}
