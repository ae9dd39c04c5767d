import { defaultParams } from "../../shared/bim/params";
import type { TextureSet } from "../../shared/channels/library";
import { idOfKey } from "../../shared/library/libraryMaterial";
import { perRecord } from "../../shared/perRecord";
import type { Project } from "../../shared/project/project";
import type { MaterialDef } from "../../shared/scene/material";
import type { SceneSetup } from "../../shared/scene/setup";
import { messageOf } from "../../shared/text/messageOf";
import { knownTextureSets, refreshTextureSets, useLibraryLists } from "../graphics/libraryLists";
import { provide } from "../store/services";
import { withoutStep } from "../store/steps";
import { store, useStore } from "../store/store";

type Materials = Record<string, MaterialDef>;

const setOf = (key: string, sets: readonly TextureSet[]): TextureSet | undefined =>
  sets.find(({ libraryKey }) => libraryKey === key) ?? sets.find(({ id }) => id === idOfKey(key));

/** Names the texture set on this machine of every material that a scene takes from the library. */
export function resolveLibraryRefs(
  setup: SceneSetup,
  sets = knownTextureSets(),
): { setup: SceneSetup; missing: string[] } {
  const missing = new Set<string>();
  const settled = <T extends Materials>(materials: T): T =>
    Object.fromEntries(
      Object.entries(materials).map(([name, material]) => {
        const { library: key } = material;
        const set = key && setOf(key, sets);
        if (key && !set) missing.add(key);
        return [name, set ? dressed(material, set) : material];
      }),
    ) as T;
  const { materials, spaceFloorOverrides } = setup;
  return {
    setup: { ...setup, materials: settled(materials), spaceFloorOverrides: settled(spaceFloorOverrides) },
    missing: [...missing],
  };
}

function dressed(material: MaterialDef, { id, name, size }: TextureSet): MaterialDef {
  if (material.textureSet === id) return material;
  // The set's own size.
  const patternScale = size ? 1 : material.patternScale;
  return { ...material, textureSet: id, name: material.name || name, patternScale };
}

let installing: Promise<void> | null = null;
const waiting = new Set<string>();

/** Fetches materials behind the user's work. Those that are asked for meanwhile come next. */
export function installMissingLibrary(keys: readonly string[]): Promise<void> {
  for (const key of keys) waiting.add(key);
  if (waiting.size === 0) return Promise.resolve();
  installing ??= installWaiting().finally(() => {
    installing = null;
  });
  return installing;
}

async function installWaiting(): Promise<void> {
  while (waiting.size > 0) {
    const keys = [...waiting];
    waiting.clear();
    await install(keys);
  }
}

async function install(keys: readonly string[]): Promise<void> {
  // Before the list was read everything seems to be missing.
  const sets = useLibraryLists.getState().sets ?? (await refreshTextureSets());
  const wanted = keys.filter((key) => !setOf(key, sets));
  const { toast } = store();
  const failures: string[] = [];
  if (wanted.length > 0) {
    const ids = wanted.map(idOfKey).join(", ");
    toast(`Λήψη ${wanted.length} υλικ${wanted.length === 1 ? "ού" : "ών"} της βιβλιοθήκης στο παρασκήνιο (${ids})…`);
  }
  for (const key of wanted) {
    try {
      await window.tirva.library.install(key, "1K");
    } catch (error) {
      const id = idOfKey(key);
      failures.push(`${id} (${messageOf(error).replace(`${id}: `, "")})`);
    }
  }
  if (wanted.length > 0) await refreshTextureSets();
  dressScene(keys);

  const done = wanted.length - failures.length;
  const told = [
    done === 1 && "1 υλικό της βιβλιοθήκης κατέβηκε και εφαρμόστηκε.",
    done > 1 && `${done} υλικά της βιβλιοθήκης κατέβηκαν και εφαρμόστηκαν.`,
    failures.length > 0 && `Δεν κατέβηκαν: ${failures.join(", ")} — μένει το procedural υλικό.`,
  ].filter(Boolean);
  // One takes the place of the other.
  if (told.length > 0) toast(told.join(" "));
}

/**
 * Dresses only what asks for these keys: whatever else a scene wears was chosen later. It belongs to the step in which the
 * user chose it, also where he has gone back or on since.
 */
function dressScene(keys: readonly string[]): void {
  const dressedOnce = perRecord((scene: SceneSetup) => dressedIn(scene, keys));
  const { scene } = store().project;
  if (scene && dressedOnce(scene) !== scene) withoutStep(() => store().setScene(dressedOnce(scene)));
  const amended = (project: Project): Project => {
    const scene = project.scene && dressedOnce(project.scene);
    return scene === project.scene ? project : { ...project, scene };
  };
  useStore.setState(({ history, future }) => ({ history: history.map(amended), future: future.map(amended) }));
}

/** The same record where nothing changes. */
function dressedIn(scene: SceneSetup, keys: readonly string[]): SceneSetup {
  const { materials, spaceFloorOverrides } = scene;
  const asked = <T extends Materials>(of: T) =>
    Object.fromEntries(Object.entries(of).filter(([, { library: key }]) => key && keys.includes(key)));
  const { setup } = resolveLibraryRefs({
    ...scene,
    materials: asked(materials) as SceneSetup["materials"],
    spaceFloorOverrides: asked(spaceFloorOverrides),
  });
  const isNew = (before: Materials, after: Materials) =>
    Object.entries(after).some(([name, material]) => material !== before[name]);
  if (!isNew(materials, setup.materials) && !isNew(spaceFloorOverrides, setup.spaceFloorOverrides)) return scene;
  return {
    ...scene,
    materials: { ...materials, ...setup.materials },
    spaceFloorOverrides: { ...spaceFloorOverrides, ...setup.spaceFloorOverrides },
  };
}

/** The setup with its sun where its sky image has one, when it asks for that. */
export async function syncSunWithHdri(setup: SceneSetup): Promise<SceneSetup> {
  const { environment } = setup;
  if (!environment?.hdriPath || !environment.sunFromHdri) return setup;
  const { hdriPath, hdriName, rotationDeg, intensity } = environment;
  const { northAngleDeg } = store().project.params ?? defaultParams();
  try {
    // Its engine loads with the 3D view.
    const { environmentPatchForHdri } = await import("../graphics/environment/hdri");
    const { patch, sunFound } = await environmentPatchForHdri(
      hdriPath,
      hdriName || "HDRI",
      setup,
      northAngleDeg,
      rotationDeg,
      intensity,
    );
    return { ...setup, sun: { ...setup.sun, ...patch.sun }, environment: { ...environment, sunFromHdri: sunFound } };
  } catch {
    return setup;
  }
}

export const provideLibrary = (): void =>
  provide({
    textureSetFor: (key) => setOf(key, knownTextureSets())?.id,
    resolveLibraryRefs,
    installMissingLibrary,
    syncSunWithHdri,
  });
