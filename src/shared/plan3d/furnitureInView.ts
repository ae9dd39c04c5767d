/*
 * Puts into words which furniture a camera sees. Each piece is first matched to its room, and one
 * whose room is closed to the view is set aside before any geometry is done. The others become a
 * box of eight corners, which is projected into the frame, clipped and measured; the result is
 * either a line about its place in the picture or a short reason for its absence. Percentages
 * refer to the frame, from its left and top edges, and lengths are metres.
 */
import type { BimModel, Furniture, Point3, Space } from "../bim/model";
import { innermostAround, isBalcony } from "../bim/spaces";
import { bboxSize } from "../geometry/box";
import type { Point } from "../geometry/vector";
import type { Camera } from "../scene/camera";
import { resolveRoom } from "../scene/cameraSemantics";
import { FRAME_ASPECT, horizontalBand, type Projection, projectToCamera } from "../scene/frameProjection";
import type { SceneSetup } from "../scene/setup";
import { isVolume, pieceName } from "./pieceWords";
import { middleOf, outlineOf } from "./roomsToFurnish";

/**
 * What stands where in a camera's picture, for whoever writes the instructions of an image model: each piece with its box
 * in the frame, how far away it is, and whether the render shows only a placeholder. "" without furniture.
 */
export function furnitureInView(
  bim: BimModel,
  setup: SceneSetup | null | undefined,
  camera: Camera,
  aspect = FRAME_ASPECT,
): string {
  if (bim.furniture.length === 0) return "";
  // Only rooms of the piece's own storey count, as rooms of different storeys may lie over each
  // other in plan.
  const roomAt = (storey: number, p: Point) =>
    innermostAround(
      bim.spaces.filter((space) => space.storey === storey),
      p,
      outlineOf,
    );
  const isInside = camera.type === "interior";
  // If an interior camera matches no room, no room is open to it, and pieces that stand in rooms
  // are all listed as elsewhere.
  const ownRoom = isInside ? resolveRoom(camera, bim).space : null;
  // Walls are not looked through: what stands in another room, or behind the facade, is taken as hidden.
  const isOpen = (room: Space) => room === ownRoom || (!isInside && (!!bim.plan3d || isBalcony(room, bim.slabs)));
  const inFrame: string[] = [];
  const outside: string[] = [];
  const elsewhere: string[] = [];
  for (const piece of bim.furniture) {
    const name = pieceName(piece);
    const room = roomAt(piece.storey, middleOf(piece));
    // A piece that lies in no room is never ruled out here; the frame alone decides about it.
    if (room && !isOpen(room)) {
      // From outside or above, hidden pieces are dropped without a word.
      if (isInside) elsewhere.push(`${name} (${room.name})`);
      continue;
    }
    const { corners, label } = boxOf(piece, name, bim);
    // A string is the reason why the piece isn't seen, anything else its box in the frame.
    const seen = seenBox(corners.map((corner) => projectToCamera(camera, corner, aspect)));
    if (typeof seen === "string") {
      outside.push(`${name} (${seen})`);
      continue;
    }
    const look = isVolume(piece, setup)
      ? "PLAIN GREY BOX in the render (a placeholder: REPLACE it with the real piece)"
      : "drawn as furniture";
    inFrame.push(`- ${label} — ${look} — ${whereIn(seen, camera, room)}`);
  }
  // The frame's line is there even when it is empty, so that the reader is told so; the other
  // parts appear only with something to say.
  return [
    ...(ownRoom ? [`The camera stands in «${ownRoom.name}» (${ownRoom.area} m²).`] : []),
    ...(inFrame.length > 0
      ? [`IN THE FRAME (${inFrame.length}):`, ...inFrame]
      : ["IN THE FRAME: no furniture of the model."]),
    ...(outside.length > 0 ? [`NOT IN THE FRAME (do not invent them elsewhere): ${outside.join("; ")}`] : []),
    ...(elsewhere.length > 0 ? [`IN OTHER ROOMS (not part of this view): ${elsewhere.join("; ")}`] : []),
  ].join("\n");
}

/** Metres. A plan that is cut lower still shows its furniture up to here. */
const LOWEST_CUT = 0.9;

function boxOf(piece: Furniture, name: string, { plan3d }: BimModel): { corners: Point3[]; label: string } {
  const [x, y] = middleOf(piece);
  // Without a placement the piece is taken as its bounding box, unturned.
  const [length, width] = piece.placed?.size ?? bboxSize(piece.bbox);
  const angle = piece.placed?.angle ?? 0;
  // With walls cut at 0.6 m, a wardrobe of 2 m is shown as 0.9 m, while a table of 0.5 m keeps its
  // height. Outside a 3D plan nothing is cut.
  const height = Math.min(piece.height, plan3d ? Math.max(plan3d.wallHeight, LOWEST_CUT) : Number.POSITIVE_INFINITY);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  // Four corners at the foot, then the same four at the top.
  const corners = [0, height].flatMap((up) =>
    [
      [-1, -1],
      [1, -1],
      [1, 1],
      [-1, 1],
    ].map(([i, j]): Point3 => {
      const [u, v] = [(i * length) / 2, (j * width) / 2];
      // Turned about the piece's middle first and moved there afterwards; the other order would
      // swing it around the origin.
      return [x + u * cos - v * sin, y + u * sin + v * cos, piece.elevation + up];
    }),
  );
  return { corners, label: `${name}, ${length.toFixed(2)} × ${width.toFixed(2)} m, ${height.toFixed(2)} m high` };
}

/** The part of a piece's box that the frame shows, in percent of it. */
interface SeenBox {
  /**
   * All four are clipped to 0–100.
   */
  left: number;
  right: number;
  top: number;
  bottom: number;
  /** Part of the box lies behind the camera. */
  partly: boolean;
  /** Metres to its nearest corner. */
  distance: number;
}

/** Or why the frame doesn't show it. */
function seenBox(corners: readonly Projection[]): SeenBox | string {
  // Only corners in front of the camera are measured; the others serve to tell whether the box is
  // cut.
  const ahead = corners.filter(({ inFront }) => inFront);
  if (ahead.length === 0) return "behind the camera";
  const partly = ahead.length < corners.length;
  const us = ahead.map(({ u }) => u);
  const vs = ahead.map(({ v }) => v);
  const [uMin, uMax, vMin] = [Math.min(...us), Math.max(...us), Math.min(...vs)];
  // A box that reaches behind the camera has its nearest part missing from the corners, so it is
  // taken to run at least to the lower edge of the frame.
  const vMax = Math.max(...vs, ...(partly ? [100] : []));
  const left = Math.max(0, uMin);
  const right = Math.min(100, uMax);
  const top = Math.max(0, vMin);
  const bottom = Math.min(100, vMax);
  // Share of the projected box that lies in the frame. A box from 80 to 120 across and 40 to 80
  // down keeps 20 × 40 of 40 × 40, which is 0.5.
  const shown =
    right > left && bottom > top
      ? ((right - left) * (bottom - top)) / Math.max(1e-6, (uMax - uMin) * (vMax - vMin))
      : 0;
  // Less than a fifth is never enough. Up to a half, the visible strip must also measure 3 % of
  // the frame both ways: 40 % of a piece in a strip 2 % wide counts as outside.
  if (shown < 0.2 || (shown < 0.5 && Math.min(right - left, bottom - top) < 3)) return "outside the frame";
  return { left, right, top, bottom, partly, distance: Math.min(...ahead.map(({ distance }) => distance)) };
}

function whereIn(seen: SeenBox, { type }: Camera, room: Space | undefined): string {
  const { left, right, top, bottom, partly, distance } = seen;
  // Goes by the middle of the visible part, not of the whole box.
  const band = horizontalBand((left + right) / 2);
  const percent = (from: number, to: number) => `${Math.round(from)}–${Math.round(to)} %`;
  const box = `its box covers ${percent(left, right)} of the width (from the left) and ${percent(top, bottom)} of the height (from the top)`;
  // Seen from above, the room tells more than the depth, so distance and cut are left out.
  if (type === "aerial") return `${room ? `in «${room.name}», ` : ""}${band}: ${box}`;
  // The limits belong to the farther group: 2.5 m is middle distance, 5 m is background.
  const depth = distance < 2.5 ? "foreground" : distance < 5 ? "middle distance" : "background";
  const cut = partly ? ", cut by the lower edge of the frame" : "";
  return `${band}, ${depth}: ${box}${cut}, ${distance.toFixed(1)} m from the camera`;
}
