/*
 * Puts together the first scene of a model: cameras, materials, floors by room, sun, ground and
 * lamps. The parts that don't depend on the kind of model are built once; then a 3D plan returns
 * early with a fixed sun, while any other model has its sun worked out from place and north at the
 * end.
 */
import type { BimModel } from "../bim/model";
import type { BuildParams } from "../bim/params";
import { roomFunctionOf } from "../bim/roomFunctions";
import { bboxSize } from "../geometry/box";
import { defaultCameras } from "./defaultCameras";
import { DEFAULT_MATERIALS, ROOM_FLOORS } from "./defaultMaterials";
import { withSideNames } from "./exteriorCameras";
import type { MaterialDef, MaterialSlot } from "./material";
import type { SceneSetup } from "./setup";
import { recomputeSun } from "./sun";

const SUMMER_AFTERNOON = "2026-06-21T15:30";

/** How a model is shown before anybody dresses it. */
export function defaultSceneSetup(
  bim: BimModel,
  params: Pick<BuildParams, "location" | "northAngleDeg">,
  style = "",
): SceneSetup {
  // `exteriorCameras` names its views as if +y were north, so they are renamed by the real north
  // here. Ids and order stay, which lets the first camera become the active one below.
  const cameras = withSideNames(defaultCameras(bim), params.northAngleDeg);
  // The clone must be deep, because each slot is an object of its own that may be edited later.
  const common = {
    materials: structuredClone(DEFAULT_MATERIALS) as Record<MaterialSlot, MaterialDef>,
    spaceFloorOverrides: roomFloors(bim),
    exposure: 1,
    toneMapping: "ACES",
    cameras,
    activeCameraId: cameras[0]?.id ?? "",
    style,
    furnitureVolumes: true,
    notes: "",
  } as const;

  // Has to return before `recomputeSun`, or the fixed angles would depend on the location.
  if (bim.plan3d) {
    return {
      ...common,
      // Soft light from the front left, the same for every plan wherever it is built.
      sun: {
        dateTime: SUMMER_AFTERNOON,
        azimuthDeg: 215,
        elevationDeg: 52,
        intensity: 3,
        skyIntensity: 1.25,
        turbidity: 2.5,
      },
      context: { ground: false, groundSize: groundSizeFor(bim), trees: false, skyline: false },
      interiorLights: { enabled: false, intensity: 0.6, colorTemperature: 3200 },
      plan3d: { cut: "dark" },
    };
  }

  // The zero angles are only a start; the setup goes through `recomputeSun` before anybody gets
  // it.
  const setup: SceneSetup = {
    ...common,
    sun: {
      dateTime: SUMMER_AFTERNOON,
      azimuthDeg: 0,
      elevationDeg: 0,
      intensity: 3.5,
      skyIntensity: 1,
      turbidity: 3,
    },
    context: { ground: !!bim.site?.terrain, groundSize: groundSizeFor(bim), trees: false, skyline: false },
    interiorLights: { enabled: true, intensity: 0.6, colorTemperature: 3200 },
  };
  return recomputeSun(setup, params);
}

/**
 * Keyed by room name, so rooms of the same name share one entry. They also share the function,
 * which is read from the name, so it doesn't matter which of them is written last.
 */
function roomFloors({ spaces }: BimModel): Record<string, MaterialDef> {
  const floors = spaces.flatMap(({ name }) => {
    const floor = ROOM_FLOORS.get(roomFunctionOf(name));
    return floor ? [[name, { ...floor }] as const] : [];
  });
  return Object.fromEntries(floors);
}

/** Side of the ground around a model, metres. */
export const groundSizeFor = (bim: BimModel): number =>
  bim.plan3d ? 60 : Math.max(60, 4 * Math.hypot(...bboxSize(bim.bbox)));
