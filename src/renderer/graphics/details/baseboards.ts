import { boxOfLine, findByPlace } from "../../../shared/bim/geometry/boxIndex";
import { distToRing } from "../../../shared/bim/geometry/ringEdges";
import type { BimModel } from "../../../shared/bim/model";
import { outlineOf } from "../../../shared/bim/spaces";
import { midpoint } from "../../../shared/bim/walls/measures";
import { lineSignedDist, projParam } from "../../../shared/geometry/segment";
import { plainMaterial } from "../kit/plainMaterial";
import { box } from "../kit/solids";
import type { SceneBuild } from "../kit/types";
import { type Edge, edgesOf, openingsBehind, pointOn, type Stretch, stretchesBetween } from "./edges";
import { detailSettings } from "./settings";

const BASEBOARD = plainMaterial("Σοβατεπί", "#f4f2ee", 0.5);
const HEIGHT = 0.07;
/** What the frame of a door takes beside it. */
const FRAME = 0.05;

/** Along the walls of every room, with gaps at its doors. */
export function addBaseboards({ bim, setup, pool, root, geometries }: SceneBuild): void {
  const { baseboards, level } = detailSettings(setup);
  if (!baseboards || level === "basic") return;
  const material = pool.get(BASEBOARD);
  const wells = bim.slabs.flatMap(({ id, storey, polygon }) =>
    polygon.slice(1).map((well) => ({ id, storey, polygon: well })),
  );
  const sides = [...bim.spaces, ...wells].flatMap(({ id, storey, polygon }) =>
    edgesOf(polygon).map((edge) => ({ id, storey, edge })),
  );
  const sidesNear = findByPlace(sides, ({ edge }) => boxOfLine(edge.start, edge.end));
  for (const { id, storey, polygon, elevation } of bim.spaces) {
    for (const edge of edgesOf(polygon)) {
      if (edge.length < 0.3 || isRim(edge, storey, bim)) continue;
      const doorways = openingsBehind(edge, storey, [elevation, elevation + HEIGHT], bim);
      const beside = sidesNear(boxOfLine(edge.start, edge.end), NO_WALL);
      const open = beside.filter((side) => side.id !== id && side.storey === storey);
      const gaps = [
        ...doorways.map(([from, to]): Stretch => [from - FRAME, to + FRAME]),
        ...open.flatMap((side) => openTo(side.edge, edge)),
      ];
      for (const [from, to] of stretchesBetween(gaps, edge.length)) {
        const at = pointOn(edge, (from + to) / 2, -0.007);
        root.add(
          box(
            to - from,
            0.014,
            HEIGHT,
            ...at,
            elevation + HEIGHT / 2,
            material,
            geometries,
            edge.angle,
            `baseboard:${id}`,
          ),
        );
      }
    }
  }
}

/** Metres between two rooms that are one, as a kitchen and the living room before it in some building files. */
const NO_WALL = 0.03;

/** The stretch of an edge along which another room, or a stairwell, begins. */
function openTo(other: Edge, { start, end }: Edge): Stretch[] {
  const ends = [other.start, other.end];
  if (ends.some((p) => Math.abs(lineSignedDist(start, end, p)) > NO_WALL)) return [];
  const [from, to] = ends.map((p) => projParam(start, end, p)).sort((a, b) => a - b);
  return [[Math.max(0, from), to]];
}

/** On the edge of its slab a porch or a balcony has no wall. */
const isRim = ({ start, end }: Edge, storey: number, { slabs }: BimModel): boolean =>
  slabs.some(
    (slab) =>
      slab.kind !== "roof" && slab.storey === storey && distToRing(midpoint(start, end), outlineOf(slab)) < 0.03,
  );
