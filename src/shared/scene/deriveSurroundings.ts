/*
 * Turns the survey of a site into short Greek notes on what lies in which compass direction:
 * roads, the plot's limit, trees, slopes and neighbours. Each kind has its own function that
 * returns findings without a source; `deriveSurroundings` marks them as survey and merges them
 * behind the kept notes. Directions are taken from the centre of the building's box and turned by
 * the north angle. Nothing passed in is changed, and a model without a site yields just the kept
 * notes.
 */
import type { BimModel, BimSite, TerrainGrid } from "../bim/model";
import type { BuildParams } from "../bim/params";
import { type BBox, bboxCenter, bboxSize } from "../geometry/box";
import { polygonCentroid, type Ring } from "../geometry/polygon";
import { closestPointOnSeg } from "../geometry/segment";
import { add, dist, mul, type Point, round } from "../geometry/vector";
import { counted } from "../text/counted";
import { bearingOf, COMPASS8, type Compass, compassOf } from "./compass";
import { dirVector } from "./directions";
import { rayToPolygon } from "./outsideOfWall";
import type { SurroundingItem, SurroundingsSheet } from "./surroundings";

/** The sheet with everything that the survey tells read anew. What the user or the AI wrote stays and comes first. */
export function deriveSurroundings(
  bim: BimModel,
  params: Pick<BuildParams, "northAngleDeg" | "location">,
  existing?: SurroundingsSheet | null,
): SurroundingsSheet {
  // Old survey notes are dropped first, so that something gone from the survey doesn't linger on
  // the sheet.
  const kept = existing?.items.filter((item) => item.source !== "survey") ?? [];
  const items = [...kept];
  for (const found of bim.site ? surveyItems(bim.site, bim.bbox, params.northAngleDeg) : []) {
    // Compares with the notes added in this loop too, so one note per direction and kind comes
    // from the survey, the first found. A user's note on a road in the north thus keeps out every
    // surveyed road there, but not a fence.
    const known = items.some((item) => item.dir === found.dir && item.kind === found.kind);
    if (!known) items.push({ ...found, source: "survey" });
  }
  // An empty neighbourhood also falls back to the location's name, hence `||` and not `??`.
  // `locked` is only carried over: it doesn't stop the reading here.
  return {
    neighbourhood: existing?.neighbourhood || params.location.name || "",
    items,
    locked: existing?.locked ?? false,
    source: kept.length > 0 ? "mixed" : "survey",
  };
}

type Found = Omit<SurroundingItem, "source">;

function surveyItems(site: BimSite, building: BBox, north: number): Found[] {
  const centre = bboxCenter(building);
  const directionOf = (p: Point) => compassOf(bearingOf(p[0] - centre[0], p[1] - centre[1], north));
  return [
    ...roadItems(site.roads, centre, directionOf),
    ...plotItems(site.boundary ?? [], building, north),
    ...treeItems(site.trees, directionOf),
    ...(site.terrain ? slopeItems(site.terrain, building, north) : []),
    ...neighbourItems(site.neighbours, centre, directionOf),
  ];
}

type DirectionOf = (p: Point) => Compass;

function roadItems(roads: readonly Point[][], centre: Point, directionOf: DirectionOf): Found[] {
  return roads
    .filter((road) => road.length > 0)
    .map((road) => {
      const nearest = nearestOnPath(road, centre);
      const distance = round(dist(nearest, centre), 0);
      return { dir: directionOf(nearest), kind: "road", text: `δρόμος σε απόσταση ~${distance} m`, distance };
    });
}

/** A long straight road has its vertices far away, where it leaves the survey. */
function nearestOnPath(path: readonly Point[], p: Point): Point {
  // Needs at least one vertex, which the filter in `roadItems` ensures; a path of a single vertex
  // skips the loop. For a road from (-100, 20) to (100, 20) and a centre at (0, 0) the result is
  // (0, 20), 20 m away, though both vertices are 102 m off.
  let nearest = path[0];
  for (let i = 1; i < path.length; i++) {
    const { point } = closestPointOnSeg(p, path[i - 1], path[i]);
    if (dist(point, p) < dist(nearest, p)) nearest = point;
  }
  return nearest;
}

/** What lies between each main side of the building and the plot's limit: a wall close by, or a garden. */
function plotItems(boundary: Ring, building: BBox, north: number): Found[] {
  // Fewer than three points enclose nothing; this also covers a survey without a boundary.
  if (boundary.length < 3) return [];
  const { minX, minY, maxX, maxY } = building;
  const outline: Ring = [
    [minX, minY],
    [maxX, minY],
    [maxX, maxY],
    [minX, maxY],
  ];
  const centre = bboxCenter(building);
  const items: Found[] = [];
  for (const dir of ["N", "E", "S", "W"] as const) {
    const towards = dirVector(dir, north);
    const limit = rayToPolygon(centre, towards, boundary);
    if (limit === null) continue;
    // Both lengths run from the centre along the same ray, so their difference is the free depth
    // before the facade. With the limit at 9 m and the facade at 5 m it is 4 m, a garden. A
    // building that reaches over the limit gives 0, not a negative depth.
    const setback = Math.max(0, limit - (rayToPolygon(centre, towards, outline) ?? 0));
    // Decided before rounding: 2.46 m is still a fence, though its text says 2.5 m.
    if (setback < 2.5) {
      const distance = round(setback, 1);
      items.push({ dir, kind: "fence", text: `όριο οικοπέδου / μαντρότοιχος σε ${distance} m από την όψη`, distance });
    } else {
      const distance = round(setback, 0);
      const text = `κήπος/αυλή βάθους ~${distance} m μέχρι το όριο του οικοπέδου`;
      items.push({ dir, kind: "garden", text, distance });
    }
  }
  return items;
}

/**
 * Counts per direction instead of returning a note for each tree, since the merge would keep only
 * the first of them.
 */
function treeItems(trees: BimSite["trees"], directionOf: DirectionOf): Found[] {
  const counts = new Map<Compass, number>();
  for (const tree of trees) {
    const dir = directionOf(tree.position);
    counts.set(dir, (counts.get(dir) ?? 0) + 1);
  }
  return [...counts].map(([dir, count]) => ({
    dir,
    kind: "trees",
    text: `${counted(count, "δέντρο", "δέντρα")} από το τοπογραφικό`,
  }));
}

/** The ground's steepest rise and fall around the building; ground flatter than 1.5 m says nothing. */
function slopeItems(terrain: TerrainGrid, building: BBox, north: number): Found[] {
  const centre = bboxCenter(building);
  // Measured from the centre, so a house of 10 × 20 m is probed 20 m out, and a small one at least
  // 12 m out.
  const reach = round(Math.max(12, ...bboxSize(building)), 1);
  const here = naturalHeight(terrain, centre);
  // Keeps the order of `COMPASS8`: the index of a height below is also the index of its direction.
  const heights = COMPASS8.map((dir) => naturalHeight(terrain, add(centre, mul(dirVector(dir, north), reach))));
  const highest = Math.max(...heights);
  const lowest = Math.min(...heights);
  // The spread among the eight points counts, not the difference from the centre. Heights from 99
  // to 101 around a centre at 100 pass with 2 m and give both a rise of 1 and a fall of -1.
  if (highest - lowest <= 1.5) return [];

  const items: Found[] = [];
  const rise = round(highest - here, 1);
  const fall = round(lowest - here, 1);
  // On a hilltop nothing rises, in a hollow nothing falls.
  if (rise > 0) {
    const text = `το έδαφος ανεβαίνει προς τα εκεί (+${rise} m στα ${reach} m)`;
    items.push({ dir: COMPASS8[heights.indexOf(highest)], kind: "slope-up", text });
  }
  if (fall < 0) {
    const text = `το έδαφος κατεβαίνει προς τα εκεί (${fall} m στα ${reach} m) — θέα προς αυτή την κατεύθυνση`;
    items.push({ dir: COMPASS8[heights.indexOf(lowest)], kind: "slope-down", text });
  }
  return items;
}

/** The ground at the nearest grid node, before it was levelled for the building. */
function naturalHeight({ minX, minY, cellSize, cols, rows, heights, natural }: TerrainGrid, [x, y]: Point): number {
  // Clamped, so a point beyond the grid takes the height of the edge. With `minX` 0, cells of 2 m
  // and 10 columns, x = 7.2 gives column 4 and x = 50 gives column 9.
  const column = Math.min(cols - 1, Math.max(0, round((x - minX) / cellSize, 0)));
  const row = Math.min(rows - 1, Math.max(0, round((y - minY) / cellSize, 0)));
  // Nodes are stored row by row. Without a natural ground the present heights serve, and a missing
  // node counts as 0.
  return (natural ?? heights)[row * cols + column] ?? 0;
}

/**
 * The distance runs from centre to centre, so the gap between the walls is smaller. An outline
 * carries no height, so all neighbours get the same one.
 */
function neighbourItems(outlines: readonly Ring[], centre: Point, directionOf: DirectionOf): Found[] {
  return outlines
    .filter((outline) => outline.length >= 3)
    .map((outline) => {
      const middle = polygonCentroid(outline);
      const distance = round(dist(middle, centre), 0);
      const text = `γειτονικό κτίριο σε απόσταση ~${distance} m`;
      return { dir: directionOf(middle), kind: "neighbour", text, distance, height: 6.5 };
    });
}
