import type { Material, Mesh } from "three";
import type { Opening, Wall } from "../../../shared/bim/model";
import type { DetailSettings, SceneSetup } from "../../../shared/scene/setup";
import { plainMaterial } from "../kit/plainMaterial";
import type { GeometryList, MaterialPool } from "../kit/types";
import {
  type AddHandle,
  type AddPart,
  type OpeningSpan,
  openingParts,
  PROUD,
  SILL_STONE,
  SURROUND,
} from "./openingParts";
import { detailSettings } from "./settings";

/** Width of the profiles of a frame. */
const PROFILE = 0.06;

/** How far behind the face of an outer wall its frames begin, and how deep they are; metres. */
function frameSeat(thickness: number, { level, reveal }: DetailSettings): { reveal: number; depth: number } {
  const depth = Math.min(thickness, 0.08);
  return { reveal: level === "rich" ? Math.min(reveal, Math.max(0.03, thickness - depth - 0.02)) : 0, depth };
}

/** Metres from the face of an outer wall to the middle of its frames. */
export function frameMiddle(thickness: number, setup: Pick<SceneSetup, "presetId" | "detail">): number {
  const { reveal, depth } = frameSeat(thickness, detailSettings(setup));
  return reveal + depth / 2;
}

/** What fills an opening: frame, glass, sills, shutters or a leaf, as rich as the setup's details ask. */
export function openingDetails(
  opening: Pick<Opening, "id" | "kind" | "swing"> & { isGlazed?: boolean; hasRoomBeside?: boolean },
  { isExterior }: Pick<Wall, "isExterior">,
  span: OpeningSpan & { plusIsOutward: boolean },
  setup: Pick<SceneSetup, "materials" | "presetId" | "detail">,
  pool: MaterialPool,
  geometries: GeometryList,
): Mesh[] {
  const { a, b, z0, z1, t, plusIsOutward } = span;
  const isLeaf = opening.kind === "door" && !opening.isGlazed;
  const outerPool = isLeaf ? pool.doorways : pool.get;
  const lit = isExterior ? outerPool : pool.indoors;
  const { meshes, add, addHandle } = openingParts(opening.id, pool, geometries);
  const details = detailSettings(setup);
  const isFacade = isExterior && details.level === "rich";
  const { reveal, depth } = frameSeat(t, details);
  const behindFace = (distance: number) => (plusIsOutward ? t - distance : distance);
  const bay: Bay = {
    ...span,
    width: b - a,
    height: z1 - z0,
    x: (a + b) / 2,
    y: (z0 + z1) / 2,
    behindFace,
    isFacade,
    details,
    reveal,
    depth,
    frameZ: isExterior ? behindFace(reveal + depth / 2) : t / 2,
    // Doors between rooms stand in wood like their own.
    frame: lit(isLeaf && !isExterior ? setup.materials.doorLeaf : setup.materials.frames),
    foot: isLeaf ? 0 : PROFILE,
    stone: lit(SILL_STONE),
    add,
    addHandle,
  };

  addFrame(bay);
  if (isLeaf) addLeaf(bay, opening.swing, lit(setup.materials.doorLeaf), lit(setup.materials.frames));
  else addGlazing(bay, pool.get(setup.materials.glass));
  if (opening.kind === "door") addDoorStones(bay);
  else addSills(bay);
  if (isFacade && !isLeaf) addShutters(bay, opening.hasRoomBeside ?? true, pool);
  if (details.cornice && isExterior) addSurround(bay);
  return meshes;
}

/** An opening and what its parts are placed by. */
interface Bay extends OpeningSpan {
  width: number;
  height: number;
  /** Its centre on the face of the wall. */
  x: number;
  y: number;
  /** The z of what lies this far behind the outer face of the wall. */
  behindFace(distance: number): number;
  /** In an outer wall that is shown with all its details. */
  isFacade: boolean;
  details: DetailSettings;
  /** How far the frame sits behind the face. */
  reveal: number;
  /** Of the frame. */
  depth: number;
  frameZ: number;
  frame: Material;
  /** Height of the rail below; people would stumble over that of a door. */
  foot: number;
  stone: Material;
  add: AddPart;
  addHandle: AddHandle;
}

function addFrame({ a, b, z0, z1, width, height, x, y, depth, frameZ, frame, foot, add }: Bay): void {
  add("frame", frame, [width, foot, depth - 2 * PROUD], [x, z0 + foot / 2, frameZ]);
  add("frame", frame, [width, PROFILE, depth - 2 * PROUD], [x, z1 - PROFILE / 2, frameZ]);
  for (const jamb of [a + PROFILE / 2, b - PROFILE / 2]) {
    add("frame", frame, [PROFILE, height, depth], [jamb, y, frameZ]);
  }
}

function addGlazing({ a, b, width, height, x, y, depth, frameZ, frame, details, add }: Bay, glass: Material): void {
  const inner = height - 2 * PROFILE;
  const hasMullion = width > 1.4;
  add("glass", glass, [width - 2 * PROFILE, inner, 0.012], [x, y, frameZ]);
  if (hasMullion) add("frame", frame, [0.8 * PROFILE, inner, depth], [x, y, frameZ]);
  if (!details.glazingBars) return;
  const bar = 0.6 * depth;
  add("frame", frame, [width - 2 * PROFILE, 0.025, bar - 2 * PROUD], [x, y, frameZ]);
  // One in the middle of each leaf.
  for (const at of hasMullion ? [a + width / 4, b - width / 4] : [x]) {
    add("frame", frame, [0.025, inner, bar], [at, y, frameZ]);
  }
}

/** A stone sill outside and a board inside; elsewhere one sill through the wall. */
function addSills({ t, z0, width, x, behindFace, isFacade, reveal, depth, frame, stone, add }: Bay): void {
  if (!isFacade) {
    add("sill", frame, [width + 0.1, 0.04, t + 0.08], [x, z0 - 0.02 + PROUD, t / 2]);
    return;
  }
  const sill = reveal + depth / 2 + 0.05;
  add("sill", stone, [width + 0.12, 0.05, sill], [x, z0 - 0.025 + PROUD, behindFace(sill / 2 - 0.045)]);
  const board = t - reveal - depth / 2 + 0.03;
  add("board", stone, [width + 0.08, 0.03, board], [x, z0 - 0.015 + PROUD, behindFace(t - board / 2 + 0.03)]);
}

/** Of one leaf, beside a window so wide. */
export const shutterWidth = (width: number): number => Math.min(width / 2, 0.7);

function addShutters(bay: Bay, hasRoomBeside: boolean, pool: MaterialPool): void {
  const { a, b, t, z0, z1, width, height, x, y, behindFace, details, frame, stone, add } = bay;
  if (details.shutters === "hinged" && height > 0.5 && hasRoomBeside) {
    const paint = pool.get(plainMaterial("Παντζούρι", details.shutterColor, 0.6));
    const leaf = shutterWidth(width);
    for (const at of [a - leaf / 2 - 0.02, b + leaf / 2 + 0.02]) {
      add("shutter", paint, [leaf, height - 0.02, 0.035], [at, y, behindFace(-0.03)]);
      for (let k = 1; k <= 5; k++) {
        add("shutter", frame, [leaf - 0.06, 0.012, 0.012], [at, z0 + (height * k) / 6, behindFace(-0.05)]);
      }
    }
  }
  if (details.shutters === "rolling") {
    // Box and guides lie in the wall; only their outer faces show.
    const box = Math.min(0.14, t - 0.01);
    add("shutterbox", stone, [width + 0.16, 0.22, box], [x, z1 + 0.11 - PROUD, behindFace(box / 2 - PROUD)]);
    for (const at of [a - 0.02 + PROUD, b + 0.02 - PROUD]) {
      add("guide", frame, [0.04, height, 0.05], [at, y, behindFace(0.025 - PROUD)]);
    }
  }
}

function addLeaf(bay: Bay, swing: Opening["swing"], material: Material, handle: Material): void {
  const { a, b, width, height, x, y, frameZ, add, addHandle } = bay;
  // It fills its frame: light would come through the smallest gap.
  add("door", material, [width - 2 * PROFILE, height - PROFILE, 0.045], [x, y - PROFILE / 2, frameZ]);
  // On the far side from the hinge.
  const end = swing?.hinge === "end" ? -1 : 1;
  addHandle(handle, end, [(end > 0 ? b : a) - end * (PROFILE + 0.1), y - 0.05, frameZ]);
}

/** Threshold and lintel. */
function addDoorStones(bay: Bay): void {
  const { t, z0, z1, width, x, behindFace, isFacade, details, reveal, depth, stone, add } = bay;
  if (details.level !== "rich") return;
  // Outside it reaches beyond the face.
  const threshold = isFacade ? t + 0.1 : t;
  add("threshold", stone, [width + 0.04, 0.02, threshold], [x, z0 + 0.01, isFacade ? behindFace(t / 2 - 0.05) : t / 2]);
  if (!isFacade) return;
  // Not through a thin wall: it would stand out above the door inside.
  const lintel = Math.min(reveal + depth + 0.02, t);
  add("lintel", stone, [width + 0.3, 0.12, lintel], [x, z1 + 0.06 - PROUD, behindFace(lintel / 2 - 0.01)]);
}

/** A stone band round the opening, on the face of the wall. */
function addSurround({ a, b, z1, width, height, x, y, behindFace, stone, add }: Bay): void {
  const z = behindFace(-0.015);
  add("surround", stone, [width + 2 * SURROUND, SURROUND, 0.03 + 2 * PROUD], [x, z1 + SURROUND / 2, z]);
  for (const at of [a - SURROUND / 2, b + SURROUND / 2])
    add("surround", stone, [SURROUND, height + SURROUND, 0.03], [at, y, z]);
}
