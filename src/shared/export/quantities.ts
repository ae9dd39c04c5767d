import { coveredArea } from "../bim/geometry/coveredArea";
import type { BimModel, Earthworks, Opening, Slab, Space, Wall } from "../bim/model";
import type { BuildParams } from "../bim/params";
import { enclosedBy, holesOf, isBalcony, netArea, outlineOf } from "../bim/spaces";
import { COMPASS_SHORT, COMPASS8 } from "../geometry/compass";
import { pointInPolygon, polygonArea, type Ring } from "../geometry/polygon";
import { dist, type Point, round } from "../geometry/vector";
import type { OpeningKind } from "../interpretation/record";
import { areaOf, isWindow, type MeasuredWall, measureWall } from "./measuredWalls";
import { roofArea } from "./roofArea";

/** What there is to build and to buy. Metres, m² and m³. */
export interface QuantityTakeoff {
  storeys: StoreyQuantities[];
  totals: {
    grossArea: number;
    netArea: number;
    extWallAreaNet: number;
    intWallAreaNet: number;
    wallVolume: number;
    doorCount: number;
    windowCount: number;
    glazingArea: number;
    roofArea: number;
    balconyArea: number;
    stairCount: number;
    slabVolume: number;
  };
  /** What stands round the plot, on whichever layer it was drawn; no part of the house's masonry. */
  fences?: { length: number; area: number; volume: number };
  plot?: PlotQuantities;
  /** Doors first, the widest of each kind first. */
  schedule: OpeningRow[];
  /** The sectors of `ORIENT`, also those without a wall. */
  orientation: OrientationRow[];
}

/** Net wall areas are those without the openings. */
export interface StoreyQuantities {
  storey: number;
  name: string;
  grossArea: number;
  netArea: number;
  rooms: { name: string; area: number; perimeter: number; volume: number }[];
  extWallLength: number;
  intWallLength: number;
  extWallAreaGross: number;
  extWallAreaNet: number;
  intWallAreaGross: number;
  intWallAreaNet: number;
  wallVolume: number;
  doorCount: number;
  windowCount: number;
  /** In exterior walls. */
  glazingArea: number;
  balconyArea: number;
}

export interface OpeningRow {
  kind: OpeningKind;
  width: number;
  height: number;
  count: number;
  area: number;
}

export interface OrientationRow {
  label: string;
  azimuthFrom: number;
  azimuthTo: number;
  wallArea: number;
  glazingArea: number;
}

export interface PlotQuantities {
  area: number;
  /** Share of the plot under the building. */
  coverage: number;
  /** Floor area over plot area. */
  far: number;
  footprintArea: number;
  earthworks?: Earthworks;
}

/** Eight sectors of 45°, clockwise from the one around true north. */
export const ORIENT = COMPASS8.map((direction, k) => ({
  label: COMPASS_SHORT[direction],
  azimuthFrom: (k * 45 + 337.5) % 360,
  azimuthTo: k * 45 + 22.5,
}));

/** The latest take-off of each model; a model is replaced and never changed. */
const known = new WeakMap<BimModel, { northAngleDeg: number; takeoff: QuantityTakeoff }>();

export function computeQuantities(
  bim: BimModel,
  { northAngleDeg }: Pick<BuildParams, "northAngleDeg">,
): QuantityTakeoff {
  const latest = known.get(bim);
  if (latest?.northAngleDeg === northAngleDeg) return latest.takeoff;
  const takeoff = takeOff(bim, northAngleDeg);
  known.set(bim, { northAngleDeg, takeoff });
  return takeoff;
}

function takeOff(bim: BimModel, northAngleDeg: number): QuantityTakeoff {
  const byStorey = wallsByStorey(bim);
  const walls = byStorey.flat();
  const storeys = bim.storeys.map(({ index, name, enclosed }, k) => ({
    storey: index,
    name,
    ...floorQuantities(bim, index, enclosed),
    ...wallQuantities(byStorey[k]),
  }));
  const sum = (field: keyof Omit<StoreyQuantities, "name" | "rooms">, decimals: number) =>
    round(
      total(storeys, (storey) => storey[field]),
      decimals,
    );
  const [plot, fences] = [plotQuantities(bim), fenceQuantities(bim)];
  return {
    storeys,
    totals: {
      grossArea: sum("grossArea", 1),
      netArea: sum("netArea", 1),
      extWallAreaNet: sum("extWallAreaNet", 2),
      intWallAreaNet: sum("intWallAreaNet", 2),
      wallVolume: sum("wallVolume", 1),
      doorCount: sum("doorCount", 0),
      windowCount: sum("windowCount", 0),
      glazingArea: sum("glazingArea", 2),
      roofArea: round(roofArea(bim), 1),
      balconyArea: sum("balconyArea", 1),
      // Imported stairs are meshes, and no flights.
      stairCount: bim.stats.stairs ?? bim.stairs.length,
      slabVolume: round(
        total(bim.slabs, (slab) => plateArea(slab) * slab.thickness),
        2,
      ),
    },
    ...(fences && { fences }),
    ...(plot && { plot }),
    schedule: openingSchedule(walls.flatMap((wall) => wall.openings)),
    orientation: orientation(walls, northAngleDeg),
  };
}

const isFence = ({ kind }: Wall): boolean => kind === "fence";

/** In the order of the storeys. A roof's parapet belongs to no storey, and what stands round the plot is no house. */
function wallsByStorey(bim: BimModel): MeasuredWall[][] {
  const openingById = new Map(bim.openings.map((opening) => [opening.id, opening]));
  const walls = bim.walls.filter((wall) => !wall.id.startsWith("PW") && !isFence(wall));
  return bim.storeys.map(({ index }) =>
    walls
      .filter((wall) => wall.storey === index)
      .flatMap((wall) => {
        const own = wall.openings.map((id) => openingById.get(id)).filter((opening) => opening !== undefined);
        return measureWall(wall, own, bim);
      }),
  );
}

function fenceQuantities(bim: BimModel): QuantityTakeoff["fences"] {
  const fences = bim.walls.filter(isFence).flatMap((wall) => measureWall(wall, [], bim));
  if (fences.length === 0) return undefined;
  const sum = (field: "length" | "net" | "volume") =>
    round(
      total(fences, (fence) => fence[field]),
      2,
    );
  return { length: sum("length"), area: sum("net"), volume: sum("volume") };
}

function wallQuantities(walls: readonly MeasuredWall[]) {
  const openings = walls.flatMap((wall) => wall.openings);
  const windowCount = openings.filter(isWindow).length;
  const outer = walls.filter(({ isExterior }) => isExterior);
  const inner = walls.filter(({ isExterior }) => !isExterior);
  const sum = (of: readonly MeasuredWall[], field: "length" | "gross" | "net" | "volume" | "glazing") =>
    round(
      total(of, (wall) => wall[field]),
      2,
    );
  return {
    extWallLength: sum(outer, "length"),
    intWallLength: sum(inner, "length"),
    extWallAreaGross: sum(outer, "gross"),
    extWallAreaNet: sum(outer, "net"),
    intWallAreaGross: sum(inner, "gross"),
    intWallAreaNet: sum(inner, "net"),
    wallVolume: sum(walls, "volume"),
    doorCount: openings.length - windowCount,
    windowCount,
    glazingArea: sum(outer, "glazing"),
  };
}

function floorQuantities(bim: BimModel, storey: number, enclosed?: Ring[][]) {
  const { slabs, spaces } = bim;
  const own = slabs.filter((slab) => slab.storey === storey);
  const floors = own.filter((slab) => slab.kind === "floor");
  const rooms = spaces.filter((space) => space.storey === storey);
  // Some programs make a floor of many plates, and lay some over others.
  const inside = enclosed ?? floors.flatMap(enclosedBy);
  const porches = rooms.filter(
    (room) => room.isPorch && !room.isOpen && inside.some(([outline]) => pointInPolygon(room.centroid, outline)),
  );
  return {
    grossArea: round(Math.max(0, coveredArea(inside) - total(porches, ({ polygon }) => polygonArea(polygon))), 1),
    netArea: netArea(bim, storey),
    rooms: rooms.map((room) => ({
      name: `${room.name}${isBalcony(room, own) ? " (εξώστης)" : room.isPorch ? " (ημιυπαίθριος)" : ""}`,
      area: round(room.area, 2),
      perimeter: round(perimeter(room), 2),
      volume: round(room.area * room.height, 2),
    })),
    balconyArea: round(
      total(
        own.filter((slab) => slab.kind === "balcony"),
        plateArea,
      ),
      2,
    ),
  };
}

const ringArea = (ring: Point[]): number => Math.abs(polygonArea(ring));
/** Without its holes. */
const plateArea = (slab: Slab): number => ringArea(outlineOf(slab)) - total(holesOf(slab), ringArea);
const perimeter = ({ polygon }: Space): number => total(polygon, (p, i) => dist(p, polygon[(i + 1) % polygon.length]));

/** One row for each kind and size, to the centimetre. */
function openingSchedule(openings: readonly Opening[]): OpeningRow[] {
  const rows = new Map<string, OpeningRow>();
  for (const opening of openings) {
    const { kind, width, height } = opening;
    const key = `${kind} ${width.toFixed(2)} ${height.toFixed(2)}`;
    const row = rows.get(key) ?? { kind, width, height, count: 0, area: 0 };
    const count = row.count + 1;
    rows.set(key, { ...row, count, area: round(count * areaOf(opening), 2) });
  }
  return [...rows.values()].sort((a, b) => (a.kind === b.kind ? b.width - a.width : a.kind < b.kind ? -1 : 1));
}

function orientation(walls: readonly MeasuredWall[], northAngleDeg: number): OrientationRow[] {
  const sectors = ORIENT.map((sector) => ({ ...sector, wallArea: 0, glazingArea: 0 }));
  for (const { outward, inTheOpen } of walls) {
    if (!outward || !inTheOpen) continue;
    const sector = sectors[sectorOf(outward, northAngleDeg)];
    sector.wallArea += inTheOpen.net;
    sector.glazingArea += inTheOpen.glazing;
  }
  return sectors.map((sector) => ({
    ...sector,
    wallArea: round(sector.wallArea, 2),
    glazingArea: round(sector.glazingArea, 2),
  }));
}

/** Axis-parallel walls of a building turned by 22.5° lie on the line between two sectors. */
const ROUNDING = 1e-9;

function sectorOf([x, y]: Point, northAngleDeg: number): number {
  const azimuth = (Math.atan2(x, y) * 180) / Math.PI - northAngleDeg;
  return ((Math.floor((azimuth + 22.5 + ROUNDING) / 45) % 8) + 8) % 8;
}

function plotQuantities({ site, stats }: BimModel): PlotQuantities | null {
  if (!site || (!stats.plotArea && !site.earthworks)) return null;
  const { plotArea = 0, coverage = 0, farRatio = 0, footprintArea = 0 } = stats;
  return {
    area: plotArea,
    coverage,
    far: farRatio,
    footprintArea,
    ...(site.earthworks && { earthworks: site.earthworks }),
  };
}

const total = <T>(items: readonly T[], measure: (item: T, index: number) => number): number =>
  items.reduce((sum, item, index) => sum + measure(item, index), 0);
