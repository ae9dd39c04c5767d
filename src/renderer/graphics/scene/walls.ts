import { ExtrudeGeometry, Group, type Material, Matrix4, Vector3 } from "three";
import type { BimModel, Opening, Wall } from "../../../shared/bim/model";
import { dist, mul, norm, type Point, perp, sub } from "../../../shared/geometry/vector";
import type { MaterialDef } from "../../../shared/scene/material";
import type { SceneSetup } from "../../../shared/scene/setup";
import { openingDetails } from "../details/openings";
import { planOpeningDetails } from "../details/planOpenings";
import { FACING, groupFaces } from "../kit/faceGroups";
import { modelIndex } from "../kit/modelIndex";
import { openingName, wallName } from "../kit/names";
import { isLeftOutward } from "../kit/outwardSide";
import { solid } from "../kit/solids";
import type { MaterialPool } from "../kit/types";
import { courseAt, type WallStretch, wallStretches } from "../kit/wallStretches";
import { drawnEnds, type EndFace, type WallEnds } from "./wallEnds";
import { type FaceSpan, wallProfile } from "./wallProfile";

/** Draw groups of a wall. */
const PLUS_SIDE = 0;
const MINUS_SIDE = 1;
const EDGES = 2;
const CUT_TOP = 3;
/** Round the closed doors of an outer wall, which then isn't cut. */
const DOORWAYS = 3;

/** Wall that stays between an opening and the ends or the top of its wall. */
const END_STRIP = 0.01;
const TOP_STRIP = 0.02;
/** An opening that is clipped to less than this is none. */
const LEAST_OPENING = 0.01;

/**
 * A wall cut by its openings, and a group of parts for each opening. `centre` is that of the building: it tells the
 * outer side of a wall without rooms.
 */
export function wallMesh(wall: Wall, centre: Point, bim: BimModel, setup: SceneSetup, pool: MaterialPool): Group {
  const group = new Group();
  const length = dist(wall.start, wall.end);
  if (length < 1e-6) return group;
  const normal = perp(norm(sub(wall.end, wall.start)));
  const plusIsOutward = isLeftOutward(wall, centre, bim);
  // Garden walls and parapets stand whole in a plan that is cut.
  const isCut = !!bim.plan3d && !wall.kind;
  const isOpenToTop = isCut && !bim.plan3d?.ceiling;

  const u0 = -wall.startExt;
  const u1 = length + wall.endExt;
  const openings = (modelIndex(bim).openingsOfWall.get(wall.id) ?? [])
    .map((opening) => ({ opening, span: spanOf(opening, wall, u0, u1, isOpenToTop) }))
    .filter(({ span }) => span.b - span.a >= LEAST_OPENING && (isOpenToTop || span.z1 - span.z0 >= LEAST_OPENING));
  const cuts = openings.map(({ opening, span }) => (isOpenToTop ? notch(opening) : span));
  const ends = roomForOpenings(drawnEnds(wall, bim), cuts, u0, u1);
  const from = Math.max(ends.start.plus, ends.start.minus);
  const to = Math.min(ends.end.plus, ends.end.minus);
  const stretches = wallStretches(wall, plusIsOutward, bim, from, to);
  const profile = stretches.flatMap((stretch) => wallProfile(stretch.from, stretch.to, wall.height, cuts));
  if (profile.length === 0) return group;

  const geometry = new ExtrudeGeometry(profile, { depth: wall.thickness, bevelEnabled: false, curveSegments: 1 });
  if (isSlanted(ends.start)) slantEnd(geometry, from, ends.start, wall.thickness);
  if (isSlanted(ends.end)) slantEnd(geometry, to, ends.end, wall.thickness);
  const doors = openings.filter(({ opening }) => opening.kind === "door" && wall.isExterior && !isCut);
  groupWallFaces(
    geometry,
    ends,
    isCut ? wall.height : Number.POSITIVE_INFINITY,
    doors.map(({ span }) => span),
    stretches,
    plusIsOutward,
  );
  const frame = wallFrame(wall, normal);
  const mesh = solid(geometry, wallMaterials(wall, plusIsOutward, isCut, setup, pool), [], wallName(wall));
  mesh.applyMatrix4(frame);
  group.add(mesh);

  for (const { opening, span } of openings) {
    const parts = new Group();
    parts.name = openingName(opening);
    const local = { ...span, t: wall.thickness };
    const course = courseAt(stretches, (span.a + span.b) / 2);
    const details = isCut
      ? planOpeningDetails(opening, local, setup, pool, [], { glazed: isGlazedDoor(opening, wall) })
      : openingDetails(
          opening,
          { isExterior: wall.isExterior && course !== "between" },
          { ...local, plusIsOutward: plusIsOutward !== (course === "turned") },
          setup,
          pool,
          [],
        );
    for (const part of details) parts.add(part);
    parts.applyMatrix4(frame);
    group.add(parts);
  }
  return group;
}

/** An opening close to a corner would cut through a slanted end: that end stays straight. */
function roomForOpenings({ start, end }: WallEnds, cuts: readonly FaceSpan[], u0: number, u1: number): WallEnds {
  const isCut = (face: EndFace) =>
    isSlanted(face) &&
    cuts.some(({ a, b }) => a < Math.max(face.plus, face.minus) && b > Math.min(face.plus, face.minus));
  return {
    start: isCut(start) ? { plus: u0, minus: u0, isHidden: false } : start,
    end: isCut(end) ? { plus: u1, minus: u1, isHidden: false } : end,
  };
}

const isSlanted = ({ plus, minus }: EndFace): boolean => Math.abs(plus - minus) > 1e-6;

/** Moves the corners at this end of an extruded wall to where its two faces end. */
function slantEnd(geometry: ExtrudeGeometry, at: number, { plus, minus }: EndFace, thickness: number): void {
  const position = geometry.getAttribute("position");
  const uv = geometry.getAttribute("uv");
  const end = Math.fround(at);
  for (let i = 0; i < position.count; i++) {
    if (position.getX(i) !== end) continue;
    const x = position.getZ(i) > thickness / 2 ? plus : minus;
    position.setX(i, x);
    if (uv.getX(i) === end) uv.setX(i, x);
  }
  geometry.computeVertexNormals();
}

/** The part of the wall's face that an opening may take. */
function spanOf(
  { offset, width, sill, height }: Opening,
  wall: Wall,
  u0: number,
  u1: number,
  isOpenToTop: boolean,
): FaceSpan {
  return {
    a: Math.max(u0 + END_STRIP, offset),
    b: Math.min(u1 - END_STRIP, offset + width),
    z0: sill,
    z1: isOpenToTop ? wall.height : Math.min(wall.height - TOP_STRIP, sill + height),
  };
}

/** In a cut plan an opening takes everything above its sill, and the wall's end where it reaches that. */
const notch = ({ offset, width, sill }: Opening): FaceSpan => ({
  a: offset,
  b: offset + width,
  z0: sill < LEAST_OPENING ? 0 : sill,
  z1: Number.POSITIVE_INFINITY,
});

const isGlazedDoor = ({ kind, swing, width }: Opening, wall: Wall): boolean =>
  kind === "door" && wall.isExterior && !swing && width >= 1;

/**
 * The geometry's x runs along the wall, y up and z to the left of its direction: a mirrored frame, which a rotation
 * alone can't hold.
 */
function wallFrame({ start, end, elevation, thickness }: Wall, normal: Point): Matrix4 {
  const along = norm(sub(end, start));
  const [x, y] = sub(start, mul(normal, thickness / 2));
  return new Matrix4()
    .makeBasis(new Vector3(...along, 0), new Vector3(0, 0, 1), new Vector3(...normal, 0))
    .setPosition(x, y, elevation);
}

function groupWallFaces(
  geometry: ExtrudeGeometry,
  ends: WallEnds,
  cutHeight: number,
  doors: readonly FaceSpan[],
  stretches: readonly WallStretch[],
  plusIsOutward: boolean,
): void {
  const normal = geometry.getAttribute("normal");
  const position = geometry.getAttribute("position");
  const hidden = [ends.start, ends.end]
    .filter((end) => end.isHidden)
    .flatMap(({ plus, minus }) => [plus, minus])
    .concat(stretches.slice(1).map((stretch) => stretch.from))
    .map(Math.fround);
  const isPlain = stretches.length === 1 && stretches[0].course === "facade";
  const [outer, inner] = plusIsOutward ? [PLUS_SIDE, MINUS_SIDE] : [MINUS_SIDE, PLUS_SIDE];
  const sideAt = (side: number, vertex: number) => {
    if (isPlain) return side;
    const along = (position.getX(vertex) + position.getX(vertex + 1) + position.getX(vertex + 2)) / 3;
    const course = courseAt(stretches, along);
    if (course === "facade") return side;
    return course === "turned" && side === inner ? outer : inner;
  };
  groupFaces(geometry, (vertex) => {
    const across = normal.getZ(vertex);
    if (across > FACING) return sideAt(PLUS_SIDE, vertex);
    if (across < -FACING) return sideAt(MINUS_SIDE, vertex);
    // The faces on which two walls meet are never seen, but could shine through at the edge of the corner.
    if (Math.abs(normal.getX(vertex)) > 0.1 && hidden.includes(position.getX(vertex))) return null;
    const isTop = normal.getY(vertex) > FACING && Math.abs(position.getY(vertex) - cutHeight) < 0.001;
    if (isTop) return CUT_TOP;
    const x = position.getX(vertex);
    const isDoorway = doors.some(
      ({ a, b, z1 }) => x > a - 0.001 && x < b + 0.001 && position.getY(vertex) < z1 + 0.001,
    );
    return isDoorway ? DOORWAYS : EDGES;
  });
}

function wallMaterials(
  wall: Wall,
  plusIsOutward: boolean,
  isCut: boolean,
  setup: SceneSetup,
  pool: MaterialPool,
): Material[] {
  // No room lies behind a garden wall or a parapet.
  const inside = (wall.kind ? pool.outdoors : pool.indoors)(setup.materials.interiorWall);
  const { exteriorWall } = setup.materials;
  const outside = wall.isExterior ? pool.outdoors(exteriorWall) : inside;
  // Lamps reach the sides of the openings.
  const edges = wall.isExterior ? pool.get(exteriorWall) : inside;
  const materials = plusIsOutward ? [outside, inside, edges] : [inside, outside, edges];
  if (isCut) materials.push(setup.plan3d?.cut === "wall" ? edges : pool.get(cutTop(setup.plan3d?.cut)));
  else if (wall.isExterior) materials.push(pool.doorways(exteriorWall));
  return materials;
}

const cutTop = (cut: "dark" | "light" | undefined): MaterialDef => ({
  name: "Τομή τοίχου",
  baseColor: cut === "light" ? "#f4f3ef" : "#33363b",
  roughness: 0.9,
  metalness: 0,
  pattern: "none",
  patternScale: 1,
});
