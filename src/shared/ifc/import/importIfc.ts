import type { BimModel, Space } from "../../bim/model";
import { moveOfRooms } from "../../bim/movedRooms";
import type { BuildParams } from "../../bim/params";
import { effortFor } from "../../effort";
import type { Ring } from "../../geometry/polygon";
import { type Point, round } from "../../geometry/vector";
import { type Point3, sub3 } from "../../geometry/vector3";
import { counted } from "../../text/counted";
import type { BooleanCounts, MeshBoolean } from "../geometry/evaluator";
import { IfcGeometry } from "../geometry/ifcGeometry";
import { parseStep } from "../step/parseStep";
import type { StepModel } from "../step/stepModel";
import { withoutCeilingsAboveRoofs } from "./ceilings";
import { encodeMesh, importMeshes, shownProducts } from "./importedMeshes";
import { readGroundLevel, readLocation } from "./location";
import { readRelations } from "./relations";
import { importSlabs } from "./slabs";
import { type IfcSource, PlanReach, readStoreys, type SourceStorey, stepCounter } from "./source";
import { importColumns, importSpaces } from "./spaces";
import { boundsOf, statsOf, storeysOf } from "./totals";
import { importWalls, type WallImport } from "./walls";

export interface IfcImportResult {
  bim: BimModel;
  params: Partial<BuildParams>;
  info: IfcImportReport;
  warnings: string[];
}

export interface IfcImportReport {
  schema: string;
  /** The program that wrote the file. */
  application: string;
  storeys: { name: string; elevation: number }[];
  /** Instances of each type in the file. */
  counts: Record<string, number>;
  converted: Record<"walls" | "wallsAsMesh" | "openings" | "slabs" | "spaces" | "columns" | "meshes", number>;
  booleans: BooleanCounts;
}

/**
 * The building in an IFC text: walls, slabs, rooms and columns as records where their shapes allow it, everything else
 * as meshes. Heights count from the ground floor, and a plan far from the origin moves near it: its origin is `last`, that
 * of the version before, where there is one; in a file with other coordinates `lastRooms` tell its place. A text without a
 * building gives an empty model. Without `csg` nothing is cut.
 */
export function importIfc(
  text: string,
  _fileName: string,
  base: Pick<BuildParams, "storeyHeight">,
  {
    csg,
    last,
    lastRooms = [],
    onProgress = () => {},
  }: {
    csg?: MeshBoolean;
    last?: Partial<Point3>;
    lastRooms?: readonly Space[];
    onProgress?(share: number): void;
  } = {},
): IfcImportResult {
  const m = parseStep(text);
  const geometry = new IfcGeometry(m, { csg, effort: effortFor(text.length) });
  const levels = readStoreys(m, geometry);
  const relations = readRelations(m);
  const products = shownProducts(m);
  const step = stepCounter(products.length + m.ofType("IFCSPACE").length, onProgress);
  const source: IfcSource = {
    ...{ m, geometry, csg: geometry.csg, relations, storeys: levels },
    ...{ meshes: [], reach: new PlanReach(), step },
  };
  const found = importWalls(source);
  const elements = {
    walls: found.walls,
    openings: found.openings,
    slabs: importSlabs(source),
    spaces: importSpaces(source),
    columns: importColumns(source),
  };
  importMeshes(source, products, found.fillers);
  elements.spaces = withoutCeilingsAboveRoofs(elements.spaces, elements.slabs, source.meshes);

  const isThere = last && isNear(source.reach, last) && hasLevelAt(levels, last[2]);
  const origin = isThere ? last : (moveOfRooms(lastRooms, elements.spaces) ?? last);
  const ground = groundOf(levels, origin?.[2]);
  const shift = shiftOf(source.reach, levels[ground]?.elevation ?? 0, origin);
  const place = readLocation(m);
  const moved = {
    ...moveElements(elements, shift),
    imported: source.meshes.map((draft, i) => encodeMesh(m, draft, i, shift)),
  };
  const storeys = storeysOf(levels, ground, moved, base.storeyHeight);
  const boxes = source.meshes.map(({ box }) => ({ min: sub3(box.min, shift), max: sub3(box.max, shift) }));
  const bounds = boundsOf({ ...moved, storeys }, boxes);
  const bim: BimModel = {
    storeys,
    ...moved,
    furniture: [],
    stairs: [],
    railings: [],
    roof: null,
    ...bounds,
    ...readGroundLevel(m, geometry, shift[2]),
    warnings: warningsOf(source, found, shift),
    stats: statsOf({ ...moved, storeys }, bounds.bbox, countStairs(source)),
    fileSays: { origin: shift, ...place },
  };
  const heights = storeys.map(({ height }) => height);
  return {
    bim,
    params: {
      storeys: storeys.length,
      storeyHeight: round(median(heights), 2) || base.storeyHeight,
      ...place,
    },
    info: reportOf(m, bim, found, geometry.booleans),
    warnings: bim.warnings,
  };
}

/** Each may be several meshes. */
const countStairs = ({ meshes }: IfcSource): number =>
  new Set(meshes.filter(({ product }) => /^IFCSTAIR(FLIGHT)?$/.test(product.type)).map(({ product }) => product.id))
    .size;

/** The upper one of two middle values. */
export const median = (values: readonly number[]): number =>
  [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0;

/** The storey at ±0.00: the one nearest to zero, or to the last version's, within a metre, else the lowest. */
function groundOf(storeys: readonly SourceStorey[], zero?: number): number {
  const heights = storeys.map(({ elevation }) => Math.abs(elevation - (zero ?? 0)));
  return hasLevelAt(storeys, zero) ? heights.indexOf(Math.min(...heights)) : 0;
}

const hasLevelAt = (storeys: readonly SourceStorey[], zero = 0): boolean =>
  storeys.some(({ elevation }) => Math.abs(elevation - zero) < 1);

/** Metres from the origin up to which a plan stays where it is. */
const FAR = 2000;

const isNear = ({ minX, minY }: PlanReach, [x = Infinity, y = Infinity]: Partial<Point3>): boolean =>
  Math.max(Math.abs(minX - x), Math.abs(minY - y)) <= FAR;

/** A porch that is added on the west doesn't move the house. */
function shiftOf(reach: PlanReach, zero: number, last: Partial<Point3> = []): Point3 {
  const [x = 0, y = 0] = last;
  if (isNear(reach, last)) return [x, y, zero];
  return reach.farthest > FAR ? [Math.floor(reach.minX), Math.floor(reach.minY), zero] : [0, 0, zero];
}

type Elements = Pick<BimModel, "walls" | "openings" | "slabs" | "spaces" | "columns">;

function moveElements({ walls, openings, slabs, spaces, columns }: Elements, [dx, dy, dz]: Point3): Elements {
  const point = ([x, y]: Point): Point => [round(x - dx, 3), round(y - dy, 3)];
  const ring = (points: Ring): Ring => points.map(point);
  const lowered = <Element extends { elevation: number }>(element: Element): Element => ({
    ...element,
    elevation: round(element.elevation - dz, 3),
  });
  return {
    walls: walls.map((wall) => ({ ...lowered(wall), start: point(wall.start), end: point(wall.end) })),
    openings: openings.map((opening) => ({ ...opening, center: point(opening.center) })),
    slabs: slabs.map((slab) => ({ ...lowered(slab), polygon: slab.polygon.map(ring) })),
    spaces: spaces.map((space) => {
      const polygon = ring(space.polygon);
      return { ...lowered(space), polygon, boundary: polygon, centroid: point(space.centroid) };
    }),
    columns: columns.map((column) => ({ ...lowered(column), polygon: ring(column.polygon) })),
  };
}

function warningsOf({ storeys, meshes, csg, geometry }: IfcSource, found: WallImport, [dx, dy]: Point3): string[] {
  const { walls, asMesh, clipped, voidsCut } = found;
  const cuts = voidsCut > 0 ? ` (${counted(voidsCut, "άνοιγμα αποκόπηκε", "ανοίγματα αποκόπηκαν")} με CSG)` : "";
  const odd = asMesh - clipped;
  const all = [
    storeys.length === 0 && "Το IFC δεν έχει IfcBuildingStorey — οι όροφοι διαβάστηκαν από τη γεωμετρία.",
    (dx !== 0 || dy !== 0) &&
      `Οι συντεταγμένες του IFC μετατοπίστηκαν κατά (${-dx}, ${-dy}) m για αριθμητική ακρίβεια.`,
    walls.length + meshes.length === 0 && "Δεν βρέθηκε γεωμετρία στο IFC (καμία υποστηριζόμενη αναπαράσταση Body).",
    odd > 0 &&
      `${counted(odd, "τοίχος με μη ορθογωνικό ίχνος (καμπύλος/σύνθετος) εισήχθη", "τοίχοι με μη ορθογωνικό ίχνος (καμπύλοι/σύνθετοι) εισήχθησαν")} ως γεωμετρία${
        csg ? cuts : " — τα ανοίγματά τους δεν αποκόπτονται"
      }.`,
    clipped > 0 &&
      `${counted(clipped, "τοίχος με αποκοπή (clipping: αέτωμα/στέγη) εισήχθη", "τοίχοι με αποκοπή (clipping: αέτωμα/στέγη) εισήχθησαν")} ως γεωμετρία με την αποκοπή υπολογισμένη (CSG) — δεν μετρούν στις ποσότητες τοίχων.`,
    ...geometry.warnings,
  ];
  return [...new Set(all.filter((text) => text !== false))];
}

function reportOf(m: StepModel, bim: BimModel, found: WallImport, booleans: BooleanCounts): IfcImportReport {
  const program = m.ofType("IFCAPPLICATION")[0];
  const counts = Array.from(m.byType, ([type, ids]) => [type, ids.length] as const);
  return {
    schema: m.header.schema,
    application: program ? `${m.argStr(program, 2)} ${m.argStr(program, 1)}`.trim() : m.header.description.join(" "),
    storeys: bim.storeys.map(({ name, elevation }) => ({ name, elevation })),
    counts: Object.fromEntries(counts.filter(([type]) => type.startsWith("IFC"))),
    converted: {
      walls: bim.walls.length,
      wallsAsMesh: found.asMesh,
      openings: bim.openings.length,
      slabs: bim.slabs.length,
      spaces: bim.spaces.length,
      columns: bim.columns.length,
      meshes: bim.imported?.length ?? 0,
    },
    booleans: { ...booleans },
  };
}
