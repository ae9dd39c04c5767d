import { arc, dxf, line, polyline, text } from "../src/shared/dxf/fixtures/drawing";
import type { Point } from "../src/shared/geometry/vector";

/** A rectangular room between the axes of its walls. Metres. */
export interface Room {
  name: string;
  from: Point;
  to: Point;
  /** The thickness of the walls below, to the right, above and to the left. */
  walls: Sides;
}

type Sides = [below: number, right: number, above: number, left: number];

export interface Opening {
  kind: "door" | "window";
  /** Where it begins, on the axis of its wall. */
  at: Point;
  /** The axis along which its wall runs: 0 for x, 1 for y. */
  axis: 0 | 1;
  width: number;
  /** Of the wall. */
  thickness: number;
}

/** A rectangular building: its outline runs on the axes of the outer walls. */
export interface Building {
  from: Point;
  to: Point;
  outerWall: number;
  rooms: Room[];
  openings: Opening[];
}

/** Draws buildings as architects do: wall faces room by room, broken at the openings, and symbols on their own layers. */
export const drawBuildings = (buildings: readonly Building[]): string =>
  dxf({
    units: 6,
    layers: ["WALLS", "DOORS", "WINDOWS", "TEXT", "FURNITURE"],
    entities: buildings.flatMap((building) => [
      ...outline(building),
      ...building.rooms.flatMap((room) => drawRoom(room, building.openings)),
      ...building.openings.flatMap(drawOpening),
    ]),
  });

const outline = ({ from, to, outerWall, openings }: Building): string[] =>
  facesOf(from, to, [-outerWall, -outerWall, -outerWall, -outerWall], openings);

function drawRoom({ name, from, to, walls }: Room, openings: readonly Opening[]): string[] {
  const [x, y] = [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2];
  const area = (to[0] - from[0]) * (to[1] - from[1]);
  return [
    ...facesOf(from, to, walls, openings),
    text(name, `${x} ${y}`, "TEXT"),
    text(`${area.toFixed(2)} m²`, `${x} ${y - 0.3}`, "TEXT"),
    polyline(`${x} ${y + 0.4}, ${x + 0.8} ${y + 0.4}, ${x + 0.8} ${y + 1}, ${x} ${y + 1}`, "FURNITURE", {
      closed: true,
    }),
  ];
}

/** The four faces of a rectangle, each half a wall inside its axis; outside it for a thickness below 0. */
function facesOf(from: Point, to: Point, [below, right, above, left]: Sides, openings: readonly Opening[]): string[] {
  const [x0, x1] = [from[0] + left / 2, to[0] - right / 2];
  const [y0, y1] = [from[1] + below / 2, to[1] - above / 2];
  return [
    ...face(0, from[1], y0, x0, x1, openings),
    ...face(0, to[1], y1, x0, x1, openings),
    ...face(1, from[0], x0, y0, y1, openings),
    ...face(1, to[0], x1, y0, y1, openings),
  ];
}

/** One face at `at`, of the wall whose axis lies at `wallAt`, from one opening to the next. */
function face(
  axis: 0 | 1,
  wallAt: number,
  at: number,
  from: number,
  to: number,
  openings: readonly Opening[],
): string[] {
  const across = 1 - axis;
  const inFace = openings
    .filter((opening) => opening.axis === axis && Math.abs(opening.at[across] - wallAt) < 1e-6)
    .filter((opening) => opening.at[axis] > from && opening.at[axis] < to)
    .sort((a, b) => a.at[axis] - b.at[axis]);
  const starts = [from, ...inFace.map((opening) => opening.at[axis] + opening.width)];
  const ends = [...inFace.map((opening) => opening.at[axis]), to];
  return starts.map((start, i) =>
    line(axis === 0 ? `${start} ${at}, ${ends[i]} ${at}` : `${at} ${start}, ${at} ${ends[i]}`, "WALLS"),
  );
}

function drawOpening({ kind, at, axis, width, thickness }: Opening): string[] {
  const place = (along: number, across: number) =>
    axis === 0 ? `${at[0] + along} ${at[1] + across}` : `${at[0] + across} ${at[1] + along}`;
  const half = thickness / 2;
  const jambs = [0, width].map((along) => line(`${place(along, -half)}, ${place(along, half)}`, "WALLS"));
  if (kind === "door") {
    const leaf = line(`${place(0, half)}, ${place(0, half + width)}`, "DOORS");
    return [...jambs, leaf, arc(place(0, half), width, 0, 90, "DOORS")];
  }
  const frame = [place(0, -half), place(width, -half), place(width, half), place(0, half)].join(",");
  return [
    ...jambs,
    polyline(frame, "WINDOWS", { closed: true }),
    line(`${place(0, 0)}, ${place(width, 0)}`, "WINDOWS"),
  ];
}
