import { defaultParams } from "../../../shared/bim/params";
import { firstScene } from "../../../shared/project/firstScene";
import type { Project } from "../../../shared/project/project";
import { normalizeCameras } from "../../../shared/scene/cameraSemantics";
import { mergeScene } from "../../../shared/scene/mergeScene";
import { withOwnViews } from "../../../shared/scene/refreshCameras";
import type { ScenePatch, SceneSetup } from "../../../shared/scene/setup";
import { recomputeSun } from "../../../shared/scene/sun";
import { settleLibrary } from "../libraryChoices";
import { rememberOpened } from "../opened";
import { services } from "../services";
import type { SceneActions } from "../state";
import type { StoreTools } from "../tools";

export function sceneActions({ get, commit, amend }: StoreTools): SceneActions {
  /** Writes only what the sky image tells, over whatever the setup has become while the image was loading. */
  const followSky = async (committed: SceneSetup) => {
    const isOpen = rememberOpened(get);
    const synced = await services.syncSunWithHdri(committed);
    const { project } = get();
    const { scene } = project;
    if (!isOpen() || !scene?.environment || !synced.environment) return;
    if (scene.environment.hdriPath !== committed.environment?.hdriPath || sameSky(synced, committed)) return;
    const { azimuthDeg, elevationDeg } = synced.sun;
    const { sunFromHdri } = synced.environment;
    const next = {
      ...scene,
      sun: { ...scene.sun, azimuthDeg, elevationDeg },
      environment: { ...scene.environment, sunFromHdri },
    };
    commit({ ...project, scene: next }, "scene");
  };

  return {
    ensureScene() {
      const { project } = get();
      if (!project.bim) return null;
      if (project.scene) return project.scene;
      const scene = firstScene(project.bim, project);
      commit({ ...project, scene });
      return scene;
    },

    setScene(setup) {
      const { project } = get();
      commit({ ...project, scene: normalized(setup, project) }, "scene");
    },

    patchScene(patch) {
      const { project } = get();
      if (!project.scene) return;
      const { setup: scene, missing } = patched(project.scene, patch, project);
      commit({ ...project, scene }, "scene");
      if (missing.length > 0) services.installMissingLibrary(missing);
      const sky = patch.environment?.hdriPath;
      if (sky && sky !== project.scene.environment?.hdriPath && scene.environment?.sunFromHdri) {
        followSky(scene).catch(() => {});
      }
    },

    normalizeSceneCameras() {
      const { scene, bim } = get().project;
      if (!scene || !bim) return [];
      const result = normalizeCameras(scene, bim);
      if (result.scene !== scene) amend({ scene: result.scene });
      return result.changes;
    },

    setCameraSemantics(id, patch) {
      const { project } = get();
      if (!project.scene) return;
      const cameras = project.scene.cameras.map((camera) => {
        if (camera.id !== id) return camera;
        return { ...camera, ...patch, typeLocked: patch.typeLocked ?? (patch.type ? true : camera.typeLocked) };
      });
      const scene = { ...project.scene, cameras: withOwnViews(cameras, project.scene.cameras) };
      commit({ ...project, scene }, "render");
    },
  };
}

function patched(base: SceneSetup, patch: ScenePatch, project: Project): { setup: SceneSetup; missing: string[] } {
  let setup = mergeScene(base, patch);
  if (patch.cameras) setup = normalized(setup, project);
  if (patch.sun?.dateTime !== undefined) setup = recomputeSun(setup, project.params ?? defaultParams());
  if (patch.materials || patch.spaceFloorOverrides) return settleLibrary(setup, patch, services);
  return { setup, missing: [] };
}

function normalized(setup: SceneSetup, { bim, scene }: Project): SceneSetup {
  const own = { ...setup, cameras: withOwnViews(setup.cameras, scene?.cameras ?? []) };
  return bim ? normalizeCameras(own, bim).scene : own;
}

const sameSky = (a: SceneSetup, b: SceneSetup): boolean =>
  a.sun.azimuthDeg === b.sun.azimuthDeg &&
  a.sun.elevationDeg === b.sun.elevationDeg &&
  a.environment?.sunFromHdri === b.environment?.sunFromHdri;
