import type { BBox } from "../../geometry/box";
import { angleDiff, segAngle } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { OpeningCluster, PlanSegment } from "../plan/types";
import { along, offsetsFrom, type Stretch, stretchOn, wallAngle, wallDirection, wallLength } from "../walls/measures";
import { unionLength } from "../walls/symbolCover";
import type { WallAxis } from "../walls/wallAxis";
import { stretchesWithLeaves } from "./openLeaves";

/** Metres. */
const NARROWEST = 0.4;
const WIDEST = 6;
/** A wall may look thicker than it is, with its footing or its eaves drawn along it. */
const SHORTEST_JAMB = 0.14;
/** Between the jamb of a window and its panes. */
const FRAME = 0.1;
/** Of the walls that are equally thick: lines that run along so much of them may be their layers. */
const LAYERED = 0.35;
/** Of the lines that are equally deep in them: where so many end at jambs they are panes. */
const PANES = 0.75;
/** Metres by which layers of one kind lie differently deep in walls of one kind. */
const EVEN = 0.01;

interface Lines {
  /** On layers without a role. */
  loose: readonly PlanSegment[];
  /** Of the walls themselves. */
  walls: readonly PlanSegment[];
  /** Whether panes may be among the lines of walls. */
  hasOwnPanes: boolean;
  /** Whether a slanted line may be the leaf of a door. */
  hasOwnLeaves: boolean;
}

/** A line along a wall, in it or on its faces. */
interface LineAlong {
  stretch: Stretch;
  /** Metres to the left of the wall's axis. */
  offset: number;
}

/** A line between the faces of a wall. */
interface Pane extends LineAlong {
  isOwn: boolean;
  ids: readonly number[];
}

/** A line across a wall: its place on the axis, and where it begins and ends to the left of it. */
interface Jamb {
  at: number;
  across: Stretch;
  /** The wall across, round the corner of the house, or a side of a box before it. */
  isCorner?: true;
}

/** Openings drawn into walls whose faces run on: two lines across the wall, and panes or a frame between them. */
export function openingsInWalls(
  walls: readonly WallAxis[],
  { loose, walls: drawn, hasOwnPanes, hasOwnLeaves }: Lines,
  facades: ReadonlySet<number>,
  isTaken: (from: Point, to: Point) => boolean,
): OpeningCluster[] {
  const looseNear = findByPlace(loose, ({ a, b }) => boxOfLine(a, b));
  const drawnNear = findByPlace(drawn, ({ a, b }) => boxOfLine(a, b));
  const linesNear = (area: BBox, reach: number) => [...looseNear(area, reach), ...drawnNear(area, reach)];
  const parts = walls.map((wall, i) => {
    const box = boxOfLine(wall.start, wall.end);
    const near = [
      ...looseNear(box, wall.thickness).map((line) => ({ line, isOwn: false })),
      ...drawnNear(box, wall.thickness).map((line) => ({ line, isOwn: true })),
    ];
    return { wall, ...partsOf(wall, near, facades.has(i)) };
  });
  const isLayer = hasOwnPanes ? layerTest(parts, true) : () => true;
  const isAxis = layerTest(parts, false);
  return parts.flatMap((part) => {
    const { wall, jambs, panes, lines } = part;
    const counted = panes.filter((pane) => endsAtJambs(pane, jambs) && !(pane.isOwn ? isLayer : isAxis)(part, pane));
    const direction = wallDirection(wall);
    const doorways = hasOwnLeaves ? stretchesWithLeaves(wall, placesOf(jambs), linesNear) : [];
    const doors = doorways.flatMap((stretch): OpeningCluster[] => {
      const [from, to] = stretch.map((t) => along(wall.start, direction, t));
      if (isTaken(from, to)) return [];
      const width = stretch[1] - stretch[0];
      return [
        { kind: "door", points: [from, to], arcRadii: [], segLengths: [width], sourceIds: [], jambs: [from, to] },
      ];
    });
    const glazed = likeWindows(stretchesWithPanes(placesOf(jambs), counted), lines).flatMap(
      (stretch): OpeningCluster[] => {
        if (doorways.some((doorway) => common(doorway, stretch) > 0)) return [];
        const width = stretch[1] - stretch[0];
        if (width < NARROWEST || width > WIDEST) return [];
        const [from, to] = stretch.map((t) => along(wall.start, direction, t));
        if (isTaken(from, to)) return [];
        const inside = counted.filter((pane) => common(pane.stretch, stretch) > 0.4 * width);
        // Where windows have their own names, a single line is the axis of a wall, and lines from a corner on its layers.
        const isAtCorner = stretch[0] < wall.thickness || stretch[1] > wallLength(wall) - wall.thickness;
        if (!hasOwnPanes && (inside.length < 2 || isAtCorner)) return [];
        return [
          {
            kind: "window",
            points: [from, to],
            arcRadii: [],
            segLengths: [width],
            sourceIds: inside.flatMap(({ ids }) => ids),
            blockName: "loose",
            jambs: [from, to],
          },
        ];
      },
    );
    return [...doors, ...glazed];
  });
}

/** Where some windows of a wall show a pane between two lines, what has only these two is a pier between them. */
function likeWindows(stretches: readonly Stretch[], lines: readonly LineAlong[]): Stretch[] {
  const places = stretches.map((place) => {
    const along = lines.filter(({ stretch }) => common(stretch, place) > 0.5 * (place[1] - place[0]));
    const offsets = along.map(({ offset }) => offset).sort((p, q) => p - q);
    return { place, offsets: offsets.filter((offset, i) => i === 0 || offset - offsets[i - 1] > EVEN) };
  });
  const paned = places.filter(({ offsets }) => offsets.length > 2);
  const isPier = ([right, left]: readonly number[]) =>
    paned.some(({ offsets }) => offsets.some((offset) => offset > right + EVEN && offset < left - EVEN));
  return places.flatMap(({ place, offsets }) => (offsets.length > 2 || !isPier(offsets) ? [place] : []));
}

interface WallParts {
  wall: WallAxis;
  lines: readonly LineAlong[];
  panes: readonly Pane[];
  jambs: readonly Jamb[];
}

/** Each place once. */
const placesOf = (jambs: readonly Jamb[]): number[] =>
  jambs.flatMap(({ at }, i) => (i === 0 || at - jambs[i - 1].at > 0.03 ? [at] : []));

/**
 * Tells the plaster, the cavity or the axis of a wall from panes: it lies equally deep along many walls that are as
 * thick, and ends at corners. Among the walls' own lines, or among all others.
 */
function layerTest(parts: readonly WallParts[], isOwn: boolean): (part: WallParts, pane: Pane) => boolean {
  const isBetweenJambs = (pane: Pane, { jambs }: WallParts) =>
    endsAtJambs(pane, jambs) && !jambs.some(({ at, isCorner }) => isCorner && pane.stretch.includes(at));
  // A wall that was drawn as a single line has no depth.
  const hasFaces = ({ wall, lines }: WallParts) =>
    lines.some(({ offset }) => Math.abs(Math.abs(offset) - wall.thickness / 2) < 2 * EVEN);
  const walls = parts.filter(hasFaces);
  const runsAlongMany = (thickness: number, aside: number) => {
    const alike = walls.filter(({ wall }) => Math.abs(wall.thickness - thickness) < EVEN);
    const lengthOf = (isCounted: (pane: Pane, part: WallParts) => boolean) =>
      alike.reduce((sum, part) => {
        const asDeep = part.panes.filter(
          (pane) => pane.isOwn === isOwn && Math.abs(Math.abs(pane.offset) - aside) < EVEN,
        );
        return sum + covered(asDeep.filter((pane) => isCounted(pane, part)));
      }, 0);
    const all = lengthOf(() => true);
    return (
      all > LAYERED * alike.reduce((sum, { wall }) => sum + wallLength(wall), 0) &&
      lengthOf(isBetweenJambs) < PANES * all
    );
  };
  // A layer that runs on past a pane, as deep on the other side of the wall, says nothing of it.
  const isOpposite = ({ panes }: WallParts, { stretch: [from, to], offset }: Pane) =>
    panes.some(
      ({ stretch: [p, q], offset: other }) => Math.abs(other + offset) < EVEN && p < from - FRAME && q > to + FRAME,
    );
  const known = new Map<string, boolean>();
  return (part, pane) => {
    const { thickness } = part.wall;
    const aside = Math.abs(pane.offset);
    const key = `${Math.round(thickness / EVEN)} ${Math.round(aside / EVEN)}`;
    const isLayer = known.get(key) ?? runsAlongMany(thickness, aside);
    known.set(key, isLayer);
    return isLayer && !isOpposite(part, pane);
  };
}

const common = (p: Stretch, q: Stretch): number => Math.min(p[1], q[1]) - Math.max(p[0], q[0]);
const covered = (panes: readonly Pane[]): number => unionLength(panes.map(({ stretch }) => stretch));

/**
 * Panes lie between two jambs, if only beyond some mullions; the layers of a wall run past them. The sides of a niche
 * end at its back.
 */
function endsAtJambs({ stretch: [from, to], offset }: Pane, jambs: readonly Jamb[]): boolean {
  const places = jambs.flatMap(({ at, across: [right, left] }) =>
    offset > right + EVEN && offset < left - EVEN ? [at] : [],
  );
  const [first, last] = [from, to].map((end) => places.some((at) => Math.abs(at - end) < FRAME));
  if (first && last) return to - from < WIDEST;
  return (first || last) && !places.some((at) => at > from + FRAME && at < to - FRAME);
}

/**
 * From jamb to jamb where panes fill the way but for the frames. Over mullions they go on, or behind them: the leaves of
 * a sliding door lie side by side.
 */
function stretchesWithPanes(jambs: readonly number[], panes: readonly Pane[]): Stretch[] {
  const found: Stretch[] = [];
  for (let i = 0; i + 1 < jambs.length; i++) {
    const [from, to] = [jambs[i], jambs[i + 1]];
    const between = panes
      .filter(({ stretch: [p, q] }) => q > from + 0.02 && p < to - 0.02)
      .map(({ stretch: [p, q] }): Stretch => [Math.max(p, from), Math.min(q, to)]);
    if (between.length === 0 || unionLength(between) < 0.9 * (to - from) - 2 * FRAME) continue;
    const last = found.at(-1);
    const isMullion = panes.some(({ stretch: [p, q] }) => p < from - 0.02 && q > from + 0.02);
    if (last && last[1] === from && (isMullion || slides(from, panes))) last[1] = to;
    else found.push([from, to]);
  }
  return found;
}

/** Whether one leaf ends where the next one begins, at another depth. */
function slides(at: number, panes: readonly Pane[]): boolean {
  const before = panes.filter(({ stretch }) => Math.abs(stretch[1] - at) < EVEN);
  const after = panes.filter(({ stretch }) => Math.abs(stretch[0] - at) < EVEN);
  return before.length === 1 && after.length === 1 && Math.abs(before[0].offset - after[0].offset) > EVEN;
}

/** What lies in a wall: panes along it, and jambs as places on its axis, in ascending order. */
function partsOf(
  wall: WallAxis,
  near: readonly { line: PlanSegment; isOwn: boolean }[],
  isFacade: boolean,
): { panes: Pane[]; jambs: Jamb[]; lines: LineAlong[] } {
  const half = wall.thickness / 2;
  const length = wallLength(wall);
  const inside: Pane[] = [];
  const lines: LineAlong[] = [];
  const jambs: Jamb[] = [];
  const through: Jamb[] = [];
  for (const { line, isOwn } of near) {
    const long = dist(line.a, line.b);
    const axis = { start: line.a, end: line.b };
    const offsets = offsetsFrom(wall, axis);
    const [offset] = offsets;
    const [right, left] = [Math.min(...offsets), Math.max(...offsets)];
    const stretch = stretchOn(wall, axis);
    if (long < 0.03 || stretch[1] < -0.05 || stretch[0] > length + 0.05) continue;
    const turn = angleDiff(segAngle(line), wallAngle(wall));
    if (Math.max(left, -right) > half + 0.06) {
      if (isFacade && isOwn && turn > 1.5 && right < EVEN - half && left > half - EVEN)
        through.push({ at: (stretch[0] + stretch[1]) / 2, across: [right, left], isCorner: true });
      continue;
    }
    if (turn < 0.03) lines.push({ stretch, offset });
    if (turn < 0.03 && long >= 0.2 && Math.abs(offset) < half - 0.012)
      inside.push({ stretch, offset, isOwn, ids: line.ids });
    if (turn > 1.5 && long >= Math.min(0.45 * wall.thickness, SHORTEST_JAMB))
      jambs.push({ at: (stretch[0] + stretch[1]) / 2, across: [right, left] });
  }
  // A jamb may run on before the wall, as the side of a box or a balcony: both panes end at it.
  const isOfPanes = ({ at }: Jamb) => {
    const ending = inside.filter(({ stretch }) => stretch.some((end) => Math.abs(end - at) < EVEN));
    return ending.some(({ offset }) => Math.abs(offset - ending[0].offset) > EVEN);
  };
  jambs.push(...through.filter(isOfPanes));
  // Round a corner of the house a window goes on: there it ends at the other wall.
  const ends = isFacade && jambs.length > 0 ? [half, length - half] : [];
  const isOpen = (end: number) => !jambs.some(({ at }) => Math.abs(at - end) < FRAME);
  const panes = inside.map((pane): Pane => {
    const [from, to] = pane.stretch;
    if (ends.length === 0 || to < half || from > length - half) return pane;
    return {
      ...pane,
      stretch: [isOpen(from) ? Math.max(half, from) : from, isOpen(to) ? Math.min(length - half, to) : to],
    };
  });
  const corners = ends
    .filter((end) => panes.some(({ stretch }) => stretch.includes(end)))
    .map((at): Jamb => ({ at, across: [-half, half], isCorner: true }));
  const sorted = [...jambs, ...corners].sort((p, q) => p.at - q.at);
  return { panes, lines, jambs: sorted };
}
