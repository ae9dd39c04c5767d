import { bboxOfPoints } from "../../geometry/box";
import { pointInPolygon, type Ring } from "../../geometry/polygon";
import { distPointSeg } from "../../geometry/segment";
import { dist, mul, perp } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { ringEdges } from "../geometry/ringEdges";
import { distToPolygon } from "../spaces";
import { along, distToWall, wallDirection } from "../walls/measures";
import { type WallAxis, wallPolygon } from "../walls/wallAxis";
import type { RoomOutline } from "./aroundRooms";

/** Metres between the places that are looked at. */
const STEP = 0.05;
/** Metres. A narrower gap is closed by the walls beside it, a wider one may be an entrance. */
const [NARROWEST, WIDEST] = [0.1, 1.5];
/** Metres between the axis of an outer wall and the outline. */
const NEAR_OUTLINE = 0.4;
/** Metres from the axis of a wall into the room beyond it. */
const BEYOND = 0.25;

/**
 * Short walls that the drawing lacks: where the outline of a closed room runs along the facade and stands on no wall, one
 * would look into the room from the street.
 */
export function missingWalls(
  rooms: readonly RoomOutline[],
  axes: readonly WallAxis[],
  columns: readonly Ring[],
  outlines: readonly Ring[],
): WallAxis[] {
  const sidesNear = findByPlace(outlines.flatMap(ringEdges), ({ a, b }) => boxOfLine(a, b));
  const solidsNear = findByPlace(axes.map(wallPolygon), bboxOfPoints);
  return rooms.flatMap((room) =>
    ringEdges(room.boundary).flatMap(({ a: start, b: end }) => {
      // Most edges run within the house.
      const facade = sidesNear(boxOfLine(start, end), NEAR_OUTLINE);
      if (facade.length === 0) return [];
      const length = dist(start, end);
      const direction = wallDirection({ start, end });
      // The room lies on the left.
      const outward = mul(perp(direction), -1);
      const isOpen = (t: number) => {
        const p = along(start, direction, t);
        return (
          facade.some(({ a, b }) => distPointSeg(p, a, b) < NEAR_OUTLINE) &&
          !solidsNear(boxOfLine(p), STEP).some((solid) => distToPolygon(p, solid) < STEP / 2) &&
          !rooms.some(({ boundary }) => pointInPolygon(along(p, outward, BEYOND), boundary))
        );
      };
      // Beside a column in a gap there may still be a slit.
      const isFilled = ([from, to]: Run) =>
        runsOf((t) => !columns.some((column) => pointInPolygon(along(start, direction, from + t), column)), to - from)
          .length === 0;
      return runsOf(isOpen, length)
        .filter((run) => run[1] - run[0] >= NARROWEST && run[1] - run[0] <= WIDEST && !isFilled(run))
        .map(([from, to]): WallAxis => {
          const ends = { start: along(start, direction, from - STEP), end: along(start, direction, to + STEP) };
          const beside = axes.toSorted((p, q) => distToWall(ends.start, p) - distToWall(ends.start, q))[0];
          return { ...ends, thickness: beside.thickness, ids: [], partition: false, startExt: 0, endExt: 0 };
        });
    }),
  );
}

type Run = [from: number, to: number];

/** The stretches of a line on which something holds. */
function runsOf(holds: (t: number) => boolean, length: number): Run[] {
  const runs: Run[] = [];
  const steps = Math.ceil(length / STEP);
  for (let i = 0; i < steps; i++) {
    if (!holds(((i + 0.5) * length) / steps)) continue;
    const [from, to] = [(i * length) / steps, ((i + 1) * length) / steps];
    const last = runs.at(-1);
    if (last && last[1] > from - 1e-6) last[1] = to;
    else runs.push([from, to]);
  }
  return runs;
}
