import { ExtrudeGeometry, Group, Matrix4, type Mesh, Vector3 } from "three";
import type { BimModel, Opening, Wall } from "../../../shared/bim/model";
import { modelIndex } from "../../../shared/bim/outside/modelIndex";
import { isLeftOutward } from "../../../shared/bim/outside/outwardSide";
import { courseAt, wallStretches } from "../../../shared/bim/outside/wallStretches";
import { add, dist, mul, norm, type Point, perp, sub } from "../../../shared/geometry/vector";
import type { SceneSetup } from "../../../shared/scene/setup";
import { isOnFacade } from "../details/edges";
import { frameMiddle, openingDetails, shutterWidth } from "../details/openings";
import { planOpeningDetails } from "../details/planOpenings";
import { openingName, wallName } from "../kit/names";
import { isPatioDoor } from "../kit/patioDoors";
import { solid } from "../kit/solids";
import type { MaterialPool } from "../kit/types";
import { behindFacade } from "./behindFacade";
import { coveredOpenings } from "./coveredOpenings";
import { drawnEnds, type EndFace, type WallEnds } from "./wallEnds";
import { divideAtFrames, groupWallFaces, isPlusOutwardAt, type WallFaces, wallMaterials } from "./wallFaces";
import { type FaceSpan, wallProfile } from "./wallProfile";

/** Wall that stays between an opening and the ends or the top of its wall. */
const END_STRIP = 0.01;
const TOP_STRIP = 0.02;
/** An opening that is clipped to less than this is none. */
const LEAST_OPENING = 0.01;

/** A wall cut by its openings, and a group of parts for each opening. */
export function wallMesh(asked: Wall, bim: BimModel, setup: SceneSetup, pool: MaterialPool): Group {
  const wall = behindFacade(asked, bim);
  const group = new Group();
  const length = dist(wall.start, wall.end);
  if (length < 1e-6) return group;
  const direction = norm(sub(wall.end, wall.start));
  const normal = perp(direction);
  const plusIsOutward = isLeftOutward(wall, bim);
  // Garden walls and parapets stand whole in a plan that is cut.
  const isCut = !!bim.plan3d && !wall.kind;
  const isOpenToTop = isCut && !bim.plan3d?.ceiling;

  const u0 = -wall.startExt;
  const u1 = length + wall.endExt;
  const openings = (modelIndex(bim).openingsOfWall.get(wall.id) ?? [])
    .map((opening) => ({ opening, span: spanOf(opening, wall, u0, u1, isOpenToTop) }))
    .filter(({ span }) => span.b - span.a >= LEAST_OPENING && (isOpenToTop || span.z1 - span.z0 >= LEAST_OPENING));
  const covered = coveredOpenings(wall, bim).map((opening) => ({ opening, span: wholeSpan(opening, wall) }));
  const holes = [...openings, ...covered];
  const cuts = holes.map(({ opening, span }) => (isOpenToTop ? notch(opening) : span));
  const ends = roomForOpenings(drawnEnds(wall, bim), cuts, u0, u1);
  const from = Math.max(ends.start.plus, ends.start.minus);
  const to = Math.min(ends.end.plus, ends.end.minus);
  const stretches = wallStretches(wall, bim, from, to);
  const profile = stretches.flatMap((stretch) => wallProfile(stretch.from, stretch.to, wall.height, cuts));
  if (profile.length === 0) return group;

  const isDivided = wall.isExterior && !isCut;
  const solidShape = { depth: wall.thickness, steps: isDivided ? 2 : 1, bevelEnabled: false, curveSegments: 1 };
  const geometry = new ExtrudeGeometry(profile, solidShape);
  const faces: WallFaces = {
    wall,
    plusIsOutward,
    course: (along) => courseAt(stretches, along),
    isInRoom: (along, across) =>
      !!modelIndex(bim).roomAt(wall.storey, add(add(wall.start, mul(direction, along)), mul(normal, across))),
    isCut,
    reveals: isDivided ? holes.map(({ opening, span }) => ({ ...span, isDark: isLeaf(opening, wall, bim) })) : [],
    frameAt: frameMiddle(wall.thickness, setup),
  };
  if (isDivided) divideAtFrames(geometry, faces);
  if (isSlanted(ends.start)) slantEnd(geometry, from, ends.start, wall.thickness);
  if (isSlanted(ends.end)) slantEnd(geometry, to, ends.end, wall.thickness);
  const hidden = [ends.start, ends.end].filter((end) => end.isHidden).flatMap(({ plus, minus }) => [plus, minus]);
  groupWallFaces(geometry, faces, [...hidden, ...stretches.slice(1).map((stretch) => stretch.from)]);
  const frame = wallFrame(wall, normal);
  const mesh = solid(geometry, wallMaterials(faces, setup, pool), [], wallName(wall));
  mesh.applyMatrix4(frame);
  group.add(mesh);

  for (const { opening, span } of openings) {
    const parts = new Group();
    parts.name = openingName(opening);
    const hasRoomBeside = isCut || hasRoomForShutters(span, holes, faces, direction, bim);
    for (const part of openingParts({ ...opening, hasRoomBeside }, span, faces, bim, setup, pool)) parts.add(part);
    parts.applyMatrix4(frame);
    group.add(parts);
  }
  return group;
}

const isLeaf = (opening: Opening, wall: Wall, bim: BimModel): boolean =>
  opening.kind === "door" && !isPatioDoor(opening, wall, bim);

/** Whether open shutters would lie on the wall, clear of corners and of those of the next window. */
function hasRoomForShutters(
  { a, b, z0, z1 }: FaceSpan,
  holes: readonly { span: FaceSpan }[],
  { wall, ...faces }: WallFaces,
  direction: Point,
  bim: BimModel,
): boolean {
  const leaf = shutterWidth(b - a);
  const isBeside = ({ span }: { span: FaceSpan }) =>
    span.a !== a && span.z0 < z1 && span.z1 > z0 && span.b > a - 2 * leaf && span.a < b + 2 * leaf;
  if (holes.some(isBeside)) return false;
  const side = isPlusOutwardAt({ wall, ...faces }, (a + b) / 2) ? 1 : -1;
  const before = mul(perp(direction), side * (wall.thickness / 2 + 0.03));
  return [a - leaf, b + leaf].every((along) =>
    isOnFacade(add(add(wall.start, mul(direction, along)), before), [wall.storey], bim),
  );
}

/** What fills an opening, in the frame of its wall. */
function openingParts(
  opening: Opening & { hasRoomBeside: boolean },
  span: FaceSpan,
  faces: WallFaces,
  bim: BimModel,
  setup: SceneSetup,
  pool: MaterialPool,
): Mesh[] {
  const { wall, isCut, course } = faces;
  const local = { ...span, t: wall.thickness };
  const isPatio = isPatioDoor(opening, wall, bim);
  if (isCut) {
    return planOpeningDetails(opening, local, setup, pool, [], { glazed: isPatio || isSlidingDoor(opening, wall) });
  }
  const middle = (span.a + span.b) / 2;
  const isExterior = wall.isExterior && course(middle) !== "between";
  const placed = { ...local, plusIsOutward: isPlusOutwardAt(faces, middle) };
  return openingDetails({ ...opening, isGlazed: isPatio }, { isExterior }, placed, setup, pool, []);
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
    const x = minus + ((plus - minus) * position.getZ(i)) / thickness;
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

/** The same where the opening belongs to another wall, and may reach beyond this one. */
const wholeSpan = ({ offset, width, sill, height }: Opening, wall: Wall): FaceSpan => ({
  a: offset,
  b: offset + width,
  z0: sill,
  z1: Math.min(wall.height - TOP_STRIP, sill + height),
});

/** In a cut plan an opening takes everything above its sill, and the wall's end where it reaches that. */
const notch = ({ offset, width, sill }: Opening): FaceSpan => ({
  a: offset,
  b: offset + width,
  z0: sill < LEAST_OPENING ? 0 : sill,
  z1: Number.POSITIVE_INFINITY,
});

const isSlidingDoor = ({ kind, swing, width }: Opening, wall: Wall): boolean =>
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
