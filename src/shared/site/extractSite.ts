import { boxOfLine, findByPlace } from "../bim/geometry/boxIndex";
import type { DxfEntity } from "../dxf/model";
import { type BBox, bboxOfPoints, bboxSize } from "../geometry/box";
import { pointInPolygon, polygonCentroid, type Ring } from "../geometry/polygon";
import { mul } from "../geometry/vector";
import { counted } from "../text/counted";
import { onGround } from "./groundLabels";
import { heightFromStoreyText } from "./storeyText";
import { surveyEntities } from "./surveyEntities";
import { heightsWritten, readContours, readSpots, surveyedPoints } from "./surveyHeights";
import { writtenToMeters } from "./surveyLabels";
import { linesOf, plotAmong, readRings, sortBuildings } from "./surveyOutlines";
import type { ProjectSite, SiteData, SiteLayerRole } from "./types";
import { withoutStrays } from "./withoutStrays";

/** Reads the survey. What can't be used is left out, and `warnings` say what is missing. */
export function extractSite({ dxf, interpretation }: Pick<ProjectSite, "dxf" | "interpretation">): SiteData {
  const { unit, toMeters } = interpretation.units;
  const scale = { drawn: toMeters, written: writtenToMeters(unit) };
  const roles = new Map(interpretation.layers.map(({ name, role }) => [name, role]));
  const entities = surveyEntities(dxf);
  const on = (role: SiteLayerRole) => entities.filter(({ layer }) => roles.get(layer) === role);

  const labels = heightsWritten(entities, dxf.blocks, scale);
  const surveyed = readSpots(on("spot"), labels, dxf.blocks, scale);
  const drawn = readContours(on("contour"), onGround(labels, surveyed), scale);
  const points = [
    ...drawn.spots,
    ...surveyed,
    // Surveyors put the points of a kerb or wall on its own layer.
    ...(["contour", "boundary", "road", "tree"] as const).flatMap((role) =>
      surveyedPoints(on(role), dxf.blocks, scale),
    ),
  ];
  const { contours, spots, strays } = withoutStrays({ contours: drawn.contours, spots: points });
  const boundary = plotAmong(readRings(on("boundary"), toMeters), dxf.texts);
  const { buildingOutline, neighbours } = sortBuildings(readRings(on("building"), toMeters), boundary);
  const roads = on("road").flatMap((entity) => linesOf(entity, toMeters));

  const warnings: string[] = [];
  if (drawn.unlabelled > 0)
    warnings.push(
      `${counted(drawn.unlabelled, "ισοϋψής χωρίς υψόμετρο (ούτε Z ούτε ετικέτα κοντά) — αγνοείται", "ισοϋψείς χωρίς υψόμετρο (ούτε Z ούτε ετικέτα κοντά) — αγνοούνται")}.`,
    );
  if (strays > 0)
    warnings.push(
      `${counted(strays, "υψόμετρο μακριά από όλα τα άλλα — αγνοείται", "υψόμετρα μακριά από όλα τα άλλα — αγνοούνται")}.`,
    );
  if (contours.length + spots.length === 0)
    warnings.push("Δεν βρέθηκαν υψόμετρα (ισοϋψείς με Z/ετικέτες ή σημεία) — το έδαφος θα είναι επίπεδο.");
  if (!boundary) warnings.push("Δεν βρέθηκαν όρια οικοπέδου (κλειστό περίγραμμα σε layer ορίων).");

  const storeyTexts = dxf.texts
    .filter(({ text }) => text.length <= 40)
    .map(({ text, position }) => ({ p: mul(position, toMeters), height: heightFromStoreyText(text) }))
    .filter(({ height }) => height !== null);
  const storeyTextsIn = findByPlace(storeyTexts, ({ p }) => boxOfLine(p));
  const heightOf = (ring: Ring) =>
    storeyTextsIn(bboxOfPoints(ring)).find(({ p }) => pointInPolygon(p, ring))?.height ?? null;
  return {
    contours,
    spots,
    boundary,
    buildingOutline,
    neighbours,
    neighbourHeights: neighbours.map(heightOf),
    roads,
    trees: on("tree").flatMap((entity) => treeOf(entity, toMeters) ?? []),
    bbox: bboxOfPoints([
      ...contours.flatMap(({ points }) => points),
      ...spots.map(({ p }) => p),
      ...(boundary ?? []),
      ...(buildingOutline ?? []),
      ...roads.flat(),
    ]),
    warnings,
  };
}

/** Crowns, metres. */
const [SMALLEST_TREE, USUAL_TREE, LARGEST_TREE] = [0.8, 1.8, 6];
const crown = (radius: number) => Math.min(LARGEST_TREE, Math.max(SMALLEST_TREE, radius));

function treeOf(entity: DxfEntity, toMeters: number): SiteData["trees"][number] | null {
  if (entity.kind === "circle")
    return { position: mul(entity.center, toMeters), radius: crown(entity.radius * toMeters) };
  if (entity.kind === "insert") return { position: mul(entity.position, toMeters), radius: USUAL_TREE };
  if (entity.kind !== "polyline" || !entity.closed) return null;
  const outline = entity.points.map((p) => mul(p, toMeters));
  const size = bboxSize(bboxOfPoints(outline) as BBox);
  return { position: polygonCentroid(outline), radius: crown(Math.max(...size) / 2) };
}
