import type { ElevationFit } from "../../ai/elevationFit";
import { orientedBBox } from "../../geometry/hull";
import { angleDiff } from "../../geometry/segment";
import { type Point, round } from "../../geometry/vector";
import type { OpeningKind } from "../../interpretation/record";
import type { ParamsPatch } from "../mergeParams";
import type { BimModel, Opening, Wall } from "../model";
import type { BuildParams, RoofParams } from "../params";
import { distToWall, midpoint, pointBetween, wallAngle } from "../walls/measures";
import { SAME_DIRECTION } from "./applyFit";
import { addedIndex, type FitPlace, type FittedOpening, levelText, type StoredFit } from "./storedFit";
import { type ElevationView, isFacadeWall, wallInView } from "./views";

/** What the assistant was shown. */
export interface FitContext {
  /** The model in the pictures, with the fit that it was built with. */
  bim: BimModel;
  shown: StoredFit;
  /** As they are now. */
  params: BuildParams;
  pictures: readonly FitPicture[];
  /** The ids of the openings by their numbers in the pictures. */
  openings: ReadonlyMap<number, string>;
}

export interface FitPicture {
  n: number;
  view: ElevationView;
  /** Where the picture's metres begin on the view. */
  uLeft: number;
  sheetId: string;
}

/** How a drawing lies otherwise than it was shown. */
export interface Realignment {
  sheetId: string;
  /** The view that it really shows. */
  view?: number;
  /** Metres that the drawing has to move to the right, and up. */
  moveX?: number;
  moveZ?: number;
}

export interface FittedRound {
  fit: StoredFit;
  params: ParamsPatch;
  align: Realignment[];
  /** For the user. */
  log: string[];
  changes: number;
  /** New openings with the place of their line in `log`: whether each has room in its wall shows in the next model. */
  additions: ReadonlyMap<FittedOpening, number>;
}

/** Lays one answer over the fit as it is now, as far as it can be true. */
export function fitFromAnswer(fit: StoredFit, answer: ElevationFit, context: FitContext): FittedRound {
  return new Round(fit, context).take(answer);
}

const KIND_TEXT: Readonly<Record<OpeningKind, string>> = { door: "πόρτα", window: "παράθυρο" };

/** Metres. */
const STOREY_HEIGHTS = [2.2, 8] as const;
const OPENING_HEIGHTS = [0.3, 6] as const;
const SILLS = [-0.05, 4] as const;
const SAME_HEIGHT = 0.02;
/** A wall's top isn't a storey away from where the plans put it. */
const FURTHEST_TOP = 2.6;
const FACE_ON = 0.6;

const within = (value: number, [least, most]: readonly [number, number]): boolean => value >= least && value <= most;
const clamped = (value: number, least: number, most: number): number => Math.min(most, Math.max(least, value));
const mm = (value: number): number => round(value, 3);
/** Openings in one square of 25 cm are one. */
const keyOf = ({ storey, x, y }: FitPlace): string => `${storey}:${Math.round(x * 4)}:${Math.round(y * 4)}`;

class Round {
  private readonly fit: StoredFit;
  private readonly context: FitContext;
  private readonly log: string[] = [];
  private readonly additions = new Map<FittedOpening, number>();
  private readonly params: ParamsPatch = {};
  private changes = 0;
  /** Levels of the floors, with the top of the last storey. */
  private floors: number[];

  constructor(fit: StoredFit, context: FitContext) {
    const { openings, removed, added, walls, notes } = fit;
    this.fit = {
      ...fit,
      ...{ openings: [...openings], removed: [...removed], added: [...added] },
      ...{ walls: [...walls], notes: [...notes] },
    };
    this.context = context;
    this.floors = this.floorsOf(context.bim.storeys.map(({ height }) => height));
  }

  take(answer: ElevationFit): FittedRound {
    const align = this.align(answer.alignment);
    if (answer.storeyLevels) this.setStoreys(answer.storeyLevels);
    this.setHeights(answer.openings);
    this.remove(answer.remove);
    answer.add.forEach((entry) => {
      this.add(entry);
    });
    answer.wallTops.forEach((entry) => {
      this.setTops(entry);
    });
    if (answer.roof) this.setRoof(answer.roof);
    const { fit, params, log, changes, additions } = this;
    if (answer.notes) fit.notes.push(answer.notes);
    const at = new Date().toISOString();
    return { fit: { ...fit, at, rounds: fit.rounds + 1, model: answer.model }, params, align, log, changes, additions };
  }

  private floorsOf(heights: readonly number[]): number[] {
    const floors = [this.context.bim.storeys[0]?.elevation ?? 0];
    for (const height of heights) floors.push(floors[floors.length - 1] + height);
    return floors;
  }

  /** The highest storey whose floor isn't above the level. */
  private storeyAt(z: number): number {
    const storeys = this.floors.slice(0, -1);
    return Math.max(
      0,
      storeys.findLastIndex((floor) => floor <= z + 0.05),
    );
  }

  private picture = (n: number): FitPicture | undefined => this.context.pictures.find((one) => one.n === n);

  private align(entries: ElevationFit["alignment"]): Realignment[] {
    return entries.flatMap(({ view: n, showsFacade, dx = 0, dz = 0 }) => {
      const picture = this.picture(n);
      const other = showsFacade === undefined || showsFacade === n ? undefined : this.picture(showsFacade);
      if (!picture || (!other && Math.abs(dx) <= 0.005 && Math.abs(dz) <= 0.005)) return [];
      this.log.push(
        other
          ? `Εικόνα ${n}: το σχέδιο δείχνει άλλη πλευρά του κτιρίου — αλλάζει η αντιστοίχιση.`
          : `Εικόνα ${n}: ευθυγράμμιση σχεδίου ${dx.toFixed(2)} / ${dz.toFixed(2)} m.`,
      );
      return [{ sheetId: picture.sheetId, view: other?.view.index, moveX: dx, moveZ: dz }];
    });
  }

  private setStoreys(given: readonly number[]): void {
    const { storeys } = this.context.bim;
    if (given.length < 2 || storeys.length === 0) return;
    // Basements lie below the first level that is told.
    const away = storeys.map(({ elevation }) => Math.abs(elevation - given[0]));
    const first = away.indexOf(Math.min(...away));
    const levels = given.slice(0, storeys.length - first + 1);
    const told = levels.map(levelText).join(", ");
    const heights = levels.slice(1).map((level, i) => mm(level - levels[i]));
    if (!heights.every((height) => within(height, STOREY_HEIGHTS))) {
      this.log.push(`Οι στάθμες ορόφων που διάβασε το Claude (${told}) δεν είναι αληθοφανείς — αγνοήθηκαν.`);
      return;
    }
    const old = storeys.map(({ height }) => height);
    const next = old.toSpliced(first, heights.length, ...heights);
    this.floors = this.floorsOf(next);
    if (next.every((height, i) => Math.abs(height - old[i]) <= 0.005)) return;
    Object.assign(this.params, { storeyHeights: next, storeyHeight: next[0] });
    this.changes++;
    const written = next.map((height) => height.toFixed(2)).join(" / ");
    this.log.push(`Στάθμες ορόφων από τις όψεις/τομές: ${told} → ύψη ${written} m.`);
  }

  /** An opening of the pictures with its wall and its place. */
  private opening(n: number): { opening: Opening; wall: Wall; place: FitPlace } | null {
    const { bim, openings } = this.context;
    const opening = bim.openings.find(({ id }) => id === openings.get(n));
    const wall = bim.walls.find(({ id }) => id === opening?.wallId);
    return opening && wall ? { opening, wall, place: placeAt(wall.storey, opening.center) } : null;
  }

  private setHeights(entries: ElevationFit["openings"]): void {
    for (const { n, sill: bottom, head } of entries) {
      const known = this.opening(n);
      if (!known) continue;
      const { opening, place } = known;
      const sill = mm(bottom - this.floors[place.storey]);
      const height = mm(head - bottom);
      if (!within(height, OPENING_HEIGHTS) || !within(sill, SILLS)) continue;
      const isKept = Math.abs(sill - opening.sill) < SAME_HEIGHT && Math.abs(height - opening.height) < SAME_HEIGHT;
      if (isKept) continue;
      const entry = { ...place, sill: Math.max(0, sill), height };
      putInPlace(this.fit.openings, (one) => keyOf(one) === keyOf(place), entry);
      this.changes++;
    }
    if (entries.length > 0) this.log.push(`Ποδιές / ανώφλια: ${entries.length} ανοίγματα ελέγχθηκαν στις όψεις.`);
  }

  private remove(numbers: readonly number[]): void {
    const { fit } = this;
    const withdrawn = new Set<FitPlace>();
    for (const n of new Set(numbers)) {
      const known = this.opening(n);
      if (!known) continue;
      const { opening, place } = known;
      // One that an earlier round has added is taken back; the user may have changed the list since the picture.
      const shown = this.context.shown.added[addedIndex(opening.id)];
      const added =
        shown && fit.added.find(({ storey, x, y }) => storey === shown.storey && x === shown.x && y === shown.y);
      if (added) withdrawn.add(added);
      else if (!shown) fit.removed.push(place);
      fit.openings = fit.openings.filter((one) => keyOf(one) !== keyOf(place));
      this.changes++;
      const what = `${KIND_TEXT[opening.kind]}, όροφος ${place.storey}`;
      this.log.push(`Αφαιρέθηκε το άνοιγμα ${n} (${what}): δεν υπάρχει στην όψη.`);
    }
    fit.added = fit.added.filter((entry) => !withdrawn.has(entry));
  }

  private add({ view: n, kind, sill, head, ...range }: ElevationFit["add"][number]): void {
    const picture = this.picture(n);
    if (!picture) return;
    const [u0, u1] = rangeOn(picture, range);
    const middle = (u0 + u1) / 2;
    const storey = this.storeyAt((sill + head) / 2);
    const [found] = this.context.bim.walls
      .filter((wall) => isFacadeWall(wall) && wall.storey === storey)
      .map((wall) => ({ wall, ...wallInView(wall, picture.view) }))
      .filter((seen) => seen.facing > FACE_ON && middle > seen.u0 + 0.05 && middle < seen.u1 - 0.05)
      .sort((a, b) => a.depth - b.depth);
    if (!found || u1 - u0 < 0.3 || head - sill < 0.3) return;
    const { wall, facing } = found;
    const share = (middle - found.u0) / (found.u1 - found.u0);
    const runsRight = wallInView({ start: wall.start, end: wall.start }, picture.view).u0 <= found.u0 + 1e-9;
    const point = pointBetween(wall.start, wall.end, runsRight ? share : 1 - share);
    const opening: FittedOpening = {
      ...placeAt(storey, point),
      width: mm((u1 - u0) / facing),
      kind,
      sill: mm(Math.max(0, sill - this.floors[storey])),
      height: mm(head - sill),
    };
    this.fit.added.push(opening);
    this.additions.set(opening, this.log.length);
    this.changes++;
    const where = `όροφος ${storey}, ${levelText(sill)} → ${levelText(head)}`;
    this.log.push(`Προστέθηκε ${KIND_TEXT[kind]} ${(u1 - u0).toFixed(2)} m στην εικόνα ${n} (${where}).`);
  }

  private setTops({ view: n, top, ...range }: ElevationFit["wallTops"][number]): void {
    const picture = this.picture(n);
    if (!picture) return;
    const [u0, u1] = rangeOn(picture, range);
    const facades = this.context.bim.walls.filter(isFacadeWall);
    let count = 0;
    for (const wall of facades) {
      const seen = wallInView(wall, picture.view);
      const shared = Math.min(u1, seen.u1) - Math.max(u0, seen.u0);
      if (seen.facing < FACE_ON || shared < 0.6 * (seen.u1 - seen.u0)) continue;
      const away = Math.abs(wall.elevation + wall.height - top);
      const height = mm(top - this.baseOf(wall));
      if (away < SAME_HEIGHT || away > FURTHEST_TOP || height < 0.3 || this.carriesWall(wall)) continue;
      const place = placeAt(wall.storey, midpoint(wall.start, wall.end));
      const isSame = (one: FitPlace) =>
        one.storey === place.storey && Math.hypot(one.x - place.x, one.y - place.y) <= 0.05;
      putInPlace(this.fit.walls, isSame, { ...place, angle: round(wallAngle(wall), 4), height });
      count++;
    }
    if (count === 0) return;
    this.changes += count;
    this.log.push(`Ύψος τοίχων ${levelText(top)} στην εικόνα ${n} (${count} τοίχοι).`);
  }

  /** Where the wall will stand once the storeys have their new heights. */
  private baseOf({ storey, elevation }: Wall): number {
    const old = this.context.bim.storeys[storey]?.elevation ?? elevation;
    return elevation + (this.floors[storey] ?? old) - old;
  }

  private carriesWall(wall: Wall): boolean {
    const middle = midpoint(wall.start, wall.end);
    return this.context.bim.walls.some(
      (other) =>
        other.isExterior &&
        other.storey > wall.storey &&
        angleDiff(wallAngle(other), wallAngle(wall)) < SAME_DIRECTION &&
        distToWall(middle, other) <= 0.4,
    );
  }

  private setRoof({ type, eaves, ridge, overhang, parapet, ridgeAlong }: NonNullable<ElevationFit["roof"]>): void {
    const old = this.context.params.roof;
    const roof: RoofParams = { ...old, type: type ?? old.type };
    if (overhang !== undefined && within(overhang, [0, 2])) roof.overhang = mm(overhang);
    if (parapet !== undefined && within(parapet, [0, 2])) roof.parapet = mm(parapet);
    if (ridgeAlong) roof.ridgeAlong = ridgeAlong;
    if (roof.type === "flat") delete roof.eavesOffset;
    else if (eaves !== undefined && ridge !== undefined && ridge > eaves + 0.2) {
      const run = this.runOf(roof);
      if (run !== null) {
        const pitch = (Math.atan((ridge - eaves) / Math.max(0.5, run)) * 180) / Math.PI;
        roof.pitchDeg = clamped(round(pitch, 2), 5, 60);
      }
      roof.eavesOffset = mm(clamped(eaves - this.floors[this.floors.length - 1], -1.5, 3));
    }
    const keys = new Set([...Object.keys(old), ...Object.keys(roof)]) as Set<keyof RoofParams>;
    if ([...keys].every((key) => old[key] === roof[key])) return;
    this.params.roof = { eavesOffset: undefined, ...roof };
    this.changes++;
    this.log.push(`Στέγη από τις όψεις: ${roofText(roof, eaves, ridge)}.`);
  }

  /** From the eaves to below the ridge. */
  private runOf({ ridgeAlong }: RoofParams): number | null {
    const { slabs, roof } = this.context.bim;
    const floors = slabs.filter(({ kind }) => kind === "floor").sort((a, b) => b.elevation - a.elevation);
    const slab = slabs.find(({ kind }) => kind === "roof") ?? floors[0];
    const outline = slab?.polygon[0] ?? roof?.footprint ?? [];
    if (outline.length < 3) return null;
    const { width, height } = orientedBBox(outline);
    return (ridgeAlong === "short" ? Math.max(width, height) : Math.min(width, height)) / 2;
  }
}

const placeAt = (storey: number, [x, y]: Point): FitPlace => ({ storey, x: mm(x), y: mm(y) });

/** Metres on the view, the smaller first. */
function rangeOn({ uLeft }: FitPicture, { u0, u1 }: { u0: number; u1: number }): [number, number] {
  return [Math.min(u0, u1) + uLeft, Math.max(u0, u1) + uLeft];
}

/** In place of the entry that is meant, or after the last one. */
function putInPlace<Entry>(entries: Entry[], isMeant: (entry: Entry) => boolean, entry: Entry): void {
  const at = entries.findIndex(isMeant);
  entries[at < 0 ? entries.length : at] = entry;
}

function roofText({ type, parapet, pitchDeg, overhang, ridgeAlong }: RoofParams, eaves?: number, ridge?: number) {
  if (type === "flat") return `δώμα${parapet ? `, στηθαίο ${parapet.toFixed(2)} m` : ""}`;
  return [
    `${type === "gable" ? "δίρριχτη" : "τετράριχτη"} ${pitchDeg}°`,
    eaves !== undefined && `γείσο ${levelText(eaves)}`,
    ridge !== undefined && `κορφιάς ${levelText(ridge)}`,
    `προεξοχή ${overhang.toFixed(2)} m`,
    ridgeAlong === "short" && "κορφιάς στη μικρή διάσταση",
  ]
    .filter(Boolean)
    .join(", ");
}
