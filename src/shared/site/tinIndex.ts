import { type BBox, bboxOfPoints } from "../geometry/box";
import type { Point } from "../geometry/vector";
import { borderEdges } from "./border";
import type { Tin } from "./delaunay";
import type { HeightSample } from "./types";

/** Finds the triangle under a point: a grid of cells about twice as wide as a triangle, each with those that touch it. */
export class TinIndex {
  readonly triangleCount: number;
  private readonly cell: number;
  private readonly columns: number;
  private readonly minX: number;
  private readonly minY: number;
  private readonly cells = new Map<number, number[]>();
  private readonly border: readonly Stretch[];
  private lastStretch = 0;

  constructor(private readonly tin: Tin) {
    const places = tin.points.map(({ x, y }): Point => [x, y]);
    const { minX, minY, maxX, maxY } = bboxOfPoints(places) ?? { minX: 0, minY: 0, maxX: 0, maxY: 0 };
    this.triangleCount = tin.triangles.length / 3;
    this.minX = minX;
    this.minY = minY;
    const area = Math.max(1e-6, (maxX - minX) * (maxY - minY));
    this.cell = Math.max(0.5, 2 * Math.sqrt(area / Math.max(1, this.triangleCount)));
    this.columns = this.column(maxX) + 1;
    this.border = stretchesOf(tin, [(minX + maxX) / 2, (minY + maxY) / 2]);
    for (let t = 0; t < tin.triangles.length; t += 3) this.enter(t);
  }

  /** Notes the triangle that starts at this index in every cell that its box touches. */
  private enter(t: number): void {
    const [a, b, c] = this.corners(t);
    const right = this.column(Math.max(a.x, b.x, c.x));
    const top = this.row(Math.max(a.y, b.y, c.y));
    for (let row = this.row(Math.min(a.y, b.y, c.y)); row <= top; row++) {
      for (let column = this.column(Math.min(a.x, b.x, c.x)); column <= right; column++) {
        const key = row * this.columns + column;
        const cell = this.cells.get(key);
        if (cell) cell.push(t);
        else this.cells.set(key, [t]);
      }
    }
  }

  /** The height of the surface, or null beside it. */
  heightAt(x: number, y: number): number | null {
    const column = this.column(x);
    if (column < 0 || column >= this.columns) return null;
    const { points, triangles } = this.tin;
    for (const t of this.cells.get(this.row(y) * this.columns + column) ?? []) {
      const a = points[triangles[t]];
      const b = points[triangles[t + 1]];
      const c = points[triangles[t + 2]];
      const area = (b.y - c.y) * (a.x - c.x) + (c.x - b.x) * (a.y - c.y);
      if (Math.abs(area) < 1e-12) continue;
      const ofA = ((b.y - c.y) * (x - c.x) + (c.x - b.x) * (y - c.y)) / area;
      const ofB = ((c.y - a.y) * (x - c.x) + (a.x - c.x) * (y - c.y)) / area;
      const ofC = 1 - ofA - ofB;
      if (Math.min(ofA, ofB, ofC) >= -1e-6) return ofA * a.z + ofB * b.z + ofC * c.z;
    }
    return null;
  }

  /** The height of the surface's border where it is nearest to a point beside it; null without a surface. */
  nearestHullHeight(x: number, y: number): number | null {
    let height: number | null = null;
    let least = Number.POSITIVE_INFINITY;
    // Every place beside a wide survey asks here, one after the other: the stretch that answered last comes first.
    const { border, lastStretch } = this;
    for (let k = 0; k < border.length; k++) {
      const stretch = (lastStretch + k) % border.length;
      const { edges, box } = border[stretch];
      const aside = Math.max(0, box.minX - x, x - box.maxX);
      const above = Math.max(0, box.minY - y, y - box.maxY);
      if (aside * aside + above * above >= least) continue;
      for (const [a, b] of edges) {
        const dx = b.x - a.x;
        const dy = b.y - a.y;
        const share = Math.min(1, Math.max(0, ((x - a.x) * dx + (y - a.y) * dy) / (dx * dx + dy * dy)));
        const away = (a.x + share * dx - x) ** 2 + (a.y + share * dy - y) ** 2;
        if (away >= least) continue;
        least = away;
        height = a.z + share * (b.z - a.z);
        this.lastStretch = stretch;
      }
    }
    return height;
  }

  private corners(t: number) {
    const { points, triangles } = this.tin;
    return [points[triangles[t]], points[triangles[t + 1]], points[triangles[t + 2]]];
  }

  private column = (x: number) => Math.floor((x - this.minX) / this.cell);
  private row = (y: number) => Math.floor((y - this.minY) / this.cell);
}

/** Edges of the border that lie near each other, and the box around them. */
interface Stretch {
  edges: readonly (readonly [HeightSample, HeightSample])[];
  box: BBox;
}

const STRETCH = 16;

/** The border as seen from the middle, all around. */
function stretchesOf(tin: Tin, middle: Point): Stretch[] {
  const edges = borderEdges(tin)
    .map(([from, to]) => [tin.points[from], tin.points[to]] as const)
    .map((edge) => ({ edge, turn: Math.atan2(edge[0].y - middle[1], edge[0].x - middle[0]) }))
    .sort((a, b) => a.turn - b.turn)
    .map(({ edge }) => edge);
  return Array.from({ length: Math.ceil(edges.length / STRETCH) }, (_, i) => {
    const part = edges.slice(i * STRETCH, (i + 1) * STRETCH);
    return { edges: part, box: bboxOfPoints(part.flat().map(({ x, y }): Point => [x, y])) as BBox };
  });
}

export interface EarthVolumes {
  /** m³ of natural ground above the graded one. */
  cut: number;
  /** m³ missing below it. */
  fill: number;
  /** m² where the two differ. */
  area: number;
}

/** Two grids of heights with the same nodes, each node standing for one cell. */
export function cutFill(natural: ArrayLike<number>, graded: ArrayLike<number>, cellArea: number): EarthVolumes {
  const volumes = { cut: 0, fill: 0, area: 0 };
  for (let i = 0; i < natural.length; i++) {
    const above = natural[i] - graded[i];
    if (Math.abs(above) < 1e-4) continue;
    volumes.area += cellArea;
    if (above > 0) volumes.cut += above * cellArea;
    else volumes.fill -= above * cellArea;
  }
  return volumes;
}
