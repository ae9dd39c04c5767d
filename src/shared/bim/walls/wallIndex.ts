import type { Point } from "../../geometry/vector";
import { BoxIndex, boxOfLine } from "../geometry/boxIndex";
import type { Axis } from "./measures";

/** Finds the walls of a list by where they stand. Every answer is in the order of the list. */
export class WallIndex<Wall extends Axis & { thickness: number }> {
  readonly walls: Wall[] = [];
  private readonly places = new Map<Wall, number>();
  private readonly index: BoxIndex;
  private maxThickness = 0;

  constructor(walls: readonly Wall[]) {
    this.index = new BoxIndex(walls.map(boxOfWall), TYPICAL_REACH);
    for (const wall of walls) this.list(wall);
  }

  /** Of all walls: how far a search for solids must reach beyond a search for axes. */
  get thickest(): number {
    return this.maxThickness;
  }

  /** The walls whose axes may come within `reach` metres of a point, or of the line to another one. */
  near(reach: number, from: Readonly<Point>, to = from): Wall[] {
    return this.placesNear(reach, from, to).map((place) => this.walls[place]);
  }

  /** The same walls by their positions in the list. */
  placesNear(reach: number, from: Readonly<Point>, to = from): number[] {
    return this.index.near(boxOfLine(from, to), reach);
  }

  /** To be told after a wall's ends were changed. */
  moved(wall: Wall): void {
    const place = this.places.get(wall);
    if (place !== undefined) this.index.put(place, boxOfWall(wall));
  }

  /** Takes one more wall, after all others. */
  add(wall: Wall): void {
    this.index.put(this.walls.length, boxOfWall(wall));
    this.list(wall);
  }

  private list(wall: Wall): void {
    this.places.set(wall, this.walls.length);
    this.walls.push(wall);
    this.maxThickness = Math.max(this.maxThickness, wall.thickness);
  }
}

const boxOfWall = ({ start, end }: Axis) => boxOfLine(start, end);

/** Metres. */
const TYPICAL_REACH = 1;
