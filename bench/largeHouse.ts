import { bimOf, spaceOf, wallOf } from "../src/shared/bim/fixtures/bimOf";
import type { BimModel, Furniture, Opening, Slab, Space, Wall } from "../src/shared/bim/model";

const STOREYS = 5;
const [COLUMNS, ROWS] = [7, 5];
const ROOM = 4;
const KINDS = ["bed", "wardrobe", "table", "sofa", "kitchen", "chair", "desk", "basin", "shelf", "armchair"];

/** A house of 5 storeys with 35 furnished rooms each: 410 walls, 250 openings and 500 pieces of furniture. */
export function largeHouse(): BimModel {
  const storeys = Array.from({ length: STOREYS }, (_, index) => ({
    index,
    name: `${index}`,
    elevation: 3 * index,
    height: 3,
  }));
  const floors = storeys.map(({ index }) => storeyOf(index));
  const [width, depth] = [COLUMNS * ROOM, ROWS * ROOM];
  return bimOf({
    storeys,
    walls: floors.flatMap((floor) => floor.walls),
    openings: floors.flatMap((floor) => floor.openings),
    spaces: floors.flatMap((floor) => floor.spaces),
    furniture: floors.flatMap((floor) => floor.furniture),
    slabs: [...storeys.map(({ index }) => index), STOREYS].map((storey) => slabOf(storey, width, depth)),
    bbox: { minX: 0, minY: 0, maxX: width, maxY: depth },
    bbox3: { min: [0, 0, -0.3], max: [width, depth, 3 * STOREYS + 0.2] },
  });
}

function storeyOf(storey: number) {
  const elevation = 3 * storey;
  const walls: Wall[] = [];
  const openings: Opening[] = [];
  const spaces: Space[] = [];
  const furniture: Furniture[] = [];
  const addWall = (x: number, y: number, dx: number, dy: number, isExterior: boolean, opening?: Opening["kind"]) => {
    const id = `W${storey}-${walls.length}`;
    const start = `${x * ROOM} ${y * ROOM}`;
    const end = `${(x + dx) * ROOM} ${(y + dy) * ROOM}`;
    const thickness = isExterior ? 0.25 : 0.1;
    const extension = { startExt: thickness / 2, endExt: thickness / 2 };
    walls.push(wallOf(`${start}, ${end}`, { id, storey, elevation, thickness, isExterior, ...extension }));
    if (!opening) return;
    openings.push({
      id: `O${storey}-${openings.length}`,
      kind: opening,
      wallId: id,
      offset: 1,
      width: opening === "door" ? 0.9 : 1.6,
      sill: opening === "door" ? 0 : 0.9,
      height: opening === "door" ? 2.1 : 1.3,
      center: [x * ROOM + 1.5 * dx, y * ROOM + 1.5 * dy],
      sourceIds: [],
    });
  };

  for (let y = 0; y <= ROWS; y++) {
    for (let x = 0; x < COLUMNS; x++) {
      const isExterior = y === 0 || y === ROWS;
      addWall(x, y, 1, 0, isExterior, isExterior ? "window" : "door");
    }
  }
  for (let y = 0; y < ROWS; y++) {
    for (let x = 0; x <= COLUMNS; x++) {
      const isExterior = x === 0 || x === COLUMNS;
      const opening = openings.length < 50 && !isExterior ? "door" : undefined;
      addWall(x, y, 0, 1, isExterior, opening);
    }
  }
  for (let room = 0; room < COLUMNS * ROWS; room++) {
    const x = (room % COLUMNS) * ROOM;
    const y = Math.floor(room / COLUMNS) * ROOM;
    const ring = `${x} ${y}, ${x + ROOM} ${y}, ${x + ROOM} ${y + ROOM}, ${x} ${y + ROOM}`;
    const id = `S${storey}-${room}`;
    spaces.push(spaceOf(`Χώρος ${room}`, ring, { id, storey, elevation, centroid: [x + 2, y + 2] }));
    for (let piece = 0; piece < 3 && furniture.length < 100; piece++) {
      const [left, low] = [x + 0.3 + piece * 1.1, y + 0.3];
      furniture.push({
        id: `F${storey}-${furniture.length}`,
        storey,
        name: "",
        kind: KINDS[furniture.length % KINDS.length],
        bbox: { minX: left, minY: low, maxX: left + 0.9, maxY: low + 2 },
        rotation: 0,
        elevation,
        height: 0.9,
      });
    }
  }
  return { walls, openings, spaces, furniture };
}

const slabOf = (storey: number, width: number, depth: number): Slab => ({
  id: `SL${storey}`,
  storey,
  polygon: [
    [
      [0, 0],
      [width, 0],
      [width, depth],
      [0, depth],
    ],
  ],
  thickness: 0.2,
  elevation: 3 * storey,
  kind: storey === STOREYS ? "roof" : "floor",
});
