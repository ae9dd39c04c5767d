import { type Building, drawBuildings, type Opening, type Room } from "./drawRooms";

const [OUTER, PARTY, INNER] = [0.25, 0.2, 0.1];
const CORRIDOR = 1.8;

const [FLAT_WIDTH, FLAT_DEPTH] = [9, 8];
const FLATS_IN_ROW = 10;
const STREET = 12;

/** Between the wall axes, seen from the street. */
const FLAT_ROOMS: [name: string, x0: number, y0: number, x1: number, y1: number][] = [
  ["ΣΑΛΟΝΙ", 0, 0, 5, 5],
  ["ΥΠΝΟΔΩΜΑΤΙΟ", 5, 0, 9, 5],
  ["ΚΟΥΖΙΝΑ", 0, 5, 3, 8],
  ["ΧΩΛ", 3, 5, 6.4, 8],
  ["ΛΟΥΤΡΟ", 6.4, 5, 9, 8],
];
const FLAT_OPENINGS: [kind: Opening["kind"], axis: 0 | 1, x: number, y: number, width: number][] = [
  ["window", 0, 1.4, 0, 2.2],
  ["window", 0, 6.3, 0, 1.4],
  ["door", 0, 3.6, 5, 0.9],
  ["door", 0, 5.2, 5, 0.9],
  ["door", 1, 3, 6.1, 0.8],
  ["door", 1, 6.4, 6.1, 0.8],
  ["door", 0, 4.2, 8, 1],
];

/** Long houses in rows, with ten flats of five rooms on either side of a corridor: seven openings to five rooms. */
export const housingEstate = (houses: number): string =>
  drawBuildings(Array.from({ length: houses }, (_, i) => house(i * (2 * FLAT_DEPTH + CORRIDOR + STREET))));

type Wing = Pick<Building, "rooms" | "openings">;

function house(y: number): Building {
  const width = FLATS_IN_ROW * FLAT_WIDTH;
  const top = y + 2 * FLAT_DEPTH + CORRIDOR;
  const corridor = corridorBetween(y + FLAT_DEPTH, top - FLAT_DEPTH, width);
  const flats = Array.from({ length: FLATS_IN_ROW }, (_, i) => [flat(i, y, 1), flat(i, top, -1)]).flat();
  const wings = [corridor, ...flats];
  return {
    from: [0, y],
    to: [width, top],
    outerWall: OUTER,
    rooms: wings.flatMap(({ rooms }) => rooms),
    openings: wings.flatMap(({ openings }) => openings),
  };
}

/** Through the whole building, with a door at either end. */
const corridorBetween = (y0: number, y1: number, width: number): Wing => ({
  rooms: [{ name: "ΔΙΑΔΡΟΜΟΣ", from: [0, y0], to: [width, y1], walls: [PARTY, OUTER, PARTY, OUTER] }],
  openings: [0, width].map((x) => ({ kind: "door", at: [x, y0 + 0.4], axis: 1, width: 1, thickness: OUTER })),
});

/** `street` is the y of its outer wall, from which the flat reaches up (1) or down (-1). */
function flat(index: number, street: number, up: 1 | -1): Wing {
  const left = index * FLAT_WIDTH;
  const isEnd = (x: number) => left + x === 0 || left + x === FLATS_IN_ROW * FLAT_WIDTH;
  const uprightWall = (x: number) => (isEnd(x) ? OUTER : x === 0 || x === FLAT_WIDTH ? PARTY : INNER);
  const levelWall = (y: number) => (y === 0 ? OUTER : y === FLAT_DEPTH ? PARTY : INNER);
  return {
    rooms: FLAT_ROOMS.map(([name, x0, y0, x1, y1]): Room => {
      const [below, above] = up === 1 ? [y0, y1] : [y1, y0];
      return {
        name,
        from: [left + x0, street + up * below],
        to: [left + x1, street + up * above],
        walls: [levelWall(below), uprightWall(x1), levelWall(above), uprightWall(x0)],
      };
    }),
    openings: FLAT_OPENINGS.map(([kind, axis, x, y, width]): Opening => {
      const start = axis === 1 && up === -1 ? y + width : y;
      const thickness = axis === 0 ? levelWall(y) : uprightWall(x);
      return { kind, axis, width, thickness, at: [left + x, street + up * start] };
    }),
  };
}

const [OFFICE_WIDTH, OFFICE_DEPTH] = [3.6, 5];

/** One floor under one roof: rows of offices on both sides of each corridor, back to back with those of the next one. */
export function officeFloor(corridors: number, officesInRow: number): string {
  const width = officesInRow * OFFICE_WIDTH;
  const pitch = 2 * OFFICE_DEPTH + CORRIDOR;
  const depth = corridors * pitch;
  const wings = Array.from({ length: corridors }, (_, i) => {
    const [y0, y1] = [i * pitch + OFFICE_DEPTH, i * pitch + OFFICE_DEPTH + CORRIDOR];
    const corridor = corridorBetween(y0, y1, width);
    return [
      corridor,
      officeRow(officesInRow, y0, i * pitch, depth),
      officeRow(officesInRow, y1, (i + 1) * pitch, depth),
    ];
  }).flat();
  return drawBuildings([
    {
      from: [0, 0],
      to: [width, depth],
      outerWall: OUTER,
      rooms: wings.flatMap(({ rooms }) => rooms),
      openings: wings.flatMap(({ openings }) => openings),
    },
  ]);
}

/** Each office has a door to the corridor, and a window where its back is a front of the building. */
function officeRow(offices: number, corridor: number, back: number, depth: number): Wing {
  const isFront = back === 0 || back === depth;
  const backWall = isFront ? OUTER : INNER;
  const [y0, y1] = [Math.min(corridor, back), Math.max(corridor, back)];
  const [below, above] = corridor > back ? [backWall, PARTY] : [PARTY, backWall];
  const places = Array.from({ length: offices }, (_, i) => i * OFFICE_WIDTH);
  return {
    rooms: places.map((x, i) => ({
      name: "ΓΡΑΦΕΙΟ",
      from: [x, y0],
      to: [x + OFFICE_WIDTH, y1],
      walls: [below, i === offices - 1 ? OUTER : INNER, above, i === 0 ? OUTER : INNER],
    })),
    openings: places.flatMap((x): Opening[] => [
      { kind: "door", at: [x + 0.6, corridor], axis: 0, width: 0.9, thickness: PARTY },
      ...(isFront ? [windowAt(x + 0.6, back)] : []),
    ]),
  };
}

const windowAt = (x: number, y: number): Opening => ({
  kind: "window",
  at: [x, y],
  axis: 0,
  width: 2.4,
  thickness: OUTER,
});
