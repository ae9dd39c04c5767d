import { midpoint } from "../../bim/walls/measures";
import { distPointSeg, type Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { addedRuns, freshRun } from "./addedWalls";
import type { CadGeometry } from "./cadGeometry";
import { continuousWalls, type GapOpening, type OpeningSigns, openingSigns } from "./continuousWalls";
import { clip, lat, lengthOf, lineOf, stretchOf } from "./lineMath";
import { openingOn } from "./openingStretches";
import { PlacedWalls } from "./placedWalls";
import { doorsFromArcs, listedOpenings, placeOpenings, standingIn } from "./placeOpenings";
import type { PlanTrace, ReadOpening } from "./planTrace";
import type { WallPiece, WallRun } from "./wallRuns";
import { connectorWalls, ENDS, freeEnds, weldEnds } from "./weldEnds";
import type { FixStep, PlanBase, WallChoice, WeldedOpening, WeldedWall } from "./weldedPlan";

/**
 * Walls and openings of a plan while they are put together: the plan as it was read, then one correction after the
 * other. A correction changes what it names, and all else stays: an end that has found its corner keeps it, whatever
 * comes near it later, and also when the wall there goes.
 */
export class Welding {
  placed: PlacedWalls;
  openings: WeldedOpening[];
  readonly stats = {
    ...{ bridged: 0, passages: 0, windowsFromLines: 0, doorsFromArcs: 0, windowsOnCad: 0 },
    ...{ welded: 0, connectors: 0, added: 0 },
  };
  /** Openings that were said and have no wall so far. */
  unplaced: readonly ReadOpening[] = [];
  /** Openings whose wall went: they come back with one that is put in its place. */
  private homeless: WeldedOpening[] = [];
  /** Walls of the base. */
  private readonly given: ReadonlySet<WeldedWall>;
  /** Ends that stay where they are. */
  private readonly settled = new Set<Point>();
  private readonly pieces: WallPiece[] = [];
  private last = 0;

  constructor(
    private readonly geo: CadGeometry,
    private readonly stairs: PlanTrace["stairs"],
    private readonly base: PlanBase | null,
  ) {
    const walls = (base?.walls ?? []).map((wall) => ({ ...wall }));
    this.given = new Set(walls);
    this.placed = new PlacedWalls(walls);
    this.openings = [...(base?.openings ?? [])];
    for (const { a, b } of walls) this.settled.add(a).add(b);
  }

  get free(): Point[] {
    return freeEnds(this.placed, this.given);
  }

  /** `later`: the openings that corrections put in. Where nothing else closes a gap, they tell that a wall runs there. */
  read(runs: readonly WallRun[], listed: readonly ReadOpening[], later: readonly ReadOpening[]): void {
    const gaps = this.build(runs, openingSigns(listed, this.geo, later));
    if (later.length > 0) this.join(openingSigns(later, this.geo));
    this.open(listed, gaps, 0);
  }

  /** The user's word on numbered walls. */
  choose({ off, on }: WallChoice): void {
    if (off.size > 0) this.strike(({ n }) => off.has(n));
    this.extend(on, []);
  }

  correct({ removeWalls, struckWalls = [], addWalls, removeOpenings, addOpenings }: FixStep): void {
    const named = new Set(struckWalls.map((stretch) => wallOf(this.placed.walls, stretch)));
    this.strike((wall) => named.has(wall) || isStruck(wall, removeWalls));
    const struck = new Set(removeOpenings.map((place) => openingOn(this.openings, place)));
    this.openings = this.openings.filter((opening) => !struck.has(opening));

    const have: Pick<WallPiece, "a" | "b" | "thickness">[] = [...this.placed.walls];
    const fresh = addedRuns(this.geo, addWalls, this.stairs).flatMap((run) => {
      const rest = freshRun(run, have, this.last + 1);
      if (!rest) return [];
      have.push(...rest.pieces);
      this.last++;
      this.stats.added++;
      return [rest];
    });
    this.extend(fresh, addOpenings);
  }

  private extend(runs: readonly WallRun[], listed: readonly ReadOpening[]): void {
    if (runs.length + listed.length === 0) return;
    const before = this.placed.walls.length;
    const gaps = runs.length > 0 ? this.build(runs, openingSigns(listed, this.geo)) : [];
    this.house(this.homeless.splice(0));
    this.open(listed, gaps, before);
  }

  /** Puts up the walls of the runs. Answers the openings that their gaps show. */
  private build(runs: readonly WallRun[], signs: OpeningSigns): GapOpening[] {
    const walls = [...this.placed.walls];
    const gaps: GapOpening[] = [];
    for (const run of runs) {
      const found = continuousWalls(run, this.geo, signs);
      walls.push(...found.walls);
      gaps.push(...found.openings);
      this.pieces.push(...run.pieces);
      this.last = Math.max(this.last, run.n);
      this.stats.bridged += found.bridged;
      for (const { from } of found.openings) this.stats[from === "gap" ? "passages" : "windowsFromLines"]++;
    }
    this.placed = new PlacedWalls(walls);
    this.join(signs);
    return gaps;
  }

  /** Brings the ends that are still loose to their corners. */
  private join(signs: OpeningSigns): void {
    const { placed, settled } = this;
    const { moved, corners } = weldEnds(placed, settled, signs);
    const connectors = connectorWalls(placed, settled);
    for (const connector of connectors) placed.add(connector);
    for (const corner of corners) settled.add(corner);
    placed.walls.forEach((wall, i) => {
      for (const end of ENDS) if (!settled.has(wall[end]) && placed.isHeld(wall[end], i)) settled.add(wall[end]);
    });
    this.stats.welded += moved;
    this.stats.connectors += connectors.length;
  }

  private strike(isGone: (wall: WeldedWall) => boolean): void {
    const before = this.placed.walls;
    const staying = before.filter((wall) => !isGone(wall));
    if (staying.length === before.length) return;
    // A joint goes with the walls that it joins.
    const held = new PlacedWalls(staying);
    const walls = staying.filter((wall, i) => wall.n > 0 || ENDS.every((end) => held.isHeld(wall[end], i)));
    this.placed = new PlacedWalls(walls);
    const places = new Map(walls.map((wall, i) => [wall, i]));
    const all = this.openings;
    this.openings = [];
    const homeless: WeldedOpening[] = [];
    for (const opening of all) {
      const wall = places.get(before[opening.wall]);
      if (wall !== undefined) this.openings.push({ ...opening, wall });
      else if (opening.from === "reading" || opening.from === "arc") homeless.push(opening);
    }
    this.house(homeless);
  }

  /** Openings whose wall went stand in another one that runs in the same place, as where one wall was read twice. */
  private house(homeless: readonly WeldedOpening[]): void {
    for (const opening of homeless) {
      const place = standingIn(opening, this.placed);
      if (place) this.openings.push({ ...opening, ...place });
      else this.homeless.push(opening);
    }
  }

  /** Puts openings into the walls: those that were said, and those that the drawing shows in the walls from `first` on. */
  private open(listed: readonly ReadOpening[], gaps: readonly GapOpening[], first: number): void {
    const { placed, geo, openings } = this;
    const said = [...this.unplaced, ...listed];
    const { loose, windowsOnCad } = listedOpenings(said, placed, geo, openings);
    const known = openings.map(({ a, b, arc }) => ({ position: midpoint(a, b), width: dist(a, b), arc }));
    const doors = this.base ? [] : doorsFromArcs([...known, ...loose], placed, this.pieces, geo, first);
    const found = placeOpenings(placed, openings, [...loose, ...doors], gaps);
    this.openings = found.openings;
    this.unplaced = said.filter((one) => !found.settled.has(one));
    this.stats.windowsOnCad += windowsOnCad;
    this.stats.doorsFromArcs += doors.length;
  }
}

/** Metres beside a wall in which a point still strikes it. */
const STRUCK = 0.08;

const isStruck = ({ a, b, thickness }: WeldedWall, points: readonly Point[]): boolean =>
  points.some((p) => distPointSeg(p, a, b) <= thickness / 2 + STRUCK);

/** The wall that a stretch was drawn for: the one that has most in common with it. */
function wallOf(walls: readonly WeldedWall[], stretch: Segment): WeldedWall | undefined {
  const line = lineOf(stretch);
  let found: WeldedWall | undefined;
  let most = 0.5;
  for (const wall of walls) {
    if (Math.abs(lat(line, wall.a)) > 0.05 || Math.abs(lat(line, wall.b)) > 0.05) continue;
    const own = stretchOf(line, wall);
    const share = lengthOf(clip(own, 0, line.length)) / Math.max(line.length, lengthOf(own));
    if (share > most) [found, most] = [wall, share];
  }
  return found;
}
