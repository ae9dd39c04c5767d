import type { MaterialDef } from "../../shared/scene/material";
import type { ScenePatch, SceneSetup } from "../../shared/scene/setup";
import type { StoreServices } from "./services";

type Library = Pick<StoreServices, "textureSetFor" | "resolveLibraryRefs">;

/**
 * Settles the library materials of a setup that was just patched. Only what the patch takes from the library is looked
 * up: everything else stands as the user left it.
 */
export function settleLibrary(
  setup: SceneSetup,
  patch: ScenePatch,
  library: Library,
): { setup: SceneSetup; missing: string[] } {
  const slots = settle(setup.materials, patch.materials, library);
  const floors = settle(setup.spaceFloorOverrides, patch.spaceFloorOverrides, library);
  const { setup: found, missing } = library.resolveLibraryRefs({
    ...setup,
    materials: slots.asked as SceneSetup["materials"],
    spaceFloorOverrides: floors.asked,
  });
  return {
    setup: {
      ...setup,
      materials: { ...slots.all, ...found.materials },
      spaceFloorOverrides: { ...floors.all, ...found.spaceFloorOverrides },
    },
    missing,
  };
}

/** All materials, and those of them that the patch takes from the library. */
function settle<T extends Record<string, MaterialDef>>(
  materials: T,
  patch: Record<string, Partial<MaterialDef> | undefined> = {},
  library: Library,
): { all: T; asked: Record<string, MaterialDef> } {
  const given = (name: string) => (Object.hasOwn(patch, name) ? patch[name] : undefined);
  const entries = Object.entries(materials).map(([name, material]): [string, MaterialDef] => {
    const fields = given(name);
    return [name, fields && chosenByHand(fields, material, library) ? withoutLibrary(material) : material];
  });
  const asked = entries.filter(([name, material]) => material.library && given(name)?.library);
  return { all: Object.fromEntries(entries) as T, asked: Object.fromEntries(asked) };
}

/** Another texture, none, or a drawn pattern: the library's would come back over it. */
function chosenByHand(given: Partial<MaterialDef>, { library: key }: MaterialDef, library: Library): boolean {
  if (!key) return false;
  if (given.pattern && !given.library) return true;
  return Object.hasOwn(given, "textureSet") && (!given.textureSet || given.textureSet !== library.textureSetFor(key));
}

function withoutLibrary({ library: _, ...own }: MaterialDef): MaterialDef {
  return own;
}
