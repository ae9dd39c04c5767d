/*
 * Renders the active view at each hour in HOURS on the scene's own day, then joins the captures
 * into one sheet that is kept as a render. The captures run one after another through the same
 * view, which is marked as taken for the whole run. An error thrown on the way becomes the message
 * in the store, and the waiting notice and the mark are cleared either way.
 */
import { defaultParams } from "../../shared/bim/params";
import { atNight } from "../../shared/scene/atNight";
import { recomputeSun } from "../../shared/scene/sun";
import { composeSheet, type SheetItem } from "../lib/composeSheet";
import { rememberOpened } from "../store/opened";
import { store } from "../store/store";
import { startWaiting } from "../store/waiting";
import type { Desk } from "./desk";
import { keepRender, sceneOnScreen, tell, viewOf } from "./renderActions";
import { RES } from "./settings";

const HOURS = ["09:00", "12:00", "15:00", "18:00"];
const MAX_CELL_WIDTH = 1280;

/** The active view at four times of the chosen day, on one sheet. */
export async function studySun(desk: Desk): Promise<void> {
  const { project, setError } = store();
  const isOpen = rememberOpened(store);
  setError(null);
  const waiting = startWaiting("Ηλιακή μελέτη: 4 αποδόσεις…");
  desk.setState({ isViewTaken: true });
  try {
    // A sky image shows one hour: its sky would stand still, and the sun in it.
    const { environment: _, ...onScreen } = sceneOnScreen();
    const params = project.params ?? defaultParams();
    const setup = onScreen.night ? atNight(onScreen, false, params) : onScreen;
    const size = RES[desk.getState().settings.size];
    const width = Math.min(size.width, MAX_CELL_WIDTH);
    // Keeps the shape of the chosen size: 1920 × 1080 would give cells of 1280 × 720.
    const height = Math.round((width * size.height) / size.width);
    // The first ten characters are the day, as in 2000-06-21, so that another hour can be joined
    // to it.
    const day = setup.sun.dateTime.slice(0, 10);
    const cells: SheetItem[] = [];
    await viewOf(desk).whenSettled();
    for (const hour of HOURS) {
      const atHour = { ...setup, sun: { ...setup.sun, dateTime: `${day}T${hour}` } };
      const lit = recomputeSun(atHour, params);
      const { azimuthDeg, elevationDeg } = lit.sun;
      // Awaited inside the loop, so one capture ends before the next begins and the cells keep the
      // order of HOURS.
      cells.push({
        dataUrl: await viewOf(desk).captureWithSetup(lit, width, height),
        label: `${day} ${hour} — ήλιος αζ. ${azimuthDeg.toFixed()}°, ύψος ${elevationDeg.toFixed()}°`,
      });
    }
    const cameraId = setup.activeCameraId;
    const camera = setup.cameras.find(({ id }) => id === cameraId)?.name ?? "";
    const dataUrl = await composeSheet(cells, 2, width, height, `Ηλιακή μελέτη — ${project.name} — ${camera}`);
    const gone = keepRender(desk, isOpen, { cameraId, samples: 1, width: 2 * width, height: 2 * height, dataUrl });
    tell("Η ηλιακή μελέτη προστέθηκε στα renders.", gone);
  } catch (error) {
    setError((error as Error).message);
  } finally {
    waiting.end();
    desk.setState({ isViewTaken: false });
  }
}
