import { Canvas, createCanvas, Image } from "@napi-rs/canvas";
import { consistencyRefsFor } from "../src/renderer/ai/context/consistencyReferences";
import { withCrops } from "../src/renderer/ai/context/referenceCrops";
import { consistencyPreview } from "../src/renderer/ai/context/spatialContext";
import { decodeImage } from "../src/renderer/lib/decodeImage";
import type { PromptPin } from "../src/shared/ai/images";
import { defaultParams } from "../src/shared/bim/params";
import type { AiImage, Project } from "../src/shared/project/project";
import { emptyProject } from "../src/shared/project/projectRecord";
import { defaultSceneSetup } from "../src/shared/scene/defaultSetup";
import { house } from "../src/shared/scene/fixtures/house";
import type { Benches } from "./bench";

Object.assign(globalThis, { document: { createElement: () => createCanvas(1, 1) }, HTMLCanvasElement: Canvas, Image });

/** As large, and as hard to pack, as a photograph. */
function photograph(): string {
  const canvas = createCanvas(1536, 1024);
  const context = canvas.getContext("2d");
  const picture = context.createImageData(1536, 1024);
  let grain = 1;
  picture.data.forEach((_, i) => {
    grain = (grain * 16807) % 2147483647;
    picture.data[i] = i % 4 === 3 ? 255 : 128 + 80 * Math.sin(i / 900) + (grain % 12);
  });
  context.putImageData(picture, 0, 0);
  return canvas.toDataURL("image/png");
}

const dataUrl = photograph();
const pins = Array.from({ length: 3 }, (_, i) => ({ text: `${i}`, u: 30 * i, v: 50, visible: true }) as PromptPin);

/** 24 images of the same room, each from a camera of its own. */
function projectWithImages(): Project {
  const bim = house();
  const params = defaultParams();
  const cameras = Array.from({ length: 24 }, (_, i) => ({
    ...{ id: `c${i}`, name: `c${i}`, type: "interior" as const, fov: 60 },
    position: [1 + i / 8, 1, 1.6] as [number, number, number],
    target: [4, 7, 1.6] as [number, number, number],
  }));
  const aiImages = cameras.map(({ id }) => ({ id, cameraId: id, createdAt: id, prompt: "", dataUrl, pins }) as AiImage);
  return {
    ...emptyProject(),
    source: "ifc",
    bim,
    params,
    scene: { ...defaultSceneSetup(bim, params), cameras },
    aiImages,
  };
}

const project = projectWithImages();
const references = consistencyRefsFor("c0", 3, project);

export default {
  "Close-ups of three earlier images, beside decoding them": {
    run: () => withCrops(references, pins, "c0", project),
    yardstick: async () => {
      for (const _ of references) await decodeImage(dataUrl);
    },
    bar: 1.5,
  },
  "What a view has to agree with among 24 images, the second time beside the first": {
    run: () => consistencyPreview("c0", project),
    yardstick: () => {
      const fresh = projectWithImages();
      consistencyPreview("c0", fresh);
      consistencyPreview("c0", project);
    },
    bar: 0.05,
  },
} satisfies Benches;
