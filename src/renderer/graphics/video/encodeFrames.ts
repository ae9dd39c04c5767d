import { withDuration } from "./webmDuration";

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

export const NO_VIDEO = "Ο MediaRecorder δεν υποστηρίζει βίντεο σε αυτό το περιβάλλον.";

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

/** A video of these pictures. It is recorded while it plays, so it takes as long as it lasts. */
export async function encodeFrames(frames: readonly Blob[], options: EncodeOptions): Promise<Video> {
  const { width, height, fps, onProgress, shouldStop } = options;
  const mime = supportedVideoMime();
  if (!mime) throw new Error(NO_VIDEO);

  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext("2d")!;
  const stream = canvas.captureStream(0);
  const [track] = stream.getVideoTracks() as CanvasCaptureMediaStreamTrack[];
  const show = async (frame: Blob, due = 0) => {
    const image = await createImageBitmap(frame);
    await pause(due - performance.now());
    context.drawImage(image, 0, 0, width, height);
    image.close();
    track.requestFrame();
  };

  const videoBitsPerSecond = options.bitrate ?? Math.max(2_000_000, Math.round(width * height * fps * 0.2));
  const recorder = new MediaRecorder(stream, { mimeType: mime, videoBitsPerSecond });
  const recorded = chunksOf(recorder);
  const frameMs = 1000 / fps;
  try {
    await show(frames[0]);
    recorder.start(500);
    const start = performance.now();
    for (const [index, frame] of frames.entries()) {
      if (shouldStop?.()) break;
      await show(frame, start + index * frameMs);
      onProgress?.(index + 1, frames.length);
    }
    await pause(2 * frameMs);
    track.requestFrame();
    const lasted = performance.now() - start + frameMs;
    recorder.stop();
    const [type] = mime.split(";");
    const blob = new Blob(await recorded, { type });
    return { blob: type === "video/webm" ? await withDuration(blob, lasted) : blob, mime };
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
