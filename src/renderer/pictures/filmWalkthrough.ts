/*
 * Draws a list of views through the viewport, encodes the frames as a video and exports it to a
 * place the user chooses. `drawFrames` collects the images as blobs, and `filmWalkthrough` encodes
 * them while the view is paused. A stop or a left stage leads to null, while another failure still
 * gives a film if at least two frames exist. Saving is a separate step, so a caller can repeat it
 * with the same `Film`.
 */
import type { View } from "../../shared/scene/frameProjection";
import { CANCELLED } from "../graphics/frame/types";
import { blobToBase64, canvasToJpegBlob, dataUrlToBlob } from "../graphics/video/blobs";
import { encodeFrames, type Video } from "../graphics/video/encodeFrames";
import { VRES, type WalkthroughSettings } from "../graphics/video/walkthrough";
import type { Viewport3DHandle } from "../graphics/view/viewport3DHandle";
import { useStore } from "../store/store";

export interface Film extends Video {
  /**
   * Playing time from the frame count: 48 frames at 24 fps give 2.
   */
  seconds: number;
}

interface Watcher {
  /** What is being done, for the user. */
  report(progress: string): void;
  /**
   * Asked between drawing and encoding, and also handed to both of them, so its answer must be up
   * to date at each call.
   */
  shouldStop(): boolean;
}

/** Draws every view, then makes a video of them. Null when it was given up before there was something to see. */
export async function filmWalkthrough(
  view: Viewport3DHandle,
  views: readonly View[],
  settings: WalkthroughSettings,
  watcher: Watcher,
): Promise<Film | null> {
  const { report, shouldStop } = watcher;
  const { fps } = settings;
  const frames = await drawFrames(view, views, settings, watcher);
  // This also catches the empty list that `drawFrames` returns when the stage was left.
  if (shouldStop() || frames.length < 2) return null;

  report(`Κωδικοποίηση ${frames.length} καρέ (${(frames.length / fps).toFixed(1)} s)…`);
  view.setPaused(true);
  try {
    const { width, height } = VRES[settings.resolution];
    const onProgress = (done: number, total: number) => report(`Κωδικοποίηση ${done}/${total}…`);
    const video = await encodeFrames(frames, { width, height, fps, onProgress, shouldStop });
    // Stopped before the first frame was encoded.
    return video.blob.size > 0 ? { ...video, seconds: frames.length / fps } : null;
  } finally {
    // Runs after a failed encoding too, or the view would stay at rest.
    view.setPaused(false);
  }
}

async function drawFrames(
  view: Viewport3DHandle,
  views: readonly View[],
  settings: WalkthroughSettings,
  { report, shouldStop }: Watcher,
): Promise<Blob[]> {
  const { resolution, quality, samples } = settings;
  const { width, height } = VRES[resolution];
  // Declared outside the `try`, so the frames drawn before a failure can still be returned.
  const frames: Blob[] = [];
  report(`Απόδοση καρέ 0/${views.length}…`);
  try {
    await view.renderSequence(views, {
      ...{ width, height, samples, shouldStop },
      mode: quality,
      bounces: 4,
      async onFrame(image) {
        // The push follows an asynchronous conversion, so the frames stay in order only if the
        // viewport waits for this promise before it delivers the next one.
        frames.push(await (typeof image === "string" ? dataUrlToBlob(image) : canvasToJpegBlob(image)));
      },
      onProgress(done, total, traced) {
        // A traced count of 4.2 with 8 samples reads 4/8. Without a count the part is left out.
        const part = traced === undefined ? "" : ` (δείγματα ${Math.floor(traced)}/${samples})`;
        report(`Απόδοση καρέ ${done}/${total}${part}…`);
      },
    });
  } catch (error) {
    const { message } = error as Error;
    // The stage was left.
    if (message === CANCELLED) return [];
    // One frame or none makes no film, so the caller gets the error itself.
    if (frames.length < 2) throw error;
    // What was drawn until then, perhaps for hours, still makes a film.
    useStore.getState().setError(`Βίντεο: ${message}`);
  }
  return frames;
}

/** False when the user has chosen no place for it. */
export async function saveFilm({ blob, mime, seconds }: Film): Promise<boolean> {
  const { project, toast } = useStore.getState();
  // A substring test, so a type with codec parameters works too; whatever isn't mp4 is named webm.
  const extension = mime.includes("mp4") ? "mp4" : "webm";
  const path = await window.tirva.project.exportBinary(
    await blobToBase64(blob),
    `${project.name}-walkthrough.${extension}`,
    [{ name: extension.toUpperCase(), extensions: [extension] }],
  );
  // Null is the user's refusal and no error: the caller keeps the film and can offer it again.
  if (path === null) return false;
  toast(`Το βίντεο (${(blob.size / 1e6).toFixed(1)} MB, ${seconds.toFixed(1)} s) αποθηκεύτηκε: ${path}`);
  return true;
}
