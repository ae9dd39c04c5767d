/*
 * Writes what stands around the house into an IFC model: pergolas, pools and the like on their
 * storeys, and the terrain, plot outline, neighbours, roads and trees on the site. The exported
 * functions work on one shared `IfcBuilding`, which makes the shapes and products. Garden elements
 * are pushed to the `elements` of their storey, whereas terrain and plot are tied to the site at
 * once by `contain`. The surroundings gather in `ifc.site.elements` and are contained together at
 * the end.
 */
import type { BimModel, BimSite, SiteElement, TerrainGrid } from "../../bim/model";
import { groundHeight } from "../../bim/terrainHeight";
import type { Ring } from "../../geometry/polygon";
import { add, dist, mul, norm, type Point, perp, sub } from "../../geometry/vector";
import { COMPASS_GR } from "../../scene/compass";
import type { SurroundingsSheet } from "../../scene/surroundings";
import { neighbourSolids } from "../../site/neighbourSolids";
import { treeHeight } from "../../site/treeHeight";
import type { IfcBuilding, Product } from "./ifcBuilding";
import { str } from "./stepWriter";

/** What IFC has no better word for. */
const PROXY = "IFCBUILDINGELEMENTPROXY";

const NAMES: Record<SiteElement["kind"], string> = {
  pergola: "Πέργκολα",
  chimney: "Καμινάδα",
  skylight: "Φεγγίτης",
  pool: "Πισίνα",
  planter: "Ζαρντινιέρα",
  paving: "Πλακόστρωση",
};

/** Metres. */
const LOWEST = 0.02;

export function addSiteElements(ifc: IfcBuilding, { siteElements = [] }: BimModel): void {
  for (const element of siteElements) {
    const { id, kind, polygon, elevation, height } = element;
    const storey = ifc.storeyOf(element);
    // A pool is dug down by its height.
    const bottom = kind === "pool" ? elevation - height : elevation;
    // The place is relative to the storey: a pool 1.5 deep at elevation 0, on a storey at 0,
    // starts at -1.5 and its body rises back to 0. An extrusion needs some depth, so a paving of
    // height 0 still gets 0.02.
    const written = ifc.product(storey, {
      type: PROXY,
      name: `${NAMES[kind]} ${id}`,
      description: kind,
      at: [0, 0, bottom - storey.elevation],
      shape: ifc.shapeOf(ifc.extrudedPoly(polygon, Math.max(LOWEST, height))),
      more: `${str(id)},.NOTDEFINED.`,
      material: kind === "pergola" ? "wood" : "concrete",
    });
    storey.elements.push(written);
  }
}

/** Rows and columns of a terrain that is written; larger ones are thinned out. */
const MOST_NODES = 80;

export function addTerrain(ifc: IfcBuilding, site: BimSite | null | undefined): void {
  if (!site?.terrain) return;
  const { datum } = site.terrain;
  const { positions, indices } = terrainMesh(site.terrain);
  const ground = ifc.product(ifc.site, {
    type: "IFCGEOGRAPHICELEMENT",
    name: "Έδαφος (τοπογραφικό)",
    // Older projects don't know the height of their ±0.00.
    description: Number.isFinite(datum) ? `στάθμη ±0.00 = ${datum.toFixed(2)} m` : undefined,
    shape: ifc.shapeOf(ifc.faceSet(positions, indices), "Tessellation"),
    more: "$,.TERRAIN.",
  });
  ifc.contain(ifc.site, [ground]);
  // The plot goes out only along with a terrain; fewer than three points enclose no area.
  if (site.boundary && site.boundary.length >= 3) addPlot(ifc, site.boundary, site.plotArea);
}

/**
 * Keeps every `step`-th row and column and joins the nodes to triangles. One step serves both
 * directions, so that the cells stay square: 161 × 121 nodes give 161 / 80, rounded up to 3, and
 * so 54 × 41 nodes.
 */
function terrainMesh({ cols, rows, minX, minY, cellSize, heights }: TerrainGrid) {
  const step = Math.max(1, Math.ceil(Math.max(cols, rows) / MOST_NODES));
  const across = Math.floor((cols - 1) / step) + 1;
  const up = Math.floor((rows - 1) / step) + 1;
  const positions: number[] = [];
  const indices: number[] = [];
  for (let r = 0; r < up; r++) {
    for (let c = 0; c < across; c++) {
      const [row, column] = [r * step, c * step];
      positions.push(minX + column * cellSize, minY + row * cellSize, heights[row * cols + column]);
      // Nodes of the last row and column begin no cell, they only close the ones before them.
      if (r + 1 === up || c + 1 === across) continue;
      // The cell's corner with the lowest row and column, counted from 0. Both triangles run
      // counter-clockwise as seen from above, so the ground faces up.
      const a = r * across + c;
      indices.push(a, a + 1, a + across + 1, a, a + across + 1, a + across);
    }
  }
  return { positions, indices };
}

/**
 * The plot is a flat curve without a body, so its area is told in the description only.
 */
function addPlot(ifc: IfcBuilding, boundary: Ring, area: number): void {
  const plot = ifc.product(ifc.site, {
    type: PROXY,
    name: "Όρια οικοπέδου",
    description: `${area} m²`,
    shape: ifc.representation("FootPrint", "Curve2D", [ifc.polyCurve(boundary)]),
    more: "$,.NOTDEFINED.",
  });
  ifc.contain(ifc.site, [plot]);
}

/** Metres. */
const USUAL_ROAD_WIDTH = 5;
const ROAD_DEPTH = 0.05;
/**
 * Metres; a shorter stretch is skipped, since two points that coincide give no direction to widen
 * it across.
 */
const SHORTEST_ROAD = 0.05;

/** Neighbour buildings, roads and trees, as plain bodies on the ground. */
export function addSurroundings(
  ifc: IfcBuilding,
  bim: BimModel,
  northAngleDeg: number,
  sheet: SurroundingsSheet | null,
): void {
  const { site } = bim;
  const groundAt = (place: Point) => groundHeight(bim, place);
  // Queues one body on the site, with its outline in plan coordinates and its underside at `z`.
  const stand = (name: string, description: string, outline: Ring, height: number, z: number) => {
    const shape = ifc.shapeOf(ifc.extrudedPoly(outline, height));
    const body: Product = { type: PROXY, name, description, at: [0, 0, z], shape, more: "$,.NOTDEFINED." };
    ifc.site.elements.push(ifc.product(ifc.site, body));
  };

  for (const { dir, outline, baseZ, height, heightFrom } of neighbourSolids(bim, northAngleDeg, sheet)) {
    // Marks a height that was merely assumed, as the name is where a reader sees it.
    const guess = heightFrom === "default" ? " (εκτίμηση)" : "";
    const name = `Γειτονικό κτίριο (${COMPASS_GR[dir]}) — ύψος ${height.toFixed(1)} m${guess}`;
    stand(name, "neighbour", outline, height, baseZ);
  }
  for (const [k, road] of (site?.roads ?? []).entries()) {
    const width = site?.roadWidths?.[k] ?? USUAL_ROAD_WIDTH;
    // `slice(1)` shifts the index by one, so `road[j]` is the point before `end`: three points
    // make the stretches 1.1 and 1.2.
    for (const [j, end] of road.slice(1).entries()) {
      const start = road[j];
      if (dist(start, end) < SHORTEST_ROAD) continue;
      const aside = mul(perp(norm(sub(end, start))), width / 2);
      const quad = [add(start, aside), sub(start, aside), sub(end, aside), add(end, aside)];
      // The body lies level, so it takes the mean of the ground at both ends: 1.0 and 1.4 give
      // 1.2.
      const z = (groundAt(start) + groundAt(end)) / 2;
      stand(`Δρόμος ${k + 1}.${j + 1}`, "road", quad, ROAD_DEPTH, z);
    }
  }
  for (const [k, { position, radius }] of (site?.trees ?? []).entries()) {
    // Eight corners on the crown's circle, 45° apart, stand for the round tree.
    const crown = Array.from({ length: 8 }, (_, i): Point => {
      const turn = (i * Math.PI) / 4;
      return add(position, [radius * Math.cos(turn), radius * Math.sin(turn)]);
    });
    stand(`Δέντρο ${k + 1}`, "tree", crown, treeHeight(radius), groundAt(position));
  }
  // Has to follow the last `stand`, as it ties the whole list to the site in one go.
  if (ifc.site.elements.length > 0) ifc.contain(ifc.site, ifc.site.elements);
}
