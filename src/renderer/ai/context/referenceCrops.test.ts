/*
 * Runs the cropping on a real two-coloured picture and checks which close-ups each reference gets
 * and where they are cut.
 */
import { createCanvas, Image } from "@napi-rs/canvas";
import { expect, it, vi } from "vitest";
import type { ConsistencyRef, PromptPin } from "../../../shared/ai/images";
import type { AiImage } from "../../../shared/project/project";
import { emptyProject } from "../../../shared/project/projectRecord";
import { withCrops } from "./referenceCrops";

// Node has no DOM, so any element that the code creates is a canvas from the library.
vi.stubGlobal("document", { createElement: () => createCanvas(1, 1) });
vi.stubGlobal("Image", Image);

/** Left half red, right half blue. */
function picture(): string {
  const canvas = createCanvas(1000, 800);
  const context = canvas.getContext("2d");
  context.fillStyle = "red";
  context.fillRect(0, 0, 500, 800);
  context.fillStyle = "blue";
  context.fillRect(500, 0, 500, 800);
  return canvas.toDataURL("image/png");
}

it("shows what the new view shares with an earlier image, from inside that image", async () => {
  // Without `u` a pin has no place in the picture and can't be cropped.
  const pin = (text: string, u?: number) => ({ text, u, v: 100, visible: true }) as PromptPin;
  const pins = [pin("καναπές", 100), pin("τζάκι", 0), pin("πίσω")];
  const image = { id: "1", cameraId: "a", dataUrl: picture(), pins } as AiImage;
  const broken = { ...image, id: "2", dataUrl: "data:image/png;base64,AAAA" };
  const project = { ...emptyProject(), aiImages: [image, broken] };
  const reference = { imageId: "1", cameraName: "a", imageBase64: "", shared: [], score: 0.4 } as ConsistencyRef;
  // Another camera gets only the wanted note, the same camera both placed ones, and the unreadable
  // image none.
  const references = [reference, { ...reference, sameCamera: true }, { ...reference, imageId: "2" }];
  const crops = (await withCrops(references, [pin("καναπές")], "b", project)).map((one) => one.crops ?? []);
  expect(crops.map((all) => all.map(({ label }) => label.split(" ")[0]))).toEqual([
    ["«καναπές»"],
    ["«καναπές»", "«τζάκι»"],
    [],
  ]);
  const closeUp = new Image();
  closeUp.src = Buffer.from(crops[0][0].imageBase64, "base64");
  await closeUp.decode();
  const canvas = createCanvas(closeUp.width, closeUp.height);
  canvas.getContext("2d").drawImage(closeUp, 0, 0);
  // The pin sits in the bottom right corner, yet the close-up is a full 320 wide (0.32 of 1000)
  // and blue near its top left: it was moved inside the picture. JPEG shifts colours a little,
  // hence the limits.
  const [red, , blue] = canvas.getContext("2d").getImageData(2, 2, 1, 1).data;
  expect([closeUp.width, closeUp.height, red < 20, blue > 230]).toEqual([320, 320, true, true]);
});
