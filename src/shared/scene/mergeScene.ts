import type { Camera } from "./camera";
import type { MaterialDef, MaterialSlot } from "./material";
import type { ScenePatch, SceneSetup } from "./setup";

/**
 * A new setup with the patch laid over the base. Patches come from outside too: what a rule doesn't name is ignored,
 * and a wrong type leaves the base's value.
 */
export function mergeScene(base: SceneSetup, patch: ScenePatch): SceneSetup {
  const cameras = mergeCameras(base.cameras, patch.cameras);
  return copied({
    ...base,
    materials: mergeMaterials(base.materials, patch.materials),
    spaceFloorOverrides: { ...base.spaceFloorOverrides, ...patch.spaceFloorOverrides },
    sun: { ...base.sun, ...patch.sun },
    exposure: typeof patch.exposure === "number" ? patch.exposure : base.exposure,
    toneMapping: patch.toneMapping || base.toneMapping,
    cameras,
    activeCameraId: cameras.some((camera) => camera.id === patch.activeCameraId)
      ? (patch.activeCameraId as string)
      : base.activeCameraId,
    context: { ...base.context, ...patch.context },
    interiorLights: { ...base.interiorLights, ...patch.interiorLights },
    notes: textOr(patch.notes, base.notes),
    style: textOr(patch.style, base.style),
    environment: Object.hasOwn(patch, "environment")
      ? mergeEnvironment(base.environment, patch.environment)
      : base.environment,
    night: flagOr(patch.night, base.night),
    detail: patch.detail ? { ...base.detail, ...patch.detail } : base.detail,
    realtime: patch.realtime ? { ...base.realtime, ...patch.realtime } : base.realtime,
    presetId: textOr(patch.presetId, base.presetId),
    furnitureModels: flagOr(patch.furnitureModels, base.furnitureModels),
    plan3d: patch.plan3d ? { ...(base.plan3d ?? { cut: "dark" }), ...patch.plan3d } : base.plan3d,
    furnitureVolumes: flagOr(patch.furnitureVolumes, base.furnitureVolumes),
  });
}

const textOr = <T>(value: unknown, old: T) => (typeof value === "string" ? value : old);
const flagOr = <T>(value: unknown, old: T) => (typeof value === "boolean" ? value : old);

function mergeMaterials(base: SceneSetup["materials"], patch: ScenePatch["materials"]): SceneSetup["materials"] {
  const merged = { ...base };
  for (const [slot, fields] of Object.entries(patch ?? {}) as [MaterialSlot, Partial<MaterialDef> | null][]) {
    if (fields && Object.hasOwn(base, slot)) merged[slot] = { ...baseFor(base[slot], fields), ...fields };
  }
  return merged;
}

/**
 * What stays of a material under its new fields. A scanned texture would hide another look, and its key bring it back; a
 * whole material that says again what is there only tunes it.
 */
function baseFor(old: MaterialDef, given: Partial<MaterialDef>): MaterialDef {
  const isOther = (["name", "baseColor", "pattern"] as const).some(
    (field) => given[field] && given[field] !== old[field],
  );
  const isLook = !!given.pattern || !old.textureSet;
  const isNew = given.library ? given.library !== old.library : isOther && isLook;
  const { library: _, textureSet: __, ...plain } = old;
  return isNew ? plain : old;
}

function mergeCameras(base: readonly Camera[], patch: ScenePatch["cameras"]): Camera[] {
  const merged = [...base];
  for (const fields of Array.isArray(patch) ? patch : []) {
    if (!fields?.id) continue;
    const known = merged.findIndex((camera) => camera.id === fields.id);
    if (known >= 0) merged[known] = { ...merged[known], ...fields };
    else merged.push({ ...newCamera(fields.id), ...fields });
  }
  return merged;
}

const newCamera = (id: string): Camera => ({
  id,
  name: id,
  type: "exterior",
  position: [0, 0, 1.6],
  target: [0, 0, 1.6],
  fov: 50,
});

function mergeEnvironment(base: SceneSetup["environment"], patch: ScenePatch["environment"]) {
  if (!patch) return undefined;
  return { hdriPath: null, intensity: 1, rotationDeg: 0, sunFromHdri: true, ...base, ...patch };
}

/** A deep copy of plain data, without the fields that have no value. */
function copied<T>(value: T): T {
  if (Array.isArray(value)) return value.map(copied) as T;
  if (typeof value !== "object" || value === null) return value;
  const fields = Object.entries(value).filter(([, field]) => field !== undefined);
  return Object.fromEntries(fields.map(([name, field]) => [name, copied(field)])) as T;
}
