import type { ImportedMesh } from "../bim/model";
import { round } from "../geometry/vector";
import { buffersOf, type Triangles } from "./meshBuffers";

/** The floors of a building that is known only by its faces. */
export interface MeshLevels {
  /** Heights of the floors in metres, ascending; at least one. */
  floors: number[];
  /** Of each storey, up to the next floor. */
  heights: number[];
  candidates: LevelCandidate[];
  footprintArea: number;
  /** For the user. */
  notes: string[];
}

interface LevelCandidate {
  z: number;
  /** m² of faces that look up, of upright faces at the height of walls above, and of all level faces. */
  upArea: number;
  vertArea: number;
  anyArea: number;
}

const STOREY_GAP = 2.2;

/** Metres from a ceiling to the top of the roof on it. */
const ROOF_SLAB = 0.5;

export interface LevelOptions {
  /** Of a storey that nothing tells the height of; metres. */
  defaultHeight?: number;
  /** Metres between two floors; nearer ones are galleries and landings. */
  minStoreyGap?: number;
}

export const detectLevelsOfImported = (
  imported: readonly ImportedMesh[],
  footprintArea: number,
  options?: LevelOptions,
): MeshLevels =>
  detectLevels(
    imported.map((mesh) => buffersOf(mesh)),
    footprintArea,
    options,
  );

/** `footprintArea`: m² of the box around the plan, which tells a floor from a table. */
export function detectLevels(
  meshes: readonly Triangles[],
  footprintArea: number,
  { defaultHeight = 3, minStoreyGap = STOREY_GAP }: LevelOptions = {},
): MeshLevels {
  const faces = sumFaces(meshes);
  const { walls, zMin } = faces;
  if (zMin === Number.POSITIVE_INFINITY) {
    return { floors: [0], heights: [defaultHeight], candidates: [], footprintArea, notes: ["χωρίς γεωμετρία"] };
  }
  const level = clustersOf(faces.level);
  const up = clustersOf(faces.up, COVERED);
  const candidates = up
    .filter(({ area }) => area >= Math.max(2, 0.12 * footprintArea))
    .map(({ z, area }): LevelCandidate => {
      const anyArea = level.find((other) => Math.abs(other.z - z) <= 0.3)?.area ?? area;
      return { z, upArea: area, vertArea: wallArea(walls, z), anyArea };
    });
  const notes: string[] = [];
  let floors = floorsAmong(candidates, minStoreyGap);
  if (floors.length === 0) {
    notes.push("δεν βρέθηκαν επιφάνειες δαπέδου — στάθμη από τη βάση των τοίχων");
    floors = floorsOfWalls(faces, defaultHeight);
  } else if (floors[0] - faces.foot >= minStoreyGap && wallArea(walls, faces.foot) >= leastWalls(candidates)) {
    // It stands right on its land.
    floors.unshift(faces.foot);
  }
  const top = floors[floors.length - 1];
  const roof = level
    .filter(({ z, area }) => z >= top + minStoreyGap && z <= top + 6 && area >= Math.max(2, 0.08 * footprintArea))
    .reduce<Cluster | null>((best, one) => (best && best.area >= one.area ? best : one), null);
  // Storeys count from floor to floor: to the top of a flat roof, not to the ceiling under it.
  const slab = roof && up.findLast(({ z, area }) => Math.abs(z - roof.z) <= ROOF_SLAB && area >= 0.3 * roof.area);
  const heights = floors.map((z, i) => round((floors[i + 1] ?? slab?.z ?? roof?.z ?? top + defaultHeight) - z, 2));
  floors = floors.map((z) => round(z, 2));
  return {
    floors,
    heights,
    candidates: candidates.map(({ z, upArea, vertArea, anyArea }) => ({
      z: round(z, 2),
      upArea: round(upArea, 1),
      vertArea: round(vertArea, 1),
      anyArea: round(anyArea, 1),
    })),
    footprintArea,
    notes: [...notes, noteOf(floors, heights)],
  };
}

/** With the heights on which rooms are known to stand, as under a pitched roof, where there are few walls. */
export function withRoomLevels(
  levels: MeshLevels,
  rooms: readonly { elevation: number; height: number }[],
): MeshLevels {
  const floors = [...levels.floors];
  for (const { elevation } of rooms) {
    if (floors.every((z) => Math.abs(z - elevation) >= STOREY_GAP)) floors.push(elevation);
  }
  if (floors.length === levels.floors.length) return levels;
  floors.sort((a, b) => a - b);
  const heights = floors.map((z, i) => {
    const own = levels.heights[levels.floors.indexOf(z)] ?? rooms.find(({ elevation }) => elevation === z)?.height ?? 0;
    return round((floors[i + 1] ?? z + own) - z, 2);
  });
  return { ...levels, floors, heights, notes: [...levels.notes.slice(0, -1), noteOf(floors, heights)] };
}

function noteOf(floors: readonly number[], heights: readonly number[]): string {
  const each = floors.map((z, i) => `${z >= 0 ? "+" : ""}${z.toFixed(2)} m, ύψος ${heights[i].toFixed(2)} m`);
  const noun = floors.length === 1 ? "όροφος" : "όροφοι";
  return `${floors.length} ${noun} από τις στάθμες δαπέδου (${each.join("; ")})`;
}

/** By height, in steps of 5 cm for level faces and of 10 cm for upright ones; m². */
interface FaceSums {
  up: Map<number, LevelFaces>;
  level: Map<number, LevelFaces>;
  walls: Map<number, number>;
  /** The lowest point of an upright face, and the lowest and highest of all. */
  foot: number;
  zMin: number;
  zMax: number;
}

interface LevelFaces {
  area: number;
  /** The sum of area × height, which tells where they lie exactly. */
  moment: number;
}

const LEVEL_STEPS = 20;
const WALL_STEPS = 10;
/** Metres that a level face may rise. */
const FLAT = 0.03;

function sumFaces(meshes: readonly Triangles[]): FaceSums {
  const sums: FaceSums = {
    up: new Map(),
    level: new Map(),
    walls: new Map(),
    foot: Number.POSITIVE_INFINITY,
    zMin: Number.POSITIVE_INFINITY,
    zMax: Number.NEGATIVE_INFINITY,
  };
  for (const { positions: p, indices } of meshes) {
    for (let i = 0; i + 2 < indices.length; i += 3) {
      const a = 3 * indices[i];
      const b = 3 * indices[i + 1];
      const c = 3 * indices[i + 2];
      const ux = p[b] - p[a];
      const uy = p[b + 1] - p[a + 1];
      const uz = p[b + 2] - p[a + 2];
      const vx = p[c] - p[a];
      const vy = p[c + 1] - p[a + 1];
      const vz = p[c + 2] - p[a + 2];
      const nx = uy * vz - uz * vy;
      const ny = uz * vx - ux * vz;
      const nz = ux * vy - uy * vx;
      const length = Math.sqrt(nx * nx + ny * ny + nz * nz);
      if (!(length > 0)) continue;
      const bottom = Math.min(p[a + 2], p[b + 2], p[c + 2]);
      sums.zMin = Math.min(sums.zMin, bottom);
      sums.zMax = Math.max(sums.zMax, p[a + 2], p[b + 2], p[c + 2]);
      const centre = (p[a + 2] + p[b + 2] + p[c + 2]) / 3;
      if (Math.abs(nz) > 0.9 * length && Math.abs(uz) <= FLAT && Math.abs(vz) <= FLAT) {
        const bin = Math.round(centre * LEVEL_STEPS);
        addLevel(sums.level, bin, length / 2, centre);
        if (nz > 0) addLevel(sums.up, bin, length / 2, centre);
      } else if (Math.abs(nz) < 0.3 * length) {
        const bin = Math.round(centre * WALL_STEPS);
        sums.walls.set(bin, (sums.walls.get(bin) ?? 0) + length / 2);
        sums.foot = Math.min(sums.foot, bottom);
      }
    }
  }
  return sums;
}

function addLevel(sums: Map<number, LevelFaces>, bin: number, area: number, z: number): void {
  const known = sums.get(bin);
  if (!known) {
    sums.set(bin, { area, moment: area * z });
    return;
  }
  known.area += area;
  known.moment += area * z;
}

interface Cluster {
  z: number;
  area: number;
}

/** Steps of 5 cm that one floor may fill. */
const THICKNESS = 5;

/** Share that a floor covers, between its walls, of the slabs and layers under it. */
const COVERED = 0.3;

/**
 * Faces of nearly one height, at the height of most of them: wall tops under a floor don't pull it down. Higher ones of at
 * least `share` of these count as well as they.
 */
function clustersOf(sums: ReadonlyMap<number, LevelFaces>, share = 1): Cluster[] {
  const clusters: (Cluster & { first: number; most: number })[] = [];
  for (const [bin, { area, moment }] of [...sums].sort(([a], [b]) => a - b)) {
    const z = moment / area;
    const last = clusters[clusters.length - 1];
    if (!last || bin - last.first > THICKNESS) {
      clusters.push({ first: bin, most: area, z, area });
      continue;
    }
    last.area += area;
    if (area > share * last.most) {
      last.most = Math.max(last.most, area);
      last.z = z;
    }
  }
  return clusters;
}

/** m² of upright faces where the walls of a storey on this floor stand. */
function wallArea(walls: ReadonlyMap<number, number>, floor: number): number {
  let sum = 0;
  for (const [bin, area] of walls) {
    const above = bin / WALL_STEPS - floor;
    if (above >= 0.4 - 1e-9 && above <= 2.2 + 1e-9) sum += area;
  }
  return sum;
}

const enoughWalls = (most: number) => Math.max(4, 0.3 * most);
const leastWalls = (candidates: readonly LevelCandidate[]) =>
  enoughWalls(candidates.reduce((most, { vertArea }) => Math.max(most, vertArea), 0));

/** The levels that walls stand on; of two that are too near each other the larger one. */
function floorsAmong(candidates: readonly LevelCandidate[], minStoreyGap: number): number[] {
  const least = leastWalls(candidates);
  const floors: LevelCandidate[] = [];
  for (const candidate of candidates.filter(({ vertArea }) => vertArea >= least)) {
    const last = floors[floors.length - 1];
    if (!last || candidate.z - last.z >= minStoreyGap) floors.push(candidate);
    else if (candidate.upArea > last.upArea) floors[floors.length - 1] = candidate;
  }
  return floors.map(({ z }) => z);
}

/** Where a model has no floors: from the foot of its walls up, as long as there are walls. */
function floorsOfWalls({ walls, foot, zMin, zMax }: FaceSums, storeyHeight: number): number[] {
  const base = walls.size > 0 ? foot : zMin;
  const floors = [base];
  const least = enoughWalls(wallArea(walls, base));
  for (let z = base + storeyHeight; z + 1.5 < zMax && wallArea(walls, z) >= least; z += storeyHeight) floors.push(z);
  return floors;
}
