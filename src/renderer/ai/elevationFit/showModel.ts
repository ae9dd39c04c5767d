/*
 * Finds where each elevation drawing lies on the model and makes a picture of the two together,
 * then adds the sections and roof plans as references. Coarse rasters of the sides come first,
 * because a sheet is compared with them to find its place; finer ones are drawn only for the
 * sheets that are shown. The result holds what the assistant sees as well as the numbers and ids
 * by which its answer is read.
 */
import type { FitElevationsRequest } from "../../../shared/ai/elevationFit";
import { alignSheet } from "../../../shared/bim/elevations/alignSheet";
import { elevationFaces, type ViewExtent, viewExtent } from "../../../shared/bim/elevations/faces";
import type { FitPicture } from "../../../shared/bim/elevations/fitFromAnswer";
import { type ElevationRaster, frameFor, rasterElevation } from "../../../shared/bim/elevations/raster";
import type { FitSheet, SheetAlignment, StoredFit } from "../../../shared/bim/elevations/storedFit";
import { type ElevationView, elevationViews } from "../../../shared/bim/elevations/views";
import type { BimModel } from "../../../shared/bim/model";
import { angDiff, bearingOf, COMPASS8, type Compass } from "../../../shared/geometry/compass";
import { sideFromText } from "../../../shared/reading/sheets/sheetWords";
import { overlayPicture, referencePicture } from "./fitPictures";
import { MOST_PICTURES } from "./fitSheets";

/** What one round shows the assistant. */
export interface Shown extends Pick<FitElevationsRequest, "views" | "references"> {
  /**
   * Model and fit are passed on as they were drawn, so that the answer is read against the same
   * state that it saw.
   */
  bim: BimModel;
  fit: StoredFit;
  /** As they lie on the model now. */
  sheets: FitSheet[];
  pictures: FitPicture[];
  /** Ids by their numbers, which are the same in all pictures. */
  openings: Map<number, string>;
}

/** Lays the drawings over the model, and draws both. `pause` lets the window live on between the pictures. */
export async function showModel(
  bim: BimModel,
  fit: StoredFit,
  northAngleDeg: number,
  pause: () => Promise<void>,
): Promise<Shown> {
  const sides = sidesOf(bim, northAngleDeg);
  const rasters: ElevationRaster[] = [];
  for (const side of sides) {
    await pause();
    // This size serves the alignment alone; the pictures that are sent are drawn anew at 1500.
    rasters.push(side.raster(900, side.extent));
  }
  const sheets: FitSheet[] = [];
  for (const sheet of fit.sheets) {
    if (sheet.kind === "elevation") await pause();
    sheets.push(sheet.kind === "elevation" ? laidOver(sheet, sides, rasters) : sheet);
  }

  // One numbering for the whole round. Its map of openings is still empty here and fills while the
  // pictures are made.
  const { openings, numberOf, openingOf } = numbering(bim);
  const pictures: FitPicture[] = [];
  const views: Shown["views"] = [];
  // The best fits come first, so the limit cuts off the worst. The sort works on a new list and
  // leaves the order of the sheets alone.
  const elevations = sheets
    .flatMap((sheet) => (sheet.align ? [{ sheet, align: sheet.align }] : []))
    .sort((a, b) => b.align.fit - a.align.fit)
    .slice(0, MOST_PICTURES.elevation);
  for (const { sheet, align } of elevations) {
    await pause();
    // The view of an alignment is an index into the sides, so sides and rasters must keep the same
    // order.
    const { view, extent, ...side } = sides[align.view];
    const uLeft = extent.u0;
    // Counted from 1 over the elevations; the same number stands in pictures and in views, which
    // ties an answer to its sheet.
    const n = pictures.length + 1;
    const raster = side.raster(1500, withDrawnRoof(extent, sheet, align));
    const { base64, ...facts } = overlayPicture({ raster, sheet, align, uLeft, numberOf, openingOf });
    pictures.push({ n, view, uLeft, sheetId: sheet.id });
    views.push({ n, label: view.label, sheetTitle: sheet.title, imageBase64: base64, alignFit: align.fit, ...facts });
  }

  const references: Shown["references"] = [];
  for (const kind of ["section", "roofplan"] as const) {
    for (const sheet of sheets.filter((one) => one.kind === kind).slice(0, MOST_PICTURES[kind])) {
      await pause();
      const { base64, note } = referencePicture(sheet);
      references.push({ title: sheet.title, kind, imageBase64: base64, note });
    }
  }
  return { bim, fit, sheets, pictures, openings, views, references };
}

interface Side {
  view: ElevationView;
  /** Where the side faces, degrees clockwise from true north. */
  bearing: number;
  /** Of the model. */
  extent: ViewExtent;
  /**
   * Takes the extent to show as an argument, because a drawn roof may reach above the model's own.
   */
  raster(maxPx: number, shown: ViewExtent): ElevationRaster;
}

function sidesOf(bim: BimModel, northAngleDeg: number): Side[] {
  // Worked out once and shared by the extents and rasters of the sides.
  const faces = elevationFaces(bim);
  // The view's d points from the viewer to the house; the side faces the other way, hence the
  // minus signs in its bearing.
  return elevationViews(bim, northAngleDeg).map((view) => ({
    view,
    bearing: bearingOf(-view.d[0], -view.d[1], northAngleDeg),
    extent: viewExtent(faces, view),
    raster: (maxPx, shown) => rasterElevation(bim, view, frameFor(shown, maxPx), faces),
  }));
}

/** Metres: higher over the house stands no roof, but another drawing. */
const HIGHEST_ROOF = 6;
/**
 * Metres beyond the walls on either side within which a drawn point still counts as part of the
 * roof.
 */
const WIDEST_OVERHANG = 1.5;

/** A model that has no roof yet would cut off the drawn one. */
function withDrawnRoof(extent: ViewExtent, { segs }: FitSheet, { dx, dz }: SheetAlignment): ViewExtent {
  let top = extent.z1;
  // The list is flat, u and z in turn, so it is read in pairs.
  for (let i = 0; i < segs.length; i += 2) {
    const [u, z] = [segs[i] - dx, segs[i + 1] - dz];
    const isOverHouse = u > extent.u0 - WIDEST_OVERHANG && u < extent.u1 + WIDEST_OVERHANG;
    // The limit is measured from the model's top, not from the one found so far, so it can't climb
    // from point to point. With the model's top at 6.4, a point at 9 raises the picture to 9,
    // while one at 13 lies above 12.4 and is passed over.
    if (isOverHouse && z > top && z < extent.z1 + HIGHEST_ROOF) top = z;
  }
  return { ...extent, z1: top };
}

function laidOver(sheet: FitSheet, sides: readonly Side[], rasters: readonly ElevationRaster[]): FitSheet {
  const { align: old, facing, title } = sheet;
  // A place that the assistant has corrected is kept; a new search would undo it.
  if (old?.byClaude) return sheet;
  // A facing set on the sheet goes before what its title says. Where neither names a side, the
  // search gets null.
  const candidates = alignSheet(sheet, rasters, sideNamed(facing ?? sideFromText(title), sides));
  // With a fixed side, the candidate on that side is taken even if another comes first. If there
  // is none, the first candidate is used.
  const chosen = (old?.viewFixed && candidates.find(({ view }) => view === old.view)) || candidates[0];
  const { view, dx, dz, fit } = chosen;
  // The mark is carried over, so the side stays fixed in later rounds, too.
  return { ...sheet, align: { view, dx, dz, fit, ...(old?.viewFixed && { viewFixed: true }) } };
}

/** The side that faces nearest to a direction of the compass: few houses stand square to it. Null halfway between two. */
function sideNamed(direction: Compass | null, sides: readonly Side[]): number | null {
  if (!direction) return null;
  const wanted = 45 * COMPASS8.indexOf(direction);
  // Less than 45, so that a direction halfway between two sides matches neither. For sides at 30°
  // and 120°, a wanted 90° is 60° from the first and 30° from the second, which is taken.
  const index = sides.findIndex(({ bearing }) => angDiff(bearing, wanted) < 44);
  return index < 0 ? null : index;
}

/** Openings get their numbers as the pictures ask for them. */
function numbering({ walls, openings: all }: BimModel) {
  const numbers = new Map<string, number>();
  const openings = new Map<number, string>();
  const storeys = new Map(walls.map(({ id, storey }) => [id, storey]));
  const byId = new Map(all.map((opening) => [opening.id, opening]));
  return {
    openings,
    numberOf(id: string): number {
      // The first id asked for gets 1, the next new one 2; asking again for the first gives 1
      // again.
      const n = numbers.get(id) ?? numbers.size + 1;
      numbers.set(id, n);
      openings.set(n, id);
      return n;
    },
    openingOf(id: string) {
      // An id that the model doesn't hold is read as a window on storey 0.
      const { kind = "window", wallId = "" } = byId.get(id) ?? {};
      return { kind, storey: storeys.get(wallId) ?? 0 } as const;
    },
  };
}
