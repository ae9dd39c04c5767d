/*
 * Checks how drawn frames become a film, with a fake viewport and a mocked encoder. `film` runs
 * `filmWalkthrough` with a given drawing function, and `drawing` delivers frames and progress as a
 * viewport would, then fails if told to. The tests read the outcome from the encoder's last call
 * and from the shared `paused` and `progress` lists, which are emptied before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { SequenceOptions } from "../graphics/frame/types";
import { encodeFrames } from "../graphics/video/encodeFrames";
import { startSettings, type WalkthroughSettings } from "../graphics/video/walkthrough";
import type { Viewport3DHandle } from "../graphics/view/viewport3DHandle";
import { open } from "../store/fixtures/opened";
import { store } from "../store/store";
import { filmWalkthrough } from "./filmWalkthrough";

vi.mock("../graphics/video/encodeFrames", () => ({ encodeFrames: vi.fn() }));
const encode = vi.mocked(encodeFrames);

const SETTINGS: WalkthroughSettings = {
  ...startSettings([]),
  resolution: 2,
  fps: 24,
  quality: "pathtrace",
  samples: 8,
};
/**
 * Six views at 24 fps last 0.25 s, which the progress text shows rounded as 0.3 s.
 */
const VIEWS = Array.from({ length: 6 }, () => ({ position: [0, 0, 0], target: [1, 0, 0], fov: 50 })) as never[];
const FRAME = "data:image/png;base64,AAAA";

let isStopped: boolean;
let progress: string[];
const paused: boolean[] = [];

beforeEach(() => {
  open();
  isStopped = false;
  progress = [];
  paused.length = 0;
  // The reset also removes a rejection that a test has set. The blob must not be empty, since a
  // size of 0 counts as a film that was stopped.
  encode.mockReset().mockResolvedValue({ blob: new Blob(["film"]), mime: "video/webm" });
});

const film = (renderSequence: (options: SequenceOptions) => Promise<void>) =>
  filmWalkthrough(
    {
      // Just the two methods that filming calls; the cast hides that the others are absent.
      renderSequence: (_, options) => renderSequence(options),
      setPaused: (isPaused) => paused.push(isPaused),
    } as Partial<Viewport3DHandle> as Viewport3DHandle,
    VIEWS,
    SETTINGS,
    { report: (text) => progress.push(text), shouldStop: () => isStopped },
  );

/** Frames as a viewport delivers them, until it fails. */
const drawing =
  (count: number, failure?: string) =>
  async ({ onFrame, onProgress }: SequenceOptions) => {
    for (let i = 0; i < count; i++) {
      // The 4.2 traced samples are shown rounded down, as 4/8. The call after the frame passes
      // none, so its text has no sample part.
      onProgress?.(i, VIEWS.length, 4.2);
      await onFrame(FRAME, i);
      onProgress?.(i + 1, VIEWS.length);
    }
    // Thrown after the loop, so `count` frames have already been handed over.
    if (failure) throw new Error(failure);
  };

test("what is drawn is encoded in the chosen size, with the view at rest", async () => {
  expect(await film(drawing(6))).toMatchObject({ mime: "video/webm", seconds: 0.25 });
  const [frames, options] = encode.mock.lastCall!;
  expect(frames).toHaveLength(6);
  expect(options).toMatchObject({ width: 1080, height: 1920, fps: 24 });
  expect(paused).toEqual([true, false]);
  // The first text is reported before the viewport starts; the other two come from the progress
  // calls around the first frame.
  expect(progress.slice(0, 3)).toEqual(["Απόδοση καρέ 0/6…", "Απόδοση καρέ 0/6 (δείγματα 4/8)…", "Απόδοση καρέ 1/6…"]);
  expect(progress.at(-1)).toBe("Κωδικοποίηση 6 καρέ (0.3 s)…");
});

test("frames that were drawn before a failure still make a film, and the failure is told", async () => {
  expect(await film(drawing(4, "Η κάρτα γραφικών έφυγε."))).not.toBeNull();
  expect(encode.mock.lastCall![0]).toHaveLength(4);
  expect(store().ui.error).toBe("Βίντεο: Η κάρτα γραφικών έφυγε.");
  // One frame is too few for a film, so here the failure is thrown on instead of being put in the
  // store.
  await expect(film(drawing(1, "Η κάρτα γραφικών έφυγε."))).rejects.toThrow("έφυγε");
});

test("a film that is stopped while it is drawn, or whose stage is left, isn't made", async () => {
  // Three frames would be enough for a film after another failure, but this message means that the
  // stage was left, and they are dropped.
  expect(await film(drawing(3, "Ακυρώθηκε"))).toBeNull();
  isStopped = true;
  // Drawing ends without an error here; the flag alone, asked before encoding, makes the result
  // null.
  expect(await film(drawing(3))).toBeNull();
  expect(encode).not.toHaveBeenCalled();
  expect(store().ui.error).toBeNull();
});

test("the view moves again when the encoder fails", async () => {
  encode.mockRejectedValue(new Error("encoder"));
  await expect(film(drawing(6))).rejects.toThrow("encoder");
  // The pause is undone in a `finally`, so the encoder's error doesn't leave the view at rest.
  expect(paused).toEqual([true, false]);
});
