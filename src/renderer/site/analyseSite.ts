/*
 * Sends the assistant a marked satellite image, the photographs and a line about the building, and
 * merges its answer into the project's surroundings. The request is built from the project as it
 * stands at the start; after the answer the store is read anew, so that edits made during the wait
 * survive. The result is then reported in the chat and in a toast.
 */
import type { AnalyseSiteRequest } from "../../shared/ai/site";
import type { BimModel } from "../../shared/bim/model";
import { type BuildParams, defaultParams } from "../../shared/bim/params";
import { bboxSize } from "../../shared/geometry/box";
import { withReadSurroundings } from "../../shared/scene/surroundings";
import type { SiteImagery } from "../../shared/site/imagery";
import type { SitePhoto } from "../../shared/site/sitePhotos";
import { type CostEstimate, estimateAction } from "../account/estimates";
import { runAiAction } from "../account/runAiAction";
import { base64Of } from "../lib/dataUrl";
import { store } from "../store/store";
import { drawSiteOverlay } from "./siteOverlay";

/**
 * Shared by the estimate and the request, so that the price shown fits what is sent.
 */
const MOST_PHOTOS = 8;
/** Pixels. */
const OVERLAY_SIDE = 1536;

/**
 * The satellite image counts as one more picture: with it and ten photographs the estimate is for
 * 1 + 8 = 9 images.
 */
export const estimateAnalysis = (hasSatellite: boolean, photos: readonly SitePhoto[]): CostEstimate =>
  estimateAction("analyseSite", { images: Number(hasSatellite) + Math.min(MOST_PHOTOS, photos.length) });

/** Has the assistant read the building's surroundings from the satellite image and the photographs. */
export const analyseSite = (): Promise<void> =>
  runAiAction("Το Claude διαβάζει τη δορυφορική εικόνα και τις φωτογραφίες…", async ({ answer, ready }) => {
    // Waits have to go through `ready` or `answer`: the lines after them don't check themselves
    // whether the same project is still open.
    const { bim, params, ai } = store().project;
    if (!bim) return;
    const request = await ready(requestOf(bim, params ?? defaultParams(), ai.site ?? { photos: [] }));
    const context = await answer(
      window.tirva.claude.analyseSite({ ...request, ...(ai.surroundings && { existing: ai.surroundings }) }),
    );
    const { site, surroundings } = store().project.ai;
    const at = new Date().toISOString();
    // The order of the spreads matters: the empty `photos` only fills in for a project without
    // imagery, and the new time replaces an earlier one.
    store().setAi({
      surroundings: withReadSurroundings(surroundings, context),
      site: { photos: [], ...site, analysedAt: at },
    });
    const { items, notes } = context;
    // Distinct directions, so items in N, N and E count as two.
    const directions = new Set(items.map(({ dir }) => dir)).size;
    const text = `Περιβάλλων χώρος από δορυφορική/φωτογραφίες: ${items.length} στοιχεία σε ${directions} κατευθύνσεις. ${notes}`;
    store().pushChat({ role: "assistant", stage: "scene", text: text.trim(), at });
    store().toast(`Ο περιβάλλων χώρος ενημερώθηκε (${items.length} στοιχεία).`);
  });

/**
 * Gathers what the assistant gets to see. Overlay and place are left out altogether when the
 * project has no satellite image or location.
 */
async function requestOf(
  bim: BimModel,
  params: BuildParams,
  { satellite, photos }: SiteImagery,
): Promise<AnalyseSiteRequest> {
  const overlay = satellite && (await drawSiteOverlay(satellite, bim, params, { maxSize: OVERLAY_SIDE }));
  const { location, northAngleDeg } = params;
  const [width, depth] = bboxSize(bim.bbox).map((side) => side.toFixed(1));
  // Five decimals of a degree of latitude are about a metre.
  const place = location ? `; lat ${location.lat.toFixed(5)}, lon ${location.lon.toFixed(5)}` : "";
  return {
    ...(overlay && { overlayBase64: base64Of(overlay) }),
    photos: photos
      .slice(0, MOST_PHOTOS)
      .map(({ direction, kind, label, dataUrl }) => ({ direction, kind, label, imageBase64: base64Of(dataUrl) })),
    buildingText: `${bim.storeys.length} storey(s), footprint ${width} × ${depth} m, ${bim.walls.length} walls; north angle ${northAngleDeg}°${place}`,
    ...(location && { locationName: location.name }),
  };
}
