import { angleDiff } from "../../geometry/segment";
import { round } from "../../geometry/vector";
import type { BimModel, Opening, Wall } from "../model";
import { openingAt } from "../openings/openingPlace";
import { along, distToWall, wallAngle, wallDirection, wallLength } from "../walls/measures";
import { type FitPlace, type FittedOpening, OPENING_REACH, type StoredFit } from "./storedFit";
import { isFacadeWall } from "./views";

/** Radians within which two walls have one direction. */
export const SAME_DIRECTION = 0.15;
/** Metres that a wall's middle may have moved. */
const WALL_REACH = 0.35;
/** Metres beside a wall's face within which a new opening still finds it. */
const BESIDE_WALL = 0.3;
/** Metres that remain of a wall beside an opening, above a sill, and over a head. */
const JAMB = 0.05;
const LEAST_HEIGHT = 0.3;
const LINTEL = 0.02;

/** The model with what the elevations have corrected. */
export function applyFit(bim: BimModel, fit: StoredFit | undefined): BimModel {
  if (!fit || [fit.openings, fit.removed, fit.added, fit.walls].every((entries) => entries.length === 0)) return bim;
  return new FittedModel(bim).take(fit);
}

/** Copies of what changes, while it does. */
class FittedModel {
  private readonly bim: BimModel;
  private readonly walls: Map<string, Wall>;
  private openings: Opening[];
  private readonly warnings: string[];
  private applied = 0;

  constructor(bim: BimModel) {
    this.bim = bim;
    this.walls = new Map(bim.walls.map((wall) => [wall.id, { ...wall, openings: [...wall.openings] }]));
    this.openings = bim.openings.map((opening) => ({ ...opening }));
    this.warnings = [...bim.warnings];
  }

  take(fit: StoredFit): BimModel {
    this.raiseWalls(fit.walls);
    this.remove(fit.removed);
    fit.added.forEach((entry, k) => {
      this.add(entry, k);
    });
    this.setHeights(fit.openings);
    const doors = this.openings.filter(({ kind }) => kind === "door").length;
    const { stats } = this.bim;
    return {
      ...this.bim,
      walls: [...this.walls.values()],
      openings: this.openings,
      warnings: this.warnings,
      stats: { ...stats, doors, windows: this.openings.length - doors, fitApplied: this.applied },
    };
  }

  private raiseWalls(entries: StoredFit["walls"]): void {
    for (const { storey, x, y, angle, height } of entries) {
      const isMeant = (wall: Wall) =>
        wall.isExterior && wall.storey === storey && angleDiff(wallAngle(wall), angle) < SAME_DIRECTION;
      const wall = nearest([...this.walls.values()].filter(isMeant), (one) => distToWall([x, y], one), WALL_REACH);
      if (!wall) continue;
      wall.height = round(Math.max(LEAST_HEIGHT, height), 3);
      this.applied++;
    }
  }

  private remove(entries: StoredFit["removed"]): void {
    const gone = new Set(entries.map((entry) => this.openingAt(entry)).filter((opening) => opening !== undefined));
    this.openings = this.openings.filter((opening) => !gone.has(opening));
    for (const { id, wallId } of gone) {
      const wall = this.walls.get(wallId);
      if (wall) wall.openings = wall.openings.filter((own) => own !== id);
    }
    this.applied += gone.size;
  }

  private add({ storey, x, y, width: wished, kind, ...heights }: FittedOpening, k: number): void {
    const isMeant = (wall: Wall) =>
      isFacadeWall(wall) && wall.storey === storey && distToWall([x, y], wall) <= wall.thickness / 2 + BESIDE_WALL;
    const wall = nearest([...this.walls.values()].filter(isMeant), (one) => distToWall([x, y], one));
    if (!wall) {
      const place = `(${x.toFixed(2)}, ${y.toFixed(2)})`;
      this.warnings.push(`Άνοιγμα της όψης στο ${place} δεν βρήκε τοίχο στον όροφο ${storey}.`);
      return;
    }
    const [length, direction] = [wallLength(wall), wallDirection(wall)];
    const width = Math.min(wished, length - 2 * JAMB);
    if (width <= 0) return;
    const t = (x - wall.start[0]) * direction[0] + (y - wall.start[1]) * direction[1];
    const offset = Math.max(JAMB, Math.min(length - width - JAMB, t - width / 2));
    const middle = offset + width / 2;
    const isTaken = this.openings.some(
      (one) => one.wallId === wall.id && Math.abs(one.offset + one.width / 2 - middle) < (one.width + width) / 2 - JAMB,
    );
    if (isTaken) return;
    const id = `OF${storey}-${k}`;
    const place = { offset: round(offset, 3), width: round(width, 3), center: along(wall.start, direction, middle) };
    this.openings.push({ id, kind, wallId: wall.id, ...place, ...heightsIn(wall, heights), sourceIds: [] });
    wall.openings.push(id);
    this.applied++;
  }

  private setHeights(entries: StoredFit["openings"]): void {
    for (const entry of entries) {
      const opening = this.openingAt(entry);
      if (!opening) continue;
      Object.assign(opening, heightsIn(this.walls.get(opening.wallId), entry));
      this.applied++;
    }
  }

  private openingAt({ storey, x, y }: FitPlace): Opening | undefined {
    const own = this.openings.filter(({ wallId }) => this.walls.get(wallId)?.storey === storey);
    return openingAt(own, ({ wallId }) => this.walls.get(wallId), [x, y], OPENING_REACH);
  }
}

/** The first of equals. */
function nearest<Thing>(things: readonly Thing[], distance: (thing: Thing) => number, reach = Infinity) {
  let found: Thing | undefined;
  let least = Infinity;
  for (const thing of things) {
    const away = distance(thing);
    if (away > reach || away >= least) continue;
    [found, least] = [thing, away];
  }
  return found;
}

/** As far as the wall reaches. */
function heightsIn({ height: top }: { height: number } = { height: 3 }, wish: { sill: number; height: number }) {
  const sill = Math.max(0, Math.min(wish.sill, top - LEAST_HEIGHT));
  const height = Math.max(LEAST_HEIGHT, Math.min(wish.height, top - sill - LINTEL));
  return { sill: round(sill, 3), height: round(height, 3) };
}
