import { BoxIndex, boxesOfLines, boxOfLine } from "../../bim/geometry/boxIndex";
import { distPointSeg } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import type { WeldedWall } from "./weldedPlan";

/** The walls of a plan while they are joined: their ends move and more are added, and each can be found by its place. */
export class PlacedWalls {
  private readonly index: BoxIndex;
  private thickest = 0;

  constructor(readonly walls: WeldedWall[]) {
    this.index = new BoxIndex(boxesOfLines(walls), 1);
    for (const { thickness } of walls) this.thickest = Math.max(this.thickest, thickness);
  }

  /** The places in the list of the walls whose faces may come within `reach` metres of a point, in ascending order. */
  near(p: Point, reach: number): number[] {
    return this.index.near(boxOfLine(p), reach + this.thickest / 2);
  }

  /** The nearest wall whose faces come within `reach` metres of the point; the first of equally near ones. */
  nearest(p: Point, reach: number): number | null {
    let nearest: number | null = null;
    let least = Number.POSITIVE_INFINITY;
    for (const i of this.near(p, reach)) {
      const { a, b, thickness } = this.walls[i];
      const away = distPointSeg(p, a, b);
      if (away > thickness / 2 + reach || away >= least) continue;
      least = away;
      nearest = i;
    }
    return nearest;
  }

  /** Whether the point lies on another wall than its own. */
  isHeld(p: Point, own: number): boolean {
    return this.near(p, TOUCH).some((i) => {
      const { a, b, thickness } = this.walls[i];
      return i !== own && distPointSeg(p, a, b) <= thickness / 2 + TOUCH;
    });
  }

  move(i: number, end: "a" | "b", to: Point): void {
    const wall = this.walls[i];
    wall[end] = to;
    this.index.put(i, boxOfLine(wall.a, wall.b));
  }

  add(wall: WeldedWall): void {
    this.index.put(this.walls.length, boxOfLine(wall.a, wall.b));
    this.walls.push(wall);
    this.thickest = Math.max(this.thickest, wall.thickness);
  }
}

/** Metres between an end and the faces of a wall that holds it. */
const TOUCH = 0.06;
