import type { DxfModel } from "../../dxf/model";
import type { OrientedBox } from "../../geometry/hull";
import { pointInPolygon, polygonArea, type Ring } from "../../geometry/polygon";
import { distPointSeg, type Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { perRecord } from "../../perRecord";
import { contentOf, type FloorArea, type FloorAreas, floorAreasOf } from "../floor/floorAreas";
import { openSides } from "../floor/openSides";
import { thinWalls } from "../floor/thinWalls";
import { distToRing, ringEdges } from "../geometry/ringEdges";
import type { PlacedOpening } from "../openings/placeOpenings";
import type { PlanCollection } from "../plan/types";
import { along, midpoint, wallDirection } from "../walls/measures";
import { isColumnSized } from "../walls/throughColumns";
import { type WallAxis, wallPolygon } from "../walls/wallAxis";
import { endTouches, isFreeEnd } from "../walls/wallEnds";
import { WallIndex } from "../walls/wallIndex";
import type { FoundWalls } from "./drawnWalls";
import { axisRing } from "./faceRing";
import { bareDoorways, frontWall, openFronts } from "./openFronts";
import { partingWalls } from "./partingWalls";
import { givenNames, isVoid, isYard, roomLabels } from "./roomLabels";
import { isNameless, nameRooms } from "./rooms";
import type { FaceSpace, FloorRooms } from "./types";

/** Share that a room between the axes and a floor area have in common when they are the same room. */
const SAME = 0.85;

/**
 * All rooms of a plan. One missing nib and the axes close no room, but between the bodies of the walls there is a floor
 * still: what it shows beyond the rooms of the axes is added.
 */
export function floorRooms(
  faces: FaceSpace[],
  { axes, piers, drawn }: Pick<FoundWalls, "axes" | "piers" | "drawn">,
  col: PlanCollection,
  dxf: DxfModel,
): FloorRooms {
  const isKnown = drawn.lines.length === 0 && !missesRooms(axes, faces);
  if (axes.length === 0 || isKnown) return { rooms: faces, masonry: [], fronts: new Map(), closed: new Set() };
  const columns = col.columnPolys.map(({ points }) => points).filter(isColumnSized);
  const sides = openSides(axes, [...columns, ...piers.map(wallPolygon)]);
  const floor = floorAreasOf(dxf, {
    walls: axes,
    columns,
    doors: drawn.doors,
    panes: drawn.panes,
    lines: drawn.lines,
    names: [...givenNames(col), ...roomLabels(col.allTexts)],
    thinWalls: thinWalls([...col.looseSegments, ...col.clutter, ...drawn.lines], axes),
    openSides: sides,
    showsDoors: drawn.doors.length + col.doorArcs.length + col.swings.length > 0,
  });
  const masonry = masonryOf(floor);
  const frontsOf = (rooms: readonly FaceSpace[]) =>
    new Map([...openFronts(floor.openSides, rooms, axes), ...bareDoorways(sides.straight, rooms, axes, drawn.doors)]);
  const known = new Set<FloorArea>();
  const kept = faces.filter(({ polygon }) => {
    const { area, common, covered } = contentOf(floor, polygon);
    const isSame = area && common > SAME && !known.has(area);
    if (isSame) known.add(area);
    return isSame || (covered < 0.5 && widthOf(polygon) > NARROWEST_ROOM);
  });
  const fresh = floor.areas.filter((area) => !known.has(area));
  if (fresh.length === 0 && kept.length === faces.length) {
    return { rooms: faces, masonry, fronts: frontsOf(faces), closed: new Set() };
  }
  // Of a room inside another the inner one has the name.
  fresh.sort((p, q) => p.size - q.size);
  const added = fresh.map((area) => ({ polygon: area.ring, boundary: boundaryOf(floor, area), area: area.size }));
  const rooms = nameRooms([...kept, ...added], col);
  return {
    rooms,
    masonry: [...masonry, ...partingWalls(drawn.lines, rooms, axes)],
    fronts: frontsOf(rooms),
    closed: new Set(fresh.filter(({ isLinked }) => !isLinked).map(({ ring }) => ring)),
  };
}

const masonryOf = perRecord(({ masonry }: FloorAreas) => masonry.map(blockWall));

const boundaryOf = perRecord((floor: FloorAreas, { ring }: FloorArea) =>
  axisRing(ring, [...floor.walls, ...masonryOf(floor), ...floor.openSides.map(frontWall)]),
);

/** Whether a wall ends so that its axis may leave a room open, and not just in the middle of one. */
function missesRooms(axes: readonly WallAxis[], faces: readonly FaceSpace[]): boolean {
  const index = new WallIndex(axes);
  return axes.some((wall) =>
    (["start", "end"] as const).some(
      (end) =>
        isFreeEnd(wall, end, index) &&
        (index
          .near(index.thickest + 0.05, wall[end])
          .some((other) => other !== wall && endTouches(wall, end, other, 0.05)) ||
          !faces.some(({ boundary }) => pointInPolygon(wall[end], boundary))),
    ),
  );
}

/** Metres. Between a wall and its lining there is no room. */
const NARROWEST_ROOM = 0.4;

/** Of a rectangle its shorter side, of other shapes a little more. */
function widthOf(ring: Ring): number {
  const half = ringEdges(ring).reduce((sum, { a, b }) => sum + dist(a, b), 0) / 2;
  return (half - Math.sqrt(Math.max(0, half * half - 4 * polygonArea(ring)))) / 2;
}

/** A wall along the longer side of a solid block. */
function blockWall({ corners: [a, b, c, d], width, height }: OrientedBox): WallAxis {
  const [start, end] = width >= height ? [midpoint(a, d), midpoint(b, c)] : [midpoint(a, b), midpoint(c, d)];
  return { start, end, thickness: Math.min(width, height), ids: [], partition: false, startExt: 0, endExt: 0 };
}

/** A garden is no room, whatever walls are round it: the house without them, and without their lines. */
export function withoutGarden({ axes, piers, drawn }: FoundWalls, garden: ReadonlySet<number>) {
  if (garden.size === 0) return { axes, piers, drawn };
  const walls = [...garden].map((i) => axes[i]);
  return { axes: axes.filter((_, i) => !garden.has(i)), piers, drawn: withoutWalls(drawn, walls) };
}

/** What is drawn, but for some walls with their doors and panes. */
export function withoutWalls(drawn: FoundWalls["drawn"], walls: readonly WallAxis[]): FoundWalls["drawn"] {
  const isElsewhere = ({ a, b }: Segment) =>
    !walls.some((wall) => [a, b].every((p) => distPointSeg(p, wall.start, wall.end) < wall.thickness + 0.1));
  return {
    lines: drawn.lines.filter(isElsewhere),
    doors: drawn.doors.filter(isElsewhere),
    panes: drawn.panes.filter(isElsewhere),
  };
}

/** Square metres. Smaller ones without a door are shafts, chimneys and the eyes of stairs. */
const SMALLEST_CLOSED = 2.5;
/** The same where the axes of the walls close no room. */
const LARGEST_SHAFT = 6;
/** A plan with fewer openings may not show them at all. */
const SOME_OPENINGS = 4;

/** The inside of a thick wall, or of a long counter: no cupboard is as narrow and as long. */
const isCavity = (room: FaceSpace): boolean => isNameless(room) && widthOf(room.polygon) < 0.7 && room.area > 3.5;

interface Way {
  kind: PlacedOpening["kind"];
  middle: Point;
  /** Metres to the floor on either side. */
  reach: number;
}

const leadsTo = ({ middle, reach }: Way, { polygon }: FaceSpace): boolean => distToRing(middle, polygon) < reach;

/** Square metres. A larger room has a window of its own, or several doors. */
const LARGEST_DARK = 60;

/**
 * The ground behind a garden wall, a planted bed or a light well: nothing leads on from there, and several rooms have their
 * windows on it. Only a garden has a door; what is as large without one needs no windows to tell.
 */
function isGround(area: FaceSpace, rooms: readonly FaceSpace[], ways: readonly Way[]): boolean {
  const own = ways.filter((way) => leadsTo(way, area));
  const windows = own.filter(({ kind }) => kind === "window");
  const doors = own.length - windows.length;
  const isLarge = area.area > LARGEST_DARK;
  if (doors > (isLarge ? 1 : 0)) return false;
  const others = rooms.filter((room) => room !== area);
  const looking = others.filter((room) => windows.some((way) => leadsTo(way, room)));
  return (
    (looking.length > 1 || (isLarge && doors === 0)) && own.every((way) => others.some((room) => leadsTo(way, room)))
  );
}

/**
 * Leaves out what nobody can enter, though one should: elevations and diagrams have closed shapes, too; and the ground
 * beside a house that walls close. What has a name is a room, as a lift without its doors; so is what holds one of the
 * `known` places.
 */
export function entered(
  { rooms, fronts, closed }: FloorRooms,
  placed: readonly PlacedOpening[],
  axes: readonly WallAxis[],
  known: readonly Point[],
): FaceSpace[] {
  // A shape with an open side is a room only in a plan that shows doors and windows, too.
  const signed = placed.filter(({ wallIndex }) => !fronts.has(axes[wallIndex]));
  const showsOpenings = signed.length >= SOME_OPENINGS;
  const ways = showsOpenings ? placed : signed;
  const middles = ways.map(({ kind, wallIndex, offset, width }): Way => {
    const wall = axes[wallIndex];
    const middle = along(wall.start, wallDirection(wall), offset + width / 2);
    return { kind, middle, reach: wall.thickness / 2 + 0.1 };
  });
  const withFloor = rooms.filter((room) => !isVoid(room) && !isCavity(room));
  return withFloor.filter((room) => {
    const { polygon, boundary, area } = room;
    if (known.some((p) => pointInPolygon(p, boundary))) return true;
    if (!isNameless(room)) return !isYard(room);
    if (showsOpenings && isGround(room, withFloor, middles)) return false;
    const least = closed.has(polygon) ? LARGEST_SHAFT : SMALLEST_CLOSED;
    const mustOpen = showsOpenings ? area < least : closed.has(polygon);
    // Through a window one looks at a ledge or into a shaft.
    return !mustOpen || middles.some((way) => (way.kind === "door" || area >= SMALLEST_CLOSED) && leadsTo(way, room));
  });
}
