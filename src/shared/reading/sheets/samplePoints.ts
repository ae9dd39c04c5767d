import { entityPoints } from "../../dxf/blocks";
import { explode } from "../../dxf/explode";
import type { Blocks, DimensionEntity, DxfEntity, InsertEntity, TextEntity } from "../../dxf/model";
import { add, dist, dot, len, mul, norm, type Point, rotate, sub } from "../../geometry/vector";

/** More points than this are never put on one edge. */
const MOST_ON_EDGE = 4000;
/** An insertion nested deeper stands for its insertion point. */
const DEEPEST = 3;
/** A letter's width, as a share of its height. */
const LETTER = 0.7;
/** The height of a line of text, as a share of its letters'. */
const LINE = 1.5;

/** Where an entity lies: points less than `step` apart along everything that is drawn of it. */
export function samplePoints(entity: DxfEntity, blocks: Blocks, step: number, depth = 0): Point[] {
  const sampler = new Sampler(blocks, step);
  sampler.sample(entity, depth);
  return Array.from({ length: sampler.count }, (_, i) => [sampler.points[2 * i], sampler.points[2 * i + 1]]);
}

/** What a block shows: all of its points, and from its second insertion on those that tell enough. */
interface Contents {
  points: Float64Array;
  isThin: boolean;
}

/** Samples the entities of one drawing, and each of its blocks only once for every scale that it is inserted at. */
export class Sampler {
  /** The coordinates of the last entity's points, one after the other; beyond `count` points they mean nothing. */
  points = new Float64Array(1024);
  count = 0;
  private readonly inserted = new Map<string, Contents>();

  constructor(
    private readonly blocks: Blocks,
    private readonly step: number,
  ) {}

  sample(entity: DxfEntity, depth = 0): void {
    this.count = 0;
    this.add(entity, depth);
  }

  private put(x: number, y: number): void {
    const at = 2 * this.count++;
    if (at === this.points.length) {
      const longer = new Float64Array(2 * at);
      longer.set(this.points);
      this.points = longer;
    }
    this.points[at] = x;
    this.points[at + 1] = y;
  }

  private add(entity: DxfEntity, depth: number): void {
    switch (entity.kind) {
      case "line":
        this.edge(entity.a, entity.b);
        this.put(entity.b[0], entity.b[1]);
        break;
      case "polyline":
        this.chain(entity.bulges ? entityPoints(entity) : entity.points, entity.closed);
        break;
      case "arc":
        this.chain(entityPoints(entity), false);
        break;
      case "circle":
        if (2 * entity.radius < this.step) this.outermost(entity.center, entity.radius);
        else this.chain(entityPoints(entity), false);
        break;
      case "hatch":
        for (const loop of entity.loops) this.chain(loop, true);
        break;
      case "text":
        this.text(entity);
        break;
      case "dimension":
        this.dimension(entity);
        break;
      case "insert":
        this.insert(entity, depth);
        break;
      default:
        for (const [x, y] of entityPoints(entity, this.blocks)) this.put(x, y);
    }
  }

  private chain(points: readonly Point[], isClosed: boolean): void {
    const last = points.length - 1;
    for (let i = 0; i < last; i++) this.edge(points[i], points[i + 1]);
    if (last < 0) return;
    if (isClosed && last > 1) this.edge(points[last], points[0]);
    else this.put(points[last][0], points[last][1]);
  }

  /** The points of an edge but for its end. */
  private edge([x, y]: Readonly<Point>, end: Readonly<Point>): void {
    this.put(x, y);
    const dx = end[0] - x;
    const dy = end[1] - y;
    if (Math.abs(dx) + Math.abs(dy) < this.step) return;
    const between = Math.min(MOST_ON_EDGE, Math.floor(Math.hypot(dx, dy) / this.step));
    for (let j = 1; j <= between; j++) this.put(x + (dx * j) / (between + 1), y + (dy * j) / (between + 1));
  }

  private outermost([x, y]: Readonly<Point>, radius: number): void {
    this.put(x + radius, y);
    this.put(x, y + radius);
    this.put(x - radius, y);
    this.put(x, y - radius);
  }

  private text({ text, position, height, rotation }: TextEntity): void {
    const lines = text.split(/\r\n|\r|\n|\\P/);
    const letters = lines.reduce((most, line) => Math.max(most, line.trim().length), 1);
    const along = rotate([Math.min(60, letters) * height * LETTER, 0], rotation);
    this.chain([position, add(position, along)], false);
    if (lines.length < 2) return;
    const down = rotate([0, -Math.min(30, lines.length) * height * LINE], rotation);
    this.chain([position, add(position, down)], false);
  }

  /** The dimension line, and the extension lines unless they come from far away. */
  private dimension({ dimType, angle, p1, p2, line }: DimensionEntity): void {
    const direction: Point = dimType === 1 ? norm(sub(p2, p1)) : [Math.cos(angle), Math.sin(angle)];
    if (!(len(direction) > 0)) {
      this.put(line[0], line[1]);
      return;
    }
    const foot = (p: Point) => add(line, mul(direction, dot(sub(p, line), direction)));
    const feet = [foot(p1), foot(p2)] as const;
    this.chain(feet, false);
    const longest = Math.max(dist(...feet), 4 * this.step);
    if (dist(p1, feet[0]) <= longest) this.chain([p1, feet[0]], false);
    if (dist(p2, feet[1]) <= longest) this.chain([p2, feet[1]], false);
  }

  private insert(insert: InsertEntity, depth: number): void {
    const [x, y] = insert.position;
    const points = depth > DEEPEST ? NONE : this.contents(insert, depth);
    if (points.length === 0) this.put(x, y);
    const cos = Math.cos(insert.rotation);
    const sin = Math.sin(insert.rotation);
    for (let i = 0; i < points.length; i += 2) {
      this.put(x + points[i] * cos - points[i + 1] * sin, y + points[i] * sin + points[i + 1] * cos);
    }
  }

  /** The points of an insertion at the origin that isn't turned. */
  private contents(insert: InsertEntity, depth: number): Float64Array {
    const key = `${insert.scale} ${insert.name}`;
    const known = this.inserted.get(key);
    if (known) {
      // Most large blocks are inserted once, and looking at all of their points takes less than thinning them out.
      if (!known.isThin) Object.assign(known, { points: thinOut(known.points, this.step / 4), isThin: true });
      return known.points;
    }
    const upright: InsertEntity = { ...insert, position: [0, 0], rotation: 0 };
    const inner = new Sampler(this.blocks, this.step);
    for (const member of explode(upright, this.blocks)) inner.add(member, depth + 1);
    const points =
      inner.count > 0
        ? inner.points.subarray(0, 2 * inner.count)
        : Float64Array.from(entityPoints(upright, this.blocks).flat());
    this.inserted.set(key, { points, isThin: false });
    return points;
  }
}

const NONE = new Float64Array(0);

/** One point of those that lie within `size` of each other, and the outermost ones. */
function thinOut(points: Float64Array, size: number): Float64Array {
  let [minX, minY, maxX, maxY] = [Infinity, Infinity, -Infinity, -Infinity];
  for (let i = 0; i < points.length; i += 2) {
    minX = Math.min(minX, points[i]);
    maxX = Math.max(maxX, points[i]);
    minY = Math.min(minY, points[i + 1]);
    maxY = Math.max(maxY, points[i + 1]);
  }
  const rows = Math.floor((maxY - minY) / size) + 1;
  const met = new Set<number>();
  let kept = 0;
  for (let i = 0; i < points.length; i += 2) {
    const [x, y] = [points[i], points[i + 1]];
    const place = Math.floor((x - minX) / size) * rows + Math.floor((y - minY) / size);
    const isOutermost = x === minX || x === maxX || y === minY || y === maxY;
    if (met.has(place) && !isOutermost) continue;
    met.add(place);
    points[kept++] = x;
    points[kept++] = y;
  }
  return points.slice(0, kept);
}
