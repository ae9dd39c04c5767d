import { angleDiff, projParam, segAngle } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { OpeningCluster, PlanSegment } from "../plan/types";
import { along, offsetsFrom, type Stretch, wallAngle, wallDirection, wallLength } from "../walls/measures";
import { unionLength } from "../walls/symbolCover";
import type { WallAxis } from "../walls/wallAxis";

const NARROWEST = 0.4;
const WIDEST = 3;

/**
 * Openings drawn into walls whose faces run on: two lines across the wall, and panes or a frame between them. `loose`
 * are lines without a role, `drawn` those of the walls themselves.
 */
export function openingsInWalls(
  walls: readonly WallAxis[],
  loose: readonly PlanSegment[],
  drawn: readonly PlanSegment[],
  exterior: ReadonlySet<number>,
  isTaken: (from: Point, to: Point) => boolean,
  hasOwnPanes: boolean,
): OpeningCluster[] {
  const looseNear = findByPlace(loose, ({ a, b }) => boxOfLine(a, b));
  const drawnNear = findByPlace(drawn, ({ a, b }) => boxOfLine(a, b));
  const perWall = walls.map((wall, index) => {
    const box = boxOfLine(wall.start, wall.end);
    const near = [
      ...looseNear(box, wall.thickness).map((line) => ({ line, own: false })),
      ...drawnNear(box, wall.thickness).map((line) => ({ line, own: true })),
    ];
    return { wall, ...partsOf(wall, near, exterior.has(index)) };
  });
  // A wall drawn in layers has lines inside all along.
  const total = walls.reduce((sum, wall) => sum + wallLength(wall), 0);
  const layered =
    !hasOwnPanes ||
    perWall.reduce((sum, { panes }) => sum + unionLength(panes.filter((p) => p.own).map((p) => p.stretch)), 0) >
      0.35 * total;
  return perWall.flatMap(({ wall, jambs, panes }, index): OpeningCluster[] => {
    const counted = panes.filter((pane) => !pane.own || !layered);
    if (counted.length === 0 || jambs.length < 2) return [];
    const runs: Stretch[] = [];
    for (let i = 0; i + 1 < jambs.length; i++) {
      const [from, to] = [jambs[i], jambs[i + 1]];
      const width = to - from;
      const between = counted.flatMap(({ stretch: [p, q] }): Stretch[] =>
        q > from + 0.02 && p < to - 0.02 ? [[Math.max(p, from), Math.min(q, to)]] : [],
      );
      if (unionLength(between) < 0.6 * width) continue;
      const last = runs.at(-1);
      if (last && last[1] === from) last[1] = to;
      else runs.push([from, to]);
    }
    const direction = wallDirection(wall);
    return runs.flatMap(([from, to]) => {
      const width = to - from;
      if (width < NARROWEST || width > WIDEST || wallLength(wall) - width < wall.thickness) return [];
      // Panes end at the jambs.
      if (
        counted.some(
          ({ stretch: [p, q] }) => Math.min(q, to) - Math.max(p, from) > 0.1 && (p < from - 0.3 || q > to + 0.3),
        )
      )
        return [];
      const points = [along(wall.start, direction, from), along(wall.start, direction, to)];
      if (isTaken(points[0], points[1])) return [];
      const inside = counted.filter(({ stretch: [p, q] }) => Math.min(q, to) - Math.max(p, from) > 0.5 * width);
      const isGlazed = exterior.has(index) || inside.length > 1;
      return [
        {
          kind: isGlazed ? ("window" as const) : ("door" as const),
          points,
          arcRadii: [],
          segLengths: [width],
          sourceIds: isGlazed ? inside.flatMap(({ ids }) => ids) : [],
          blockName: "loose",
          jambs: [points[0], points[1]] as [Point, Point],
        },
      ];
    });
  });
}

function partsOf(wall: WallAxis, near: readonly { line: PlanSegment; own: boolean }[], isOuter: boolean) {
  const angle = wallAngle(wall);
  const half = wall.thickness / 2;
  const length = wallLength(wall);
  const panes: { stretch: Stretch; own: boolean; ids: readonly number[] }[] = [];
  const jambs: number[] = [];
  for (const { line, own } of near) {
    const { a, b } = line;
    const long = dist(a, b);
    if (long < 0.03) continue;
    const [p, q] = offsetsFrom(wall, { start: a, end: b });
    if (Math.max(Math.abs(p), Math.abs(q)) > half + 0.06) continue;
    const turn = angleDiff(segAngle(line), angle);
    const s = [projParam(wall.start, wall.end, a), projParam(wall.start, wall.end, b)].sort((v, w) => v - w) as Stretch;
    if (s[1] < -0.05 || s[0] > length + 0.05) continue;
    if (turn < 0.03) {
      if (long < 0.2 || Math.abs(p) > half + 0.02) continue;
      if (Math.abs(p) < half - 0.012) panes.push({ stretch: s, own, ids: line.ids });
    } else if (turn > 1.5 && long >= 0.45 * wall.thickness) jambs.push((s[0] + s[1]) / 2);
  }
  // Round a corner of the house a window goes on: there it ends at the other wall.
  const reaches = (end: number, side: 0 | 1) =>
    isOuter && jambs.length > 0 && panes.some(({ stretch }) => Math.abs(stretch[side] - end) < half + 0.02);
  const corners = [...(reaches(0, 0) ? [half] : []), ...(reaches(length, 1) ? [length - half] : [])];
  jambs.push(...corners);
  jambs.sort((v, w) => v - w);
  return { panes, jambs: jambs.filter((v, i) => i === 0 || v - jambs[i - 1] > 0.03) };
}
