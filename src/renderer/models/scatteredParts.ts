import { meshBounds } from "../../shared/geometry/triMesh";
import type { RawMesh } from "./rawMeshes";

/** How many steps a mesh's longest side is told apart in: things that stand nearer to each other are one. */
const STEPS = 64;

/**
 * What of a mesh stands apart from the rest of it, seen along `up`: all trees of a garden may be one mesh, or a house's
 * doors with its fence, where a program joins what has one material. More than `most` parts stay together.
 */
export function scatteredParts(mesh: RawMesh, up: number, most: number): RawMesh[] {
  const { positions, indices } = mesh;
  const { min, max } = meshBounds(mesh)!;
  const [a, b] = [0, 1, 2].filter((axis) => axis !== up);
  const step = Math.max(max[a] - min[a], max[b] - min[b]) / STEPS || 1;
  const cells = Uint16Array.from({ length: positions.length / 3 }, (_, vertex) => {
    const [x, y] = [a, b].map((axis) => Math.floor((positions[3 * vertex + axis] - min[axis]) / step));
    return x * ROW + y;
  });
  const together = Uint16Array.from({ length: ROW * ROW }, (_, cell) => cell);
  const first = (cell: number): number => {
    let at = cell;
    while (together[at] !== at) at = together[at] = together[together[at]];
    return at;
  };
  const join = (one: number, other: number) => {
    together[first(one)] = first(other);
  };
  const taken = new Set<number>();
  for (let i = 0; i < indices.length; i += 3) {
    const cell = cells[indices[i]];
    taken.add(cell);
    for (const k of [1, 2]) {
      taken.add(cells[indices[i + k]]);
      join(cell, cells[indices[i + k]]);
    }
  }
  for (const cell of taken) {
    for (const next of [1, ROW - 1, ROW, ROW + 1]) if (taken.has(cell + next)) join(cell, cell + next);
  }
  const corners = new Map<number, number[]>();
  for (const vertex of indices) {
    const cell = first(cells[vertex]);
    const part = corners.get(cell);
    if (part) part.push(vertex);
    else corners.set(cell, [vertex]);
  }
  return corners.size < 2 || corners.size > most
    ? [mesh]
    : [...corners.values()].map((part) => ({ ...mesh, ...only(positions, part) }));
}

/** One more than there are steps, and one that stays free: the end of a row is no neighbour of the next one's start. */
const ROW = STEPS + 2;

/** The vertices that these corners use, and no others. */
function only(all: RawMesh["positions"], corners: readonly number[]): Pick<RawMesh, "positions" | "indices"> {
  const numbers = new Map<number, number>();
  const indices = Uint32Array.from(corners, (vertex) => {
    if (!numbers.has(vertex)) numbers.set(vertex, numbers.size);
    return numbers.get(vertex)!;
  });
  const positions = new Float64Array(3 * numbers.size);
  for (const [vertex, at] of numbers) positions.set(all.subarray(3 * vertex, 3 * vertex + 3), 3 * at);
  return { positions, indices };
}

/** Parts of one mesh as one again. */
export function joined(parts: readonly RawMesh[]): RawMesh {
  if (parts.length === 1) return parts[0];
  const positions = new Float64Array(parts.reduce((sum, part) => sum + part.positions.length, 0));
  const indices = new Uint32Array(parts.reduce((sum, part) => sum + part.indices.length, 0));
  let [vertices, corners] = [0, 0];
  for (const part of parts) {
    positions.set(part.positions, 3 * vertices);
    indices.set(
      part.indices.map((vertex) => vertex + vertices),
      corners,
    );
    vertices += part.positions.length / 3;
    corners += part.indices.length;
  }
  return { ...parts[0], positions, indices };
}
