import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { it } from "vitest";
import { buildBimFromPlans } from "../src/shared/bim/assembly/buildBim";
import { drawnHouse } from "../src/shared/bim/fixtures/drawnHouse";
import type { BimModel, Furniture } from "../src/shared/bim/model";
import { type BuildParams, defaultParams } from "../src/shared/bim/params";
import { applyPreset } from "../src/shared/scene/applyPreset";
import type { Camera } from "../src/shared/scene/camera";
import { defaultSceneSetup } from "../src/shared/scene/defaultSetup";
import type { SceneSetup } from "../src/shared/scene/setup";
import { STYLE_PRESETS } from "../src/shared/scene/stylePresets";
import { recomputeSun } from "../src/shared/scene/sun";
import { startViewport } from "./viewport/start";

/** A folder for the pictures; their names may follow after a colon, all of them if none does. */
const [folder, wanted = ""] = process.env.TIRVA_PICTURES?.split(":") ?? [];

type Look = Pick<Camera, "position" | "target" | "fov">;

interface Picture extends Look {
  name: string;
  house: House;
  style: string;
  isNight?: boolean;
  samples?: number;
}

interface House {
  bim: BimModel;
  params: BuildParams;
}

it.runIf(folder)(
  "takes pictures to be looked at before and after a change of the graphics",
  async () => {
    const [hipped, flat] = (["hip", "flat"] as const).map(houseWithRoof);
    const livingRoom: Look = { position: [5.6, 1, 1.5], target: [1.4, 8, 1.1], fov: 65 };
    const street: Look = { position: [16, -13, 1.7], target: [6.2, 3, 3.1], fov: 45 };
    const pictures: Picture[] = [
      { name: "street", house: hipped, style: "neoclassical", ...street },
      {
        name: "garden",
        house: hipped,
        style: "stone-mountain",
        position: [1, 20.5, 1.7],
        target: [6.4, 6, 3],
        fov: 52,
      },
      { name: "modern", house: flat, style: "minimal", position: [-9, -11, 1.7], target: [5, 3, 3], fov: 48 },
      { name: "above", house: hipped, style: "neoclassical", position: [-14, -18, 17], target: [6, 4, 2], fov: 45 },
      { name: "above-flat", house: flat, style: "cycladic", position: [26, -18, 16], target: [6, 4, 2], fov: 45 },
      { name: "living", house: hipped, style: "scandi-interior", ...livingRoom },
      {
        name: "bedroom",
        house: hipped,
        style: "stone-mountain",
        position: [8.8, 4.9, 1.5],
        target: [11, 8, 1],
        fov: 68,
      },
      {
        name: "night",
        house: flat,
        style: "minimal",
        position: [-9, 17, 1.7],
        target: [4.5, 6, 3],
        fov: 48,
        isNight: true,
      },
      { name: "traced-living", house: hipped, style: "scandi-interior", ...livingRoom, samples: 48 },
      { name: "traced-street", house: hipped, style: "neoclassical", ...street, samples: 24 },
    ];

    mkdirSync(folder, { recursive: true });
    const { page, stop } = await startViewport();
    for (const picture of pictures) {
      if (wanted && !wanted.split(",").includes(picture.name)) continue;
      const { house, samples = 0 } = picture;
      const image = await page.evaluate(
        async ({ samples, ...props }) => {
          const { view3d } = window;
          const last = view3d.handle?.viewport?.built;
          await view3d.show(props);
          while (view3d.handle!.viewport!.built === last) await view3d.frames(1);
          if (!samples) return view3d.handle!.captureRealtime(1120, 630);
          const size = { width: 480, height: 270 };
          return view3d.handle!.pathTrace({ ...size, samples, bounces: 5, tiles: 1, denoise: true });
        },
        { ...house, setup: setupOf(picture), samples },
      );
      writeFileSync(join(folder, `${picture.name}.png`), Buffer.from(image.split(",")[1], "base64"));
    }
    await stop();
  },
  1_800_000,
);

function houseWithRoof(type: "hip" | "flat"): House {
  const params = { ...defaultParams(), storeys: 2 };
  params.roof.type = type;
  return { params, bim: { ...buildBimFromPlans([drawnHouse()], params), furniture: FURNITURE } };
}

function setupOf({ name, house: { bim, params }, style, position, target, fov, isNight }: Picture): SceneSetup {
  const preset = STYLE_PRESETS.find(({ id }) => id === style)!;
  const setup = applyPreset(defaultSceneSetup(bim, params), preset);
  const camera = { ...setup.cameras[0], id: name, position, target, fov };
  const dressed: SceneSetup = {
    ...setup,
    furnitureVolumes: false,
    context: { ...setup.context, ground: true },
    cameras: [camera],
    activeCameraId: camera.id,
  };
  if (!isNight) return recomputeSun(dressed, params);
  return recomputeSun({ ...dressed, night: true, sun: { ...dressed.sun, dateTime: "2026-06-10T21:15" } }, params);
}

const FURNITURE = [
  ["sofa", 0.35, 5.3, 1.3, 7.6, 270, 0.8],
  ["table", 2, 6, 2.7, 7, 0, 0.45],
  ["table", 2.6, 1.4, 4.4, 2.4, 0, 0.75],
  ["chair", 2.8, 0.9, 3.25, 1.35, 180, 0.9],
  ["chair", 3.75, 0.9, 4.2, 1.35, 180, 0.9],
  ["chair", 2.8, 2.45, 3.25, 2.9, 0, 0.9],
  ["chair", 3.75, 2.45, 4.2, 2.9, 0, 0.9],
  ["shelf", 5.6, 4.6, 5.95, 6.4, 90, 1.8],
  ["plant", 0.4, 8.1, 0.9, 8.6, 0, 1.4],
  ["bed", 9.2, 6.6, 10.9, 8.65, 0, 0.5],
  ["nightstand", 8.7, 8.2, 9.1, 8.6, 0, 0.5],
  ["nightstand", 11, 8.2, 11.4, 8.6, 0, 0.5],
  ["wardrobe", 11.15, 4.6, 11.7, 6.2, 90, 2.2],
].map(([kind, minX, minY, maxX, maxY, rotation, height], i) => ({
  ...{ id: `F${i}`, storey: 0, name: "", kind, rotation, elevation: 0, height },
  bbox: { minX, minY, maxX, maxY },
})) as Furniture[];
