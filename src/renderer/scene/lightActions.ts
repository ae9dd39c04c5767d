import { defaultParams } from "../../shared/bim/params";
import type { LibraryHdri } from "../../shared/channels/library";
import { atNight } from "../../shared/scene/atNight";
import type { EnvironmentSetup, SceneSetup, SunSetup } from "../../shared/scene/setup";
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

/** Lamps on and the sun below the horizon, or back to the afternoon or to where the sky image has the sun. */
export async function setNight(night: boolean): Promise<void> {
  const isOpen = rememberOpened(store);
  const { environment } = store().project.scene ?? {};
  const sun = !night && environment?.sunFromHdri ? await sunIn(environment) : null;
  const { scene } = store().project;
  if (scene && isOpen()) store().setScene(under(sun, atNight(scene, night, paramsNow())));
}

const under = (sun: SunPosition | null, scene: SceneSetup): SceneSetup =>
  sun ? { ...scene, sun: { ...scene.sun, ...sun } } : scene;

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
    const { environment, sun, isNight } = await whileOpen(readSky(file, scene.sun));
    const { project, setScene, toast } = store();
    if (asked !== lastAsked || !project.scene) return;
    setScene(under(sun, { ...beforeSky(project.scene, isNight), environment }));
    toast(told(sun));
  });

/** A night sky brings the night with it, and another one the day. The sun of the image before goes with that. */
function beforeSky(scene: SceneSetup, isNight: boolean): SceneSetup {
  if (isNight !== (scene.night ?? false)) return atNight(scene, isNight, paramsNow());
  return scene.environment?.sunFromHdri ? recomputeSun(scene, paramsNow()) : scene;
}

async function readSky({ path, name, data }: SkyFile, before: SunSetup) {
  const { environmentPatchForHdri, getHdri, loadHdriFromBase64, skyImage } = await hdriModule();
  try {
    if (data !== undefined) loadHdriFromBase64(path, data);
  } catch (error) {
    console.error(error);
    throw new Error(UNREADABLE);
  }
  const { northAngleDeg } = paramsNow();
  const { patch, sunFound } = await environmentPatchForHdri(path, name, { sun: before }, northAngleDeg);
  const sky = getHdri(path);
  if (!sky) throw new Error(UNREADABLE);
  const { azimuthDeg, elevationDeg } = { ...before, ...patch.sun };
  return {
    environment: patch.environment as EnvironmentSetup,
    sun: sunFound ? { azimuthDeg, elevationDeg } : null,
    isNight: skyImage(sky).isNight,
  };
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
  const sun = sunFromHdri ? await sunIn({ hdriPath, rotationDeg }) : null;
  const { project, patchScene } = store();
  if (!isOpen() || project.scene?.environment?.hdriPath !== hdriPath) return;
  patchScene({ environment: { rotationDeg }, ...(sun && { sun }) });
}

async function sunIn({
  hdriPath,
  rotationDeg = 0,
}: Pick<EnvironmentSetup, "hdriPath" | "rotationDeg">): Promise<SunPosition | null> {
  const { ensureHdri, sunAnglesFromDir } = await hdriModule();
  const direction = hdriPath && (await ensureHdri(hdriPath))?.sunDir;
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
