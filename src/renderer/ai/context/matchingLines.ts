/*
 * Words where the things that an earlier image and a new view have in common lie in each picture,
 * in percent of the frame. The new view is framed once, then paired with the frame of each
 * reference as its camera stood at the time. Inside views are described by walls and notes,
 * outside views by facades, and a wall or facade is told only when both pictures show enough of
 * it. References are numbered by their place in the list, so callers must pass the same list, in
 * the same order, that the models get.
 */
import type { ConsistencyRef, PromptPin } from "../../../shared/ai/images";
import type { BimModel } from "../../../shared/bim/model";
import { kindText } from "../../../shared/bim/notes/noteTexts";
import { round } from "../../../shared/geometry/vector";
import type { AiImage, Project } from "../../../shared/project/project";
import type { Camera } from "../../../shared/scene/camera";
import { COMPASS_EN } from "../../../shared/scene/compass";
import { FRAME_ASPECT, type Projection, projectToCamera } from "../../../shared/scene/frameProjection";
import { type FrameRegion, facadeRegion, wallRegion } from "../../../shared/scene/frameRegions";
import { isSameWall, type ViewGeometry } from "../../../shared/scene/viewGeometry";
import { store } from "../../store/store";
import { looksOf } from "../images/styleSheet";
import { asSeenBy, effectiveCameraOf, northOf, viewGeometryOf } from "./viewInfo";

/** One of the two pictures that a line speaks of. */
interface Frame {
  camera: Camera;
  view: ViewGeometry;
  /**
   * Width divided by height. The same camera shows a region at other percentages when the aspect
   * differs, so each picture keeps its own.
   */
  aspect: number;
}

interface Pair {
  /** The number of the reference. */
  n: number;
  image: AiImage;
  before: Frame;
  now: Frame;
  project: Project;
  /**
   * The project's model again, already checked not to be null.
   */
  bim: BimModel;
}

/**
 * Tells the models where each thing that two views share was in the earlier image, and where it must be in the new one;
 * and what the house no longer wears as that image shows it.
 */
export function matchingLinesFor(
  cameraId: string,
  references: readonly ConsistencyRef[],
  project = store().project,
): string[] {
  const { bim } = project;
  // The new picture doesn't exist yet, so the standard aspect stands in for its size.
  const now = frameOf(cameraId, FRAME_ASPECT, project);
  if (!now || !bim) return [];
  return references.flatMap(({ imageId, sameCamera }, i) => {
    // Counted before anything is skipped: a reference without lines still uses up its number.
    const n = i + 1;
    const image = project.aiImages.find(({ id }) => id === imageId);
    const dressed = image ? newLooks(n, image, project) : [];
    // An earlier attempt from the same view has no places to translate, but changed materials are
    // still told for it.
    const before = image && !sameCamera && frameOf(image.cameraId, aspectOf(image), asSeenBy(image, project));
    if (!before) return dressed;
    const pair: Pair = { n, image, before, now, project, bim };
    // The new view decides which kind of lines is written, whatever the earlier image shows.
    const places = now.view.cameraType === "interior" ? [...wallLines(pair), ...noteLines(pair)] : facadeLines(pair);
    return [...dressed, ...places];
  });
}

/**
 * Lists the looks that the house has now and the image lacks, compared as whole strings. A look
 * that was only removed is not told, and an image that recorded none gives no line.
 */
function newLooks(n: number, { looks }: AiImage, { scene }: Project): string[] {
  const changed = looks && scene ? looksOf(scene).filter((look) => !looks.includes(look)) : [];
  if (changed.length === 0) return [];
  return [
    `The house was given other materials after reference ${n} was made — ${changed.join("; ")}. Where the NEW view shows them, they are as in its render, whatever reference ${n} or a sheet made from it says.`,
  ];
}

/**
 * The project passed in decides the moment: today's gives the present view, the one from
 * `asSeenBy` the view that an image was made from.
 */
function frameOf(cameraId: string, aspect: number, project: Project): Frame | null {
  const camera = effectiveCameraOf(cameraId, project)?.cam;
  const view = viewGeometryOf(cameraId, project);
  return camera && view ? { camera, view, aspect } : null;
}

/**
 * 1000 × 800 gives 1.25. A missing or zero size falls back to the standard frame, which also
 * avoids a division by zero.
 */
export const aspectOf = ({ width, height }: Pick<AiImage, "width" | "height">): number =>
  width && height ? width / height : FRAME_ASPECT;

/** A narrower region is no place to look for anything, percent of the width. */
const NARROWEST = 4;

/** Null unless the region can be told in both pictures. */
function placesOf({ n, before, now }: Pair, regionIn: (frame: Frame) => FrameRegion | null): string | null {
  // The same measure is applied to both frames, so the two phrases speak of the same thing.
  const [old, next] = [regionIn(before), regionIn(now)];
  // A region from 20 to 23 % is 3 wide and drops the whole line, even if the other picture shows
  // it broadly.
  if (!old || !next || old.u1 - old.u0 < NARROWEST || next.u1 - next.u0 < NARROWEST) return null;
  return `in consistency reference ${n} it occupies ${old.words}; in the NEW view it occupies ${next.words}`;
}

/**
 * If the old image shows south and east and the new view south and west, south gets its places,
 * east is named as not to be copied, and west gets no line.
 */
function facadeLines(pair: Pair): string[] {
  const { n, before, now, bim, project } = pair;
  const shows = ({ view }: Frame) => new Set(view.facades.map(({ facade }) => facade));
  const [old, next] = [shows(before), shows(now)];
  const shared = [...next].filter((facade) => old.has(facade));
  const lines = shared.flatMap((facade) => {
    const places = placesOf(pair, ({ camera, aspect }) => facadeRegion(camera, bim, facade, northOf(project), aspect));
    const order =
      "reproduce that facade's materials, openings, joinery and details there, at the new angle, and do not copy any other part of the reference onto it.";
    return places ? [`${COMPASS_EN[facade]} facade: ${places} — ${order}`] : [];
  });
  // This goes by the facades alone, so the warning stands even when no shared facade was wide
  // enough for a line.
  const hidden = [...old].filter((facade) => !next.has(facade)).map((facade) => COMPASS_EN[facade]);
  if (hidden.length === 0) return lines;
  return [
    ...lines,
    `The ${hidden.join(" and ")} facade(s) shown in reference ${n} are NOT visible from this camera — do not transplant them into this view.`,
  ];
}

/**
 * A view without a storey is taken to be on storey 0. If the model lacks that storey, the floor is
 * at 0 and the height 2.8.
 */
function levelOf({ bim, now }: Pair): { floor: number; height: number } {
  const storey = bim.storeys.find(({ index }) => index === (now.view.storey ?? 0));
  return { floor: storey?.elevation ?? 0, height: storey?.height ?? 2.8 };
}

function wallLines(pair: Pair): string[] {
  const { floor, height } = levelOf(pair);
  return pair.now.view.walls.flatMap((wall) => {
    const { orientation, openings } = wall;
    // Undefined if the earlier view lacks this wall. The region is then null for that frame and
    // the wall gets no line.
    const other = pair.before.view.walls.find((one) => isSameWall(one, wall));
    const places = placesOf(pair, (frame) => {
      // Each frame is measured with its own segment of the wall, told apart by identity, but with
      // the floor and height of the new view's storey.
      const { segment } = (frame === pair.now ? wall : other) ?? {};
      return segment ? wallRegion(frame.camera, segment, floor, height, frame.aspect) : null;
    });
    const withOpenings = openings.length > 0 ? ` (${openings.join("/")})` : "";
    return places
      ? [
          `${COMPASS_EN[orientation]} wall${withOpenings}: ${places} — same wall finish, same openings, same objects against it.`,
        ]
      : [];
  });
}

/** The notes that the earlier image shows, where this view has them. */
function noteLines(pair: Pair): string[] {
  const { n, image, now, project } = pair;
  const { floor } = levelOf(pair);
  return (image.pins ?? []).filter(isPlaced).flatMap((pin) => {
    // Text and room must both match, as the same words can stand in two rooms. A note that was
    // deleted or renamed since gives no line.
    const note = project.annotations.find(({ text, room }) => text === pin.text && room === pin.room);
    if (!note) return [];
    const [x, y] = note.position;
    // Tall objects are looked for at eye level, not at half their height.
    const middle = note.placeholder ? Math.min(note.size.h, 2.2) / 2 : 0;
    // The old place is the one saved with the image, the new one is projected from today's note. A
    // placeholder 3 high with z 0 on a floor at 3 is aimed at 3 + 0 + 2.2 / 2 = 4.1.
    const place = projectToCamera(now.camera, [x, y, floor + note.z + middle], now.aspect);
    const before = `at ${round(pin.u, 0)} % / ${round(pin.v, 0)} % in reference ${n}`;
    const look = note.established ? ` — rendered as "${note.established.name}"` : "";
    // An object out of the frame is told too, so that it isn't drawn into the new view from the
    // reference.
    const order = place.inFrame
      ? "the SAME object, identical design, materials and colours, seen from the new angle"
      : "do not draw it anywhere else";
    return [
      `«${note.text}» (${kindText(note)}): ${before}${look}; in the NEW view it is ${placeWords(place)} — ${order}.`,
    ];
  });
}

/**
 * Compares with undefined because 0 is a valid place, the left or top edge.
 */
export const isPlaced = (pin: PromptPin): pin is PromptPin & { u: number; v: number } =>
  pin.u !== undefined && pin.v !== undefined;

/**
 * Percentages are told only for a point inside the frame; for the others they would name a place
 * that the picture doesn't have.
 */
function placeWords({ u, v, inFront, inFrame, distance }: Projection): string {
  if (!inFront) return "behind this camera";
  if (!inFrame) return "outside this frame";
  return `at ${round(u, 0)} % from the left, ${round(v, 0)} % from the top (${distance} m away)`;
}
