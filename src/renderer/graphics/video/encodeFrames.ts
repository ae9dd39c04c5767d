import { settleTimes } from "./webmTimes";

/** The best one first. */
const VIDEO_TYPES = [
  "video/webm;codecs=vp9",
  "video/webm;codecs=vp8",
  "video/webm",
  "video/mp4;codecs=avc1",
  "video/mp4",
];

export const supportedVideoMime = (): string | null =>
  globalThis.MediaRecorder ? (VIDEO_TYPES.find((type) => MediaRecorder.isTypeSupported(type)) ?? null) : null;

const NO_VIDEO = "Ο MediaRecorder δεν υποστηρίζει βίντεο σε αυτό το περιβάλλον.";

export interface EncodeOptions {
  width: number;
  height: number;
  fps: number;
  /** Bits a second. */
  bitrate?: number;
  onProgress?(done: number, total: number): void;
  /** The frames until then make a shorter video. */
  shouldStop?(): boolean;
}

export interface Video {
  blob: Blob;
  /** With its codec. */
  mime: string;
}

/** An encoder that can't follow drops frames: it gets another chance at half the speed, and a last one at a quarter. */
const PACES = [1, 2, 4];

/** A video of these pictures. It is recorded while it plays, so it takes as long as it lasts. */
export async function encodeFrames(frames: readonly Blob[], options: EncodeOptions): Promise<Video> {
  const mime = supportedVideoMime();
  if (!mime) throw new Error(NO_VIDEO);
  const [type] = mime.split(";");
  let blob = new Blob();
  for (const slowness of PACES) {
    const { chunks, shown } = await play(frames, options, mime, slowness);
    // Stopped on the way to a smoother film: the one before runs to the end.
    if (blob.size > 0 && options.shouldStop?.()) break;
    blob = new Blob(chunks, { type });
    if (type !== "video/webm") break;
    const film = await settleTimes(blob, (shown * 1000) / options.fps);
    blob = film.blob;
    if (film.frames >= shown) break;
  }
  return { blob, mime };
}

async function play(
  frames: readonly Blob[],
  { width, height, fps, bitrate, onProgress, shouldStop }: EncodeOptions,
  mimeType: string,
  slowness: number,
): Promise<{ chunks: Blob[]; shown: number }> {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  // Otherwise the transparency of every frame would be encoded as a second film.
  const context = canvas.getContext("2d", { alpha: false })!;
  const stream = canvas.captureStream(0);
  const [track] = stream.getVideoTracks() as CanvasCaptureMediaStreamTrack[];
  const show = async (frame: Blob, due = 0) => {
    const image = await createImageBitmap(frame);
    await pause(due - performance.now());
    context.drawImage(image, 0, 0, width, height);
    image.close();
    track.requestFrame();
  };

  const bits = bitrate ?? Math.max(2_000_000, Math.round(width * height * fps * 0.2));
  const recorder = new MediaRecorder(stream, { mimeType, videoBitsPerSecond: bits / slowness });
  const recorded = chunksOf(recorder);
  const frameMs = (1000 / fps) * slowness;
  try {
    await show(frames[0]);
    // Frames that come before the encoder is ready would pile up and be dropped.
    const ready = new Promise((resolve) => recorder.addEventListener("start", resolve));
    recorder.start(500);
    while (!shouldStop?.() && !(await Promise.race([ready, recorded, pause(1000)]))) track.requestFrame();

    const start = performance.now();
    let shown = 1;
    onProgress?.(shown, frames.length);
    while (shown < frames.length && !shouldStop?.()) {
      await show(frames[shown], start + shown * frameMs);
      onProgress?.(++shown, frames.length);
    }
    await pause(2 * frameMs);
    track.requestFrame();
    recorder.stop();
    return { chunks: await recorded, shown };
  } finally {
    track.stop();
  }
}

function chunksOf(recorder: MediaRecorder): Promise<Blob[]> {
  const chunks: Blob[] = [];
  return new Promise((resolve, reject) => {
    recorder.ondataavailable = ({ data }) => data.size > 0 && chunks.push(data);
    recorder.onstop = () => resolve(chunks);
    recorder.onerror = ({ error }) => reject(error);
  });
}

const pause = (ms: number) => new Promise<void>((resolve) => (ms > 0 ? setTimeout(resolve, ms) : resolve()));
