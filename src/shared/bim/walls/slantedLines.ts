import { distPointSeg, type Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { runsAlong } from "../geometry/axisLines";
import { isNear } from "./measures";

/**
 * The drawn lines that run along neither axis. On a raster they have a rim of small stairs, and an outline traced
 * there goes to and fro: a wall drawn askew would fall to pieces. So its outline is put back onto the line itself.
 */
export class SlantedLines {
  private readonly lines: Segment[];
  /** The rim of a rasterised line strays by up to one and a half cells. */
  private readonly reach: number;
  /** Longer level edges are no stairs but walls. */
  private readonly longestStair: number;

  constructor(drawn: readonly Segment[], cell: number) {
    this.reach = 2 * cell;
    this.longestStair = 10 * cell;
    this.lines = drawn.filter(({ a, b }) => {
      const length = dist(a, b);
      return length >= 5 * cell && !runsAlong(b[0] - a[0], length) && !runsAlong(b[1] - a[1], length);
    });
  }

  /** The line that the outline edge a→b was traced from. */
  under(a: Point, b: Point): Segment | null {
    if ((a[0] === b[0] || a[1] === b[1]) && dist(a, b) > this.longestStair) return null;
    let nearest: Segment | null = null;
    let smallest = this.reach;
    for (const line of this.lines) {
      // Most lines are ruled out by their boxes.
      if (!isNear(a, { start: line.a, end: line.b }, this.reach)) continue;
      const distance = Math.max(distPointSeg(a, line.a, line.b), distPointSeg(b, line.a, line.b));
      if (distance > smallest) continue;
      smallest = distance;
      nearest = line;
    }
    return nearest;
  }
}
