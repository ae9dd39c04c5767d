import type { ExtrudeGeometry, Material } from "three";
import type { Wall } from "../../../shared/bim/model";
import { isParapet } from "../../../shared/bim/outside/parapets";
import type { Course } from "../../../shared/bim/outside/wallStretches";
import type { SceneSetup } from "../../../shared/scene/setup";
import { FACING, groupFaces } from "../kit/faceGroups";
import { plainMaterial } from "../kit/plainMaterial";
import type { MaterialPool } from "../kit/types";
import type { FaceSpan } from "./wallProfile";

/** Draw groups of a wall. */
const PLUS_SIDE = 0;
const MINUS_SIDE = 1;
const EDGES = 2;
const CUT_TOP = 3;

/** Metres from the end of a wall into the room that it may stand in, and from its inner face back into the wall. */
const BESIDE = 0.1;
const WITHIN = 0.01;

/** What tells which plaster each face of a wall wears. */
export interface WallFaces {
  wall: Wall;
  plusIsOutward: boolean;
  /** What the wall is at a place along its axis. */
  course(along: number): Course;
  /** Whether a room lies at a place along its axis, and `across` metres to the left of that. */
  isInRoom(along: number, across: number): boolean;
  /** In a plan that is cut open. */
  isCut: boolean;
  /**
   * The openings whose sides wear the outer plaster before their frame, and that of the room behind it. No lamp shines
   * through the dark ones.
   */
  reveals: (FaceSpan & { isDark: boolean })[];
  /** Behind the outer face, metres. */
  frameAt: number;
}

export const isPlusOutwardAt = ({ plusIsOutward, course }: WallFaces, along: number): boolean =>
  plusIsOutward !== (course(along) === "turned");

/** Moves the middle ring of a wall that was extruded in two steps to where its frames hide it. */
export function divideAtFrames(geometry: ExtrudeGeometry, faces: WallFaces): void {
  const { thickness } = faces.wall;
  const position = geometry.getAttribute("position");
  const uv = geometry.getAttribute("uv");
  const middle = Math.fround(thickness / 2);
  for (let i = 0; i < position.count; i++) {
    if (position.getZ(i) !== middle) continue;
    const z = isPlusOutwardAt(faces, position.getX(i)) ? thickness - faces.frameAt : faces.frameAt;
    position.setZ(i, z);
    uv.setY(i, 1 - z);
  }
}

/** `hidden`: where along the wall it meets others, or itself. */
export function groupWallFaces(geometry: ExtrudeGeometry, faces: WallFaces, hidden: readonly number[]): void {
  const { wall, plusIsOutward, course, isInRoom, isCut, reveals, frameAt } = faces;
  const normal = geometry.getAttribute("normal");
  const position = geometry.getAttribute("position");
  const unseen = hidden.map(Math.fround);
  const [outer, inner] = plusIsOutward ? [PLUS_SIDE, MINUS_SIDE] : [MINUS_SIDE, PLUS_SIDE];
  const sideAt = (side: number, along: number) => {
    const here = course(along);
    if (here === "facade") return side;
    if (here === "tip") return outer;
    return here === "turned" && side === inner ? outer : inner;
  };
  groupFaces(geometry, (vertex) => {
    const corners = [vertex, vertex + 1, vertex + 2];
    const along = corners.reduce((sum, corner) => sum + position.getX(corner), 0) / 3;
    const across = normal.getZ(vertex);
    if (across > FACING) return sideAt(PLUS_SIDE, along);
    if (across < -FACING) return sideAt(MINUS_SIDE, along);
    // The faces on which two walls meet are never seen, but could shine through at the edge of the corner.
    const turn = normal.getX(vertex);
    if (Math.abs(turn) > 0.1 && corners.some((corner) => unseen.includes(position.getX(corner)))) return null;
    const y = position.getY(vertex);
    if (isCut && normal.getY(vertex) > FACING && Math.abs(y - wall.height) < 0.001) return CUT_TOP;

    const x = position.getX(vertex);
    const reveal = reveals.find(
      ({ a, b, z0, z1 }) => x > a - 0.001 && x < b + 0.001 && y > z0 - 0.001 && y < z1 + 0.001,
    );
    const z = corners.reduce((sum, corner) => sum + position.getZ(corner), 0) / 3;
    const isPlusOutward = isPlusOutwardAt(faces, along);
    const behindFace = isPlusOutward ? wall.thickness - z : z;
    if (!reveal) {
      if (!wall.isExterior || isCut) return EDGES;
      // The end of a thick wall can stand out before the facade that it goes on in.
      if (Math.abs(turn) <= FACING || behindFace < frameAt) return outer;
      // A thinner wall may go on from its middle.
      const across = (isPlusOutward ? -1 : 1) * (wall.thickness / 2 - WITHIN);
      return isInRoom(x + BESIDE * Math.sign(turn), across) ? inner : outer;
    }
    if (behindFace > frameAt || course(along) === "between") return inner;
    return reveal.isDark ? outer : EDGES;
  });
}

export function wallMaterials(
  { wall, plusIsOutward, isCut }: WallFaces,
  setup: SceneSetup,
  pool: MaterialPool,
): Material[] {
  const { exteriorWall, interiorWall } = setup.materials;
  const plaster = pool.outdoors(exteriorWall);
  // Neither a room nor its lamps are behind them: they wear the plaster of the facade all round.
  const isOutdoors = !!wall.kind || isParapet(wall);
  const inside = isOutdoors ? plaster : pool.indoors(interiorWall);
  const outside = wall.isExterior ? plaster : inside;
  // Lamps reach the sides of the windows.
  const edges = wall.isExterior && !isOutdoors ? pool.get(exteriorWall) : inside;
  const materials: Material[] = plusIsOutward ? [outside, inside, edges] : [inside, outside, edges];
  if (isCut) materials.push(cutFace(setup, pool, edges));
  return materials;
}

/** What a plan shows where it cuts through something; `own` is what that is made of. */
export const cutFace = ({ plan3d }: Pick<SceneSetup, "plan3d">, pool: MaterialPool, own: Material): Material =>
  plan3d?.cut === "wall"
    ? own
    : pool.get(plainMaterial("Τομή τοίχου", plan3d?.cut === "light" ? "#f4f3ef" : "#33363b", 0.9));
