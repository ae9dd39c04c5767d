import { defaultParams } from "../../shared/bim/params";
import type { LibraryHdri } from "../../shared/channels/library";
import type { SunSetup } from "../../shared/scene/setup";
import { recomputeSun, type SunPosition } from "../../shared/scene/sun";
import { attempt, whileOpen } from "../store/attempt";
import { rememberOpened } from "../store/opened";
import { store } from "../store/store";

export const HDRI_TIME_GR: Readonly<Record<NonNullable<LibraryHdri["time"]>, string>> = {
  morning: "πρωί",
  noon: "μεσημέρι",
  afternoon: "απόγευμα",
  sunset: "ηλιοβασίλεμα",
  overcast: "συννεφιά",
  night: "νύχτα",
};

const paramsNow = () => store().project.params ?? defaultParams();

/** Lamps on and the sun below the horizon, or back to the afternoon; the date stays. */
export function setNight(night: boolean): void {
  const { project, patchScene } = store();
  if (!project.scene) return;
  const { sun, exposure, interiorLights } = project.scene;
  const day = sun.dateTime.slice(0, 10);
  if (!night) {
    patchScene({ night, sun: { dateTime: `${day}T15:30` }, exposure: Math.min(1.2, exposure) });
    return;
  }
  patchScene({
    night,
    sun: { dateTime: `${day}T21:30`, skyIntensity: Math.max(0.3, sun.skyIntensity) },
    interiorLights: { enabled: true, intensity: Math.max(1.2, interiorLights.intensity) },
    exposure: Math.max(1.6, exposure),
  });
}

const WITHOUT_SUN = "χωρίς διακριτό ήλιο — ο ήλιος μένει από ημερομηνία/ώρα";

export const takeLibrarySky = ({
  path,
  name,
  gr = name,
}: Pick<LibraryHdri, "id" | "name" | "gr" | "path">): Promise<void> =>
  takeSky(gr, { path, name: `${gr} (Poly Haven)` }, (sun) =>
    sun ? `HDRI «${gr}»: ο ήλιος ευθυγραμμίστηκε με τον ουρανό.` : `HDRI «${gr}» (${WITHOUT_SUN}).`,
  );

export const openSkyFile = (): Promise<void> =>
  attempt("Άνοιγμα HDRI", async () => {
    const file = await whileOpen(window.tirva.hdri.open());
    if (!file) return;
    await takeSky(file.name, file, (sun) =>
      sun
        ? `HDRI «${file.name}»: ο ήλιος ορίστηκε από το φωτεινότερο σημείο (αζ. ${sun.azimuthDeg}°, ύψος ${sun.elevationDeg}°).`
        : `HDRI «${file.name}» φορτώθηκε (${WITHOUT_SUN}).`,
    );
  });

interface SkyFile {
  path: string;
  name: string;
  /** Base64, when it has been read already. */
  data?: string;
}

/** Skies take seconds to load: only the last one that was asked for counts. */
let lastAsked = 0;

/** Puts a sky image round the scene, over whatever the setup has become while it was loading. */
const takeSky = (title: string, file: SkyFile, told: (sun: SunPosition | null) => string): Promise<void> =>
  attempt(`Ο ουρανός «${title}» δεν φορτώθηκε`, async () => {
    const asked = ++lastAsked;
    const { scene } = store().project;
    if (!scene) return;
    const { environment, sun } = await whileOpen(readSky(file, scene.sun));
    const { project, patchScene, toast } = store();
    if (asked !== lastAsked || !project.scene) return;
    patchScene({ environment, ...(sun && { sun }) });
    toast(told(sun));
  });

async function readSky({ path, name, data }: SkyFile, before: SunSetup) {
  const { environmentPatchForHdri, getHdri, loadHdriFromBase64 } = await hdriModule();
  try {
    if (data !== undefined) loadHdriFromBase64(path, data);
  } catch (error) {
    console.error(error);
    throw new Error(UNREADABLE);
  }
  const { northAngleDeg } = paramsNow();
  const { patch, sunFound } = await environmentPatchForHdri(path, name, { sun: before }, northAngleDeg);
  if (!getHdri(path)) throw new Error(UNREADABLE);
  const { azimuthDeg, elevationDeg } = { ...before, ...patch.sun };
  return { environment: patch.environment, sun: sunFound ? { azimuthDeg, elevationDeg } : null };
}

const UNREADABLE = "το αρχείο λείπει ή δεν είναι εικόνα HDRI";

/** Its engine loads with the 3D view. */
const hdriModule = () => import("../graphics/environment/hdri");

/** The sun turns with the image that it was taken from. */
export async function turnSky(rotationDeg: number): Promise<void> {
  const isOpen = rememberOpened(store);
  const { scene } = store().project;
  if (!scene?.environment) return;
  const { hdriPath, sunFromHdri } = scene.environment;
  const sun = sunFromHdri && hdriPath ? await sunOf(hdriPath, rotationDeg) : null;
  const { project, patchScene } = store();
  if (!isOpen() || project.scene?.environment?.hdriPath !== hdriPath) return;
  patchScene({ environment: { rotationDeg }, ...(sun && { sun }) });
}

async function sunOf(path: string, rotationDeg: number): Promise<SunPosition | null> {
  const { ensureHdri, sunAnglesFromDir } = await hdriModule();
  const direction = (await ensureHdri(path))?.sunDir;
  return direction ? sunAnglesFromDir(direction, rotationDeg, paramsNow().northAngleDeg) : null;
}

/** Back to the sky of the date and time, with a sun that stands where they say. */
export function removeSky(): void {
  lastAsked++;
  const { scene } = store().project;
  if (!scene?.environment) return;
  const { environment, ...rest } = scene;
  store().setScene(environment.sunFromHdri ? recomputeSun(rest, paramsNow()) : rest);
}
