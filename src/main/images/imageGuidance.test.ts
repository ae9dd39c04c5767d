/*
 * Checks that the numbers in the prompt agree with the order of the images sent, and which images
 * and sentences drop out. Pictures are replaced by short words as their base64, so a list of sent
 * images can be read and compared directly. One plain request with three maps is the base, and
 * each test spreads its own references, pins, earlier images or edits over it.
 */
import { expect, it } from "vitest";
import type { ConsistencyRef, ImageGenerateRequest, PromptPin } from "../../shared/ai/images";
import { guide } from "./imageGuidance";

const maps = { baseImage: "base", lineImage: "line", depthImage: "depth" };
const plain: ImageGenerateRequest = { prompt: "A house.", width: 3, height: 2, ...maps };
const crop = (label: string) => ({ label, imageBase64: label });
/**
 * Four close-ups, one more than guide takes, so the limit is tested along with the order.
 */
const earlier = (name: string): ConsistencyRef => ({
  ...{ imageId: name, cameraName: name, imageBase64: name, shared: ["south facade"], score: 0.5 },
  crops: ["a", "b", "c", "d"].map((part) => crop(name + part)),
});
const photo = (label: string) => ({ label, target: "floor", imageBase64: label });
const pin: PromptPin = {
  ...{ n: 1, text: "ελιά", kind: "tree", kindText: "tree (2 m)", z: 0, mandatory: true },
  ...{ visible: true, inFrame: true, status: "visible", placement: "left of the door" },
};
const sent = (request: ImageGenerateRequest) => guide(request).images.map(({ base64 }) => base64);

it("numbers the images as they are sent", () => {
  // The reference without a picture must take no number, or the marker image would be 7 and not 6.
  // The second pin has `visible` true but `inFrame` false, and the latter must win.
  const request = {
    ...plain,
    references: [photo("oak"), photo("Satellite view, east up"), { label: "words only", target: "all" }],
    annotations: [pin, { ...pin, n: 2, text: "φωτιστικό", inFrame: false, status: "behind" as const }],
    annotatedImage: "marked",
  };
  expect(sent(request)).toEqual(["base", "line", "depth", "oak", "Satellite view, east up", "marked"]);
  const { prompt } = guide(request);
  for (const sentence of [
    "Image 1 is a 3D render of the building",
    "Image 2 is the line structure (edges) of the same view — respect it. Image 3 is the depth map",
    'Image 4 is a REFERENCE photo: "oak" (applies to: floor)',
    "Image 5 is a SATELLITE VIEW",
    "Image 6 is the SAME render with numbered orange markers",
    "1 = ελιά (tree (2 m)): left of the door.",
    "NOT IN THIS FRAME (do not draw them anywhere in this image): φωτιστικό (tree (2 m)) — behind the camera.",
  ]) {
    expect(prompt).toContain(sentence);
  }
});

// Without the line map the depth map moves up from 3 to 2, and the reference from 4 to 3.
it("speaks of no map that isn't there, and counts on without it", () => {
  const { prompt } = guide({ ...plain, lineImage: undefined, references: [photo("oak")] });
  expect(prompt).not.toContain("line structure");
  expect(prompt).toContain("Image 2 is the depth map");
  expect(prompt).toContain("Image 3 is a REFERENCE photo");
});

it("gives earlier images the room before references", () => {
  const consistency = ["A", "B", "C", "D"].map(earlier);
  const images = sent({ ...plain, consistency, references: [photo("oak")], annotatedImage: "marked" });
  // The first three are the maps. Three earlier images with three close-ups each fill all 12
  // places, so D, the fourth crops and the oak are left out. The marked image is missing too, as
  // there are no pins or edits to mark.
  expect(images.slice(3)).toEqual(["A", "Aa", "Ab", "Ac", "B", "Ba", "Bb", "Bc", "C", "Ca", "Cb", "Cc"]);
});

it("asks for the user's changes alone", () => {
  // 40.4 is rounded to 40 and the missing `v` counts as 0; an edit without `u` has no place and is
  // a general change.
  const edits = [
    { n: 1, text: "πιο σκούρο", u: 40.4 },
    { n: 2, text: "πιο ζεστό" },
  ];
  const { prompt } = guide({ ...plain, edits, annotations: [pin], annotatedImage: "marked" });
  expect(prompt).toContain(
    "1 = «πιο σκούρο» (at 40 % from left, 0 % from top); 2 = «πιο ζεστό» (general change). Image 4",
  );
  // The pin is required and in the frame, yet edits silence it: the accepted picture may change in
  // nothing else.
  expect(prompt).not.toContain("ελιά");
});
