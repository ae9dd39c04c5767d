import { overlay, type ParamsPatch } from "../../../shared/bim/mergeParams";
import { type BuildParams, DEFAULT_PARAMS, defaultParams } from "../../../shared/bim/params";
import type { Plan3DData } from "../../../shared/plan3d/types";
import { newInFile } from "../../../shared/project/importedPlace";
import { madeAnew, surveyFor } from "../../../shared/project/madeAnew";
import { named } from "../../../shared/project/named";
import { asCorrected, isNewerVersion, withImportedModel } from "../../../shared/project/newStoreys";
import { withPlanFloor } from "../../../shared/project/planFloor";
import type { AiSettings, Project } from "../../../shared/project/project";
import { newAiSettings } from "../../../shared/project/projectRecord";
import { relaid, withoutModel } from "../../../shared/project/relaid";
import { onSurvey } from "../../../shared/project/surveyPlacement";
import { withParams } from "../../../shared/project/withParams";
import type { SceneSetup } from "../../../shared/scene/setup";
import type { FolderReading, LoaderActions } from "../state";
import type { StoreTools } from "../tools";

/** Loaders replace what the project holds, not the project: it keeps its id, and a load can be undone. */
export function loaderActions({ get, commit, showUi }: StoreTools): LoaderActions {
  const now = () => new Date().toISOString();

  return {
    loadFolderProject({ name, floors, params, record, surroundings }) {
      const { project } = get();
      const made = { floors, params: folderParams(project.params ?? defaultParams(), params) };
      const building = {
        source: "dxf",
        ...named(project, name),
        folder: record,
        ai: withSurroundings(project.ai ?? newAiSettings(), surroundings),
        stageStamps: { import: now() },
      } as const;
      const again = madeAnew(project, made);
      if (again) {
        const next = relaid({ ...project, ...building }, again);
        commit({ ...next, ...withoutModel(next), activeFloorId: again.floors[0].id }, "import");
        return;
      }
      const { fit: _, plan3d, lastRooms: __, furnitureLook: ___, ...rest } = project;
      commit(
        {
          ...rest,
          ...NOTHING_MADE,
          ...building,
          ...made,
          ...(plan3d && rest.scene && { furnitureLook: furnitureLookIn(rest.scene) }),
          site: surveyFor(
            project,
            floors.map(({ dxf }) => dxf),
          ),
          activeFloorId: floors[0]?.id ?? "",
          annotations: [],
        },
        "import",
      );
    },

    setFolderRecord: (folder) => commit({ ...get().project, folder }),

    loadPlan3D({ name, floors, activeFloorId, data }) {
      const { fit: _, folder: __, lastRooms: ___, ...project } = get().project;
      const defaults = defaultParams();
      commit(
        {
          ...project,
          ...NOTHING_MADE,
          source: "dxf",
          site: surveyFor(
            project,
            data.sheets.map(({ src }) => src),
          ),
          ...named(project, name),
          floors,
          activeFloorId,
          params: {
            ...defaults,
            location: { ...defaults.location, ...project.params?.location },
            storeyPlans: [activeFloorId],
            includeFurniture: true,
            plan3d: cutOf(data),
          },
          annotations: [],
          plan3d: data,
          stageStamps: { import: now() },
        },
        "import",
      );
    },

    updatePlan3D(data, given) {
      const { project: old } = get();
      if (!old.params?.plan3d) return;
      const floors = given ?? old.floors;
      const shown = floors.find((floor) => floor.id === old.activeFloorId) ?? floors[0];
      const project = withPlanFloor({ ...old, plan3d: data }, shown?.id ?? "");
      const params = { ...old.params, storeyPlans: [project.activeFloorId], plan3d: cutOf(data) };
      commit({ ...project, floors, params }, "bim");
    },

    setPlan3DFloor(id) {
      const { project } = get();
      if (!project.params?.plan3d || project.activeFloorId === id) return;
      if (!project.floors.some((floor) => floor.id === id)) return;
      commit(withPlanFloor(project, id), "bim");
      get().rebuildBim();
    },

    loadModel(read, source, patch, fileName) {
      const { project: old } = get();
      // The plans of a 3D plan are no building.
      const last = old.bim && !old.bim.plan3d && isNewerVersion(old.bim, read) ? old.bim : null;
      const params = importedParams(old.params, last ? newInFile(last, patch) : patch);
      const { fit: _, plan3d: __, lastRooms: ___, ...project } = withParams(old, params);
      const isNewer = last !== null;
      const bim = last ? asCorrected(read, last, old.params ?? undefined) : read;
      const at = now();
      commit(
        {
          ...withImportedModel(isNewer ? project : { ...project, ...NOTHING_MADE, bim: old.bim }, bim),
          source,
          ...named(old, fileName.replace(/\.[^.]*$/, "")),
          floors: [],
          activeFloorId: "",
          ...onSurvey(bim, project.site, []),
          stageStamps: { ...(isNewer && old.stageStamps), import: at, interpret: at, params: at, bim: at },
        },
        isNewer ? "bim" : "scene",
      );
      showUi({ stage: "bim", ...(!isNewer && { stale: {} }) });
    },
  };
}

const NOTHING_MADE = { bim: null, scene: null, renders: [], aiImages: [] } satisfies Partial<Project>;

const furnitureLookIn = ({ furnitureModels, furnitureVolumes }: SceneSetup): Project["furnitureLook"] => ({
  furnitureModels,
  furnitureVolumes,
});

const cutOf = ({ wallHeight, ceiling }: Plan3DData): BuildParams["plan3d"] => ({
  wallHeight,
  ...(ceiling && { ceiling: true }),
});

/** Heights that were read from the last folder's drawings don't belong to this one's. */
function folderParams(base: BuildParams, patch: ParamsPatch): BuildParams {
  const defaults = defaultParams();
  const { storeyHeights: _, ownHeight: ____, ...kept } = base;
  const { eavesOffset: __, ridgeAlong: ___, ...keptRoof } = base.roof;
  return overlay(defaults, kept, {
    ...(patch as Partial<BuildParams>),
    roof: overlay(defaults.roof, keptRoof, patch.roof),
    location: overlay(defaults.location, base.location, patch.location),
    balcony: overlay(defaults.balcony, base.balcony),
    stairs: { ...overlay(defaults.stairs, base.stairs), flip: {} },
    extra: {},
  });
}

function importedParams(base: BuildParams | null, patch: ParamsPatch): BuildParams {
  return overlay(defaultParams(), base ?? undefined, {
    ...(patch as Partial<BuildParams>),
    roof: { ...DEFAULT_PARAMS.roof, ...base?.roof, type: "flat" },
    location: { ...DEFAULT_PARAMS.location, ...(patch.location ?? base?.location) },
  });
}

function withSurroundings(ai: AiSettings, found: FolderReading["surroundings"]): AiSettings {
  const { neighbourhood = "", items = [] } = found ?? {};
  if (!neighbourhood && items.length === 0) return ai;
  return { ...ai, surroundings: { neighbourhood, items, locked: false, source: "claude" } };
}
