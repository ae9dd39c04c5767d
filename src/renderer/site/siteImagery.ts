/*
 * Changes the pictures of a project's site: the satellite image, bought or from a file, and the
 * photographs. Changes to them end in one shallow merge into the project's `ai.site`, which reads
 * the present state at the moment of writing. Setting a point runs the whole chain: the place is
 * stored, then the image is fetched, then the surroundings are read with that image.
 */
import { bboxCenter } from "../../shared/geometry/box";
import type { LatLon } from "../../shared/site/greekGrid";
import type { SiteImagery } from "../../shared/site/imagery";
import { parsePointInput } from "../../shared/site/pointInput";
import { type SatelliteImage, satelliteFromFile, satelliteFromStaticMap } from "../../shared/site/satellite";
import type { SitePhoto } from "../../shared/site/sitePhotos";
import { counted } from "../../shared/text/counted";
import { useAccount } from "../account/account";
import { pressAi, runAiAction } from "../account/runAiAction";
import { decodeImage } from "../lib/decodeImage";
import { attempt, whileOpen } from "../store/attempt";
import { pickPictures } from "../store/pickPictures";
import { store } from "../store/store";
import { analyseSite } from "./analyseSite";

/**
 * Read anew at each call, never kept across a wait, so that a change made meanwhile is not
 * overwritten by an old copy.
 */
const imagery = (): SiteImagery => store().project.ai.site ?? { photos: [] };

/**
 * Merges one level deep: a patch with `photos` replaces the whole list, so callers pass the
 * complete new one.
 */
export const changeImagery = (patch: Partial<SiteImagery>): void => store().setAi({ site: { ...imagery(), ...patch } });

/**
 * Does nothing while there is no image, so a patch can't create half of one.
 */
export function changeSatellite(patch: Partial<SatelliteImage>): void {
  const { satellite } = imagery();
  if (satellite) changeImagery({ satellite: { ...satellite, ...patch } });
}

const PLACED =
  "Η δορυφορική εικόνα τοποθετήθηκε με βάση τις συντεταγμένες — έλεγξε ότι το πορτοκαλί αποτύπωμα πέφτει πάνω στο κτίριο/οικόπεδο και σύρε το αν χρειάζεται.";

/** Buys a satellite image and lays it under the building. */
export const buySatellite = (place: LatLon, zoom: number): Promise<boolean> =>
  pressAi(() => fetchSatellite(place, zoom));

const fetchSatellite = ({ lat, lon }: LatLon, zoom: number): Promise<void> =>
  runAiAction("Λήψη δορυφορικής εικόνας…", async ({ answer }) => {
    const map = await answer(window.tirva.site.fetchSatellite({ lat, lon, zoom }));
    // Looked up after the answer, because the centre of the building ties the image to the plan.
    // Without a building there is nothing to tie it to, and the image is not stored.
    const { bim } = store().project;
    if (!bim) return;
    const buildingCentre = bboxCenter(bim.bbox);
    changeImagery({ satellite: satelliteFromStaticMap({ ...map, lat, lon, zoom, buildingCentre }) });
    store().toast(PLACED);
  });

const UNKNOWN_POINT =
  "Δεν αναγνωρίστηκε σημείο. Δώσε «γεωγρ. πλάτος, μήκος» (δεξί κλικ στο Google Maps → αντιγραφή), έναν σύνδεσμο Google Maps, ή ΕΓΣΑ87 «E N».";

const NO_ANALYSIS =
  "Σημείο και δορυφορική ορίστηκαν. Συνδέσου με το Trelvix για την ανάλυση περιβάλλοντος από το Claude.";

/** Puts the building where the user says, brings the satellite image of that place, and has its surroundings read. */
export const setPoint = (text: string, zoom: number): Promise<boolean> =>
  pressAi(async () => {
    // Parsed before the first write, so text that is not understood leaves the project as it was.
    const point = parsePointInput(text);
    if (!point) throw new Error(UNKNOWN_POINT);
    const { lat, lon } = point;
    store().updateParams({ location: { lat, lon, name: `Σημείο ${lat.toFixed(5)}, ${lon.toFixed(5)}` } });
    // Use as references is switched on with the first point; `??` keeps a `false` that the user
    // chose earlier.
    changeImagery({
      point: { ...point, at: new Date().toISOString() },
      useAsReferences: imagery().useAsReferences ?? true,
    });
    // The place stays set. Only the purchase and the reading, which need a building, are left out.
    if (!store().project.bim) return;
    // Has to be awaited first: the analysis takes the satellite image from the store to draw its
    // overlay.
    await fetchSatellite(point, zoom);
    if (useAccount.getState().settings?.hasKey) await analyseSite();
    else store().toast(NO_ANALYSIS);
  });

/** An orthophoto or a screenshot from the user's machine, north up. */
export const importSatellite = (): Promise<void> =>
  attempt("Η εικόνα δεν φορτώθηκε", async () => {
    const title = "Δορυφορική εικόνα / ορθοφωτογραφία (screenshot από Google Maps, Κτηματολόγιο…)";
    const [picked] = await whileOpen(pickPictures({ title, maxSide: 2400, multi: false }));
    // Decoded for its size in pixels, which the picker's result is not asked for. If the user
    // picks nothing, `picked` is undefined and the check below ends the action.
    const picture = picked && (await whileOpen(decodeImage(picked.dataUrl)));
    const { project, toast } = store();
    if (!picture || !project.bim) return;
    const { naturalWidth, naturalHeight } = picture;
    const buildingCentre = bboxCenter(project.bim.bbox);
    changeImagery({ satellite: satelliteFromFile(picked.dataUrl, naturalWidth, naturalHeight, buildingCentre) });
    toast(
      "Εικόνα φορτώθηκε (βοράς πάνω). Όρισε την κλίμακα με «📏 2 σημεία» ή πληκτρολόγησε m/px, και σύρε το αποτύπωμα στη θέση του κτιρίου.",
    );
  });

export const addPhotos = (): Promise<void> =>
  attempt("Οι φωτογραφίες δεν φορτώθηκαν", async () => {
    const title = "Φωτογραφίες περιβάλλοντος (από το οικόπεδο προς κάθε κατεύθυνση, ή από τον δρόμο προς το οικόπεδο)";
    const picked = await whileOpen(pickPictures({ title }));
    // Nothing chosen: neither a change nor a message.
    if (picked.length === 0) return;
    const now = Date.now().toString(36);
    // The time keeps ids of separate picks apart, the index those within one pick. The direction
    // is a mere start value for the user to correct. The label is the file name without its last
    // extension: "plot.north.jpg" becomes "plot.north".
    const photos = picked.map(
      ({ name, dataUrl }, i): SitePhoto => ({
        id: `SP${now}${i}`,
        dataUrl,
        direction: "N",
        kind: "outward",
        label: name.replace(/\.[^.]*$/, ""),
      }),
    );
    changeImagery({ photos: [...imagery().photos, ...photos] });
    store().toast(`${counted(photos.length, "φωτογραφία", "φωτογραφίες")} — όρισε για καθεμία προς τα πού κοιτά.`);
  });

/**
 * The other photographs keep their place and identity; an unknown id alters none.
 */
export const changePhoto = (id: string, patch: Partial<SitePhoto>): void =>
  changeImagery({ photos: imagery().photos.map((photo) => (photo.id === id ? { ...photo, ...patch } : photo)) });

export const removePhoto = (id: string): void =>
  changeImagery({ photos: imagery().photos.filter((photo) => photo.id !== id) });
