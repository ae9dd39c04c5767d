import { viewTitle } from "../../shared/project/pictureTitle";
import type { Critique, RenderRecord } from "../../shared/project/project";
import type { Camera } from "../../shared/scene/camera";
import type { SceneSetup } from "../../shared/scene/setup";
import { CANCELLED, NO_SCENE } from "../graphics/frame/types";
import type { Viewport3DHandle } from "../graphics/view/viewport3DHandle";
import { base64Of } from "../lib/dataUrl";
import { type MadePicture, madeRoomText, roomForRenders } from "../store/actions/pictureRoom";
import { rememberOpened } from "../store/opened";
import { keepingStale } from "../store/steps";
import { store } from "../store/store";
import type { Desk } from "./desk";
import { pathTraceOptions, RES } from "./settings";

export type Mode = "pathtrace" | "fast";

/** A new camera or setup is in the view after this time, unless the scene has more to load. */
const SETTLE_MS = 400;

/** What was made of the scene before is no older for another point of view. */
export function chooseCamera(activeCameraId: string): void {
  keepingStale(() => store().patchScene({ activeCameraId }));
}

export const renderActiveCamera = (desk: Desk, mode: Mode, settleMs = 0): Promise<void> =>
  atWork(desk, async () => {
    const { samples } = desk.getState().settings;
    const { activeCameraId } = sceneOnScreen();
    desk.setState({ cameraId: activeCameraId });
    const gone = await takeRender(desk, mode, activeCameraId, { settleMs });
    tell(mode === "fast" ? "Γρήγορη λήψη αποθηκεύτηκε." : `Render ολοκληρώθηκε (${samples} δείγματα).`, gone);
  });

/**
 * One render after the other, each kept as soon as it is done. Views from the air are left out, and it ends before one
 * of its own renders would have to make room for the next.
 */
export const renderAllCameras = (desk: Desk, mode: Mode): Promise<void> =>
  atWork(desk, async () => {
    const all = sceneOnScreen().cameras.filter(({ type }) => type !== "aerial");
    const samples = mode === "fast" ? 1 : pathTraceOptions(desk.getState().settings).samples;
    const room = roomForRenders(store().project, all.length, { samples, dataUrl: "" });
    const isTight = room < all.length;
    const cameras = isTight ? withoutRenderFirst(all) : all;
    if (isTight)
      store().toast(`Το έργο έχει χώρο για ${room} από τα ${all.length} renders: τα υπόλοιπα δεν θα γίνουν.`);
    const gone: MadePicture[] = [];
    let done = 0;
    for (const [index, camera] of cameras.entries()) {
      if (desk.getState().isBatchStopped || !hasRoomBeside(done)) break;
      const batch = { position: index + 1, count: cameras.length, name: camera.name };
      desk.setState({ cameraId: camera.id, batch });
      chooseCamera(camera.id);
      viewOf(desk).setCamera(camera);
      gone.push(...(await takeRender(desk, mode, camera.id, { settleMs: SETTLE_MS, index })));
      done++;
    }
    const rest = done < cameras.length && !hasRoomBeside(done) ? ` ${NO_ROOM}` : "";
    tell(`Batch renders: ${done}/${cameras.length}.${rest}`, gone);
  });

const NO_ROOM = "Το έργο δεν χωράει άλλα: αποθήκευσε όσα θέλεις ως PNG και ξεκίνα πάλι για τις κάμερες που έμειναν.";

/** Whether the next render leaves the newest ones, which a batch has just made. */
function hasRoomBeside(made: number): boolean {
  const { renders, aiImages } = store().project;
  return made === 0 || roomForRenders({ renders: renders.slice(made), aiImages }, made + 1, renders[0]) > made;
}

/** Whoever starts again gets those that found no room the last time. */
function withoutRenderFirst(cameras: readonly Camera[]): Camera[] {
  const rendered = new Set(store().project.renders.map(({ cameraId }) => cameraId));
  return cameras.toSorted((a, b) => Number(rendered.has(a.id)) - Number(rendered.has(b.id)));
}

/** Takes over what a critique proposes, and shows it in a new render. */
export function applyAdjustments(desk: Desk, adjustments: NonNullable<Critique["adjustments"]>): Promise<void> {
  store().patchScene(adjustments);
  store().toast("Οι διορθώσεις εφαρμόστηκαν — ξεκινά νέο render.");
  return renderActiveCamera(desk, "pathtrace", SETTLE_MS);
}

export const finishTrace = (desk: Desk): void => viewOf(desk).finish();

export function cancelTrace(desk: Desk): void {
  desk.setState({ isTraceCancelled: true });
  viewOf(desk).stop();
}

/** The camera that is in progress still gets its render. */
export const stopBatch = (desk: Desk): void => desk.setState({ isBatchStopped: true });

export async function savePng(picture: MadePicture): Promise<void> {
  const { project, toast } = store();
  const isAi = "prompt" in picture;
  const view = viewTitle(picture, project.scene?.cameras) ?? (isAi ? "view" : "render");
  const name = `${project.name}-${isAi ? "AI-" : ""}${view}.png`;
  const path = await window.tirva.project.exportBinary(base64Of(picture.dataUrl), name, [
    { name: "PNG", extensions: ["png"] },
  ]);
  if (path) toast(`Αποθηκεύτηκε: ${path}`);
}

/** A path trace that the user gave up is no failure; one that ends with its scene, after an undo, would seem lost. */
async function atWork(desk: Desk, work: () => Promise<void>): Promise<void> {
  store().setError(null);
  desk.setState({ isViewTaken: true, isBatchStopped: false, isTraceCancelled: false });
  try {
    await work();
  } catch (error) {
    const { message } = error as Error;
    if (!message.includes(CANCELLED)) store().setError(message);
    else if (isOvertaken(desk)) store().toast("Η σκηνή άλλαξε και το render σταμάτησε.");
  } finally {
    desk.setState({ isViewTaken: false, cameraId: null, trace: null, batch: null });
  }
}

/** Neither the user nor the end of the stage has stopped the path trace. */
const isOvertaken = (desk: Desk): boolean => {
  const { isTraceCancelled, view } = desk.getState();
  return !isTraceCancelled && view.current !== null;
};

async function takeRender(
  desk: Desk,
  mode: Mode,
  cameraId: string,
  { settleMs, index }: { settleMs: number; index?: number },
): Promise<MadePicture[]> {
  const isOpen = rememberOpened(store);
  const { settings } = desk.getState();
  const { width, height } = RES[settings.size];
  const options = pathTraceOptions(settings);
  const isTraced = mode === "pathtrace";
  const onProgress = (samples: number, target: number) => desk.setState({ trace: { samples, target } });
  if (isTraced) onProgress(0, options.samples);

  await new Promise((resolve) => setTimeout(resolve, settleMs));
  // A scene that is still on its way would end the path trace.
  await viewOf(desk).whenSettled();
  if (desk.getState().isTraceCancelled) throw new Error(CANCELLED);
  const view = viewOf(desk);
  const dataUrl = isTraced
    ? await view.pathTrace({ ...options, onProgress })
    : await view.captureRealtime(width, height);
  const samples = isTraced ? options.samples : 1;
  return keepRender(desk, isOpen, { cameraId, samples, width, height, dataUrl }, index);
}

type Picture = Pick<RenderRecord, "cameraId" | "samples" | "width" | "height" | "dataUrl">;

/** Answers the pictures that had to make room. A project that was closed meanwhile gets none. */
export function keepRender(desk: Desk, isOpen: () => boolean, picture: Picture, index?: number): MadePicture[] {
  if (!isOpen()) throw new Error(CANCELLED);
  const id = `R${Date.now().toString(36)}${index ?? ""}`;
  const gone = store().addRender({ id, createdAt: new Date().toISOString(), ...picture });
  desk.setState({ selectedId: id });
  return gone;
}

/** What was done, and which pictures had to make room for it. */
export function tell(done: string, gone: readonly MadePicture[]): void {
  const { toast, project } = store();
  toast(gone.length > 0 ? `${done} ${madeRoomText(gone, project.scene?.cameras)}` : done);
}

/** As it is now: it is another one when graphics had to be started anew. */
export function viewOf(desk: Desk): Viewport3DHandle {
  const view = desk.getState().view.current;
  // The stage was left.
  if (!view) throw new Error(CANCELLED);
  return view;
}

export function sceneOnScreen(): SceneSetup {
  const { scene } = store().project;
  if (!scene) throw new Error(NO_SCENE);
  return scene;
}
