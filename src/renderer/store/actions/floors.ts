import { type BuildParams, defaultParams } from "../../../shared/bim/params";
import { storeyLabel } from "../../../shared/bim/storeyLabel";
import { emptyOverrides, type Interpretation } from "../../../shared/interpretation/record";
import { addStoreys } from "../../../shared/project/addStoreys";
import { placedAnew } from "../../../shared/project/placedAnew";
import { offsetOver, placementLine } from "../../../shared/project/placeFloors";
import type { Floor, Project } from "../../../shared/project/project";
import { activeFloorOf, newFloorId, UNNAMED } from "../../../shared/project/projectRecord";
import { readFloor } from "../../../shared/project/readFloor";
import type { Storeys } from "../../../shared/project/storeysFromSheets";
import { drawingName } from "../../../shared/text/drawingName";
import type { FloorActions } from "../state";
import type { StoreTools } from "../tools";

export function floorActions({ get, commit, amend, showUi }: StoreTools): FloorActions {
  const updateInterpretation = (change: (current: Interpretation) => Interpretation, floorId?: string) => {
    const { project } = get();
    const id = floorId ?? activeFloorOf(project)?.id;
    const floors = project.floors.map((floor) =>
      floor.id === id ? { ...floor, interpretation: change(floor.interpretation) } : floor,
    );
    commit({ ...project, floors }, "interpret");
  };

  /** The way on from new drawings leads over what their layers mean. */
  const load = (project: Project, floors: Floor[], added: Storeys, activeFloorId: string, name = "") => {
    const { plan3d: _, ...rest } = project;
    commit(
      {
        ...rest,
        ...addStoreys({ floors, params: { ...defaultParams(), ...project.params } }, added),
        name: name && project.name === UNNAMED ? drawingName(name) : project.name,
        activeFloorId,
        ...withoutModel(project),
        stageStamps: { ...project.stageStamps, import: new Date().toISOString() },
      },
      "import",
    );
    showUi({ stage: "interpret" });
  };

  return {
    loadDxf: (text, fileName, mode) => get().loadDrawing(readFloor(text, fileName), mode),

    loadDrawing(drawing, mode = "replace") {
      const project = asDrawingProject(get().project);
      const { fileName } = drawing.dxf;
      const current = mode === "replace" ? activeFloorOf(project) : undefined;
      if (current) {
        const floors = project.floors.map((floor) => (floor === current ? { ...floor, ...drawing } : floor));
        load(project, floors, { floors: [], storeyPlans: [], basements: 0 }, current.id, fileName);
        return;
      }
      const id = newFloorId(project);
      const floor: Floor = { id, name: storeyLabel(0), ...drawing, offset: [0, 0], rotationDeg: 0 };
      load(project, project.floors, { floors: [floor], storeyPlans: [id], basements: 0 }, id, fileName);
    },

    loadStoreys(storeys) {
      const project = asDrawingProject(get().project);
      load(project, project.floors, storeys, storeys.floors[0].id);
    },

    setActiveFloor: (activeFloorId) => amend({ activeFloorId }),

    updateFloor(id, patch) {
      const { project } = get();
      const floors = project.floors.map((floor) => (floor.id === id ? placedAnew(floor, patch) : floor));
      commit({ ...project, floors }, "params");
    },

    removeFloor(id) {
      const { project } = get();
      const floors = project.floors.filter((floor) => floor.id !== id);
      const first = floors[0]?.id;
      commit(
        {
          ...project,
          floors,
          activeFloorId: project.activeFloorId === id ? (first ?? "") : project.activeFloorId,
          params: project.params && replacePlan(project.params, id, first ?? id),
          ...(!first && withoutModel(project)),
        },
        "import",
      );
    },

    setInterpretation: (interpretation, floorId) => updateInterpretation(() => interpretation, floorId),
    updateInterpretation,
    updateOverrides: (change, floorId) =>
      updateInterpretation(
        (current) => ({ ...current, overrides: change(current.overrides ?? emptyOverrides()) }),
        floorId,
      ),

    autoAlignFloor(id) {
      const { floors } = get().project;
      const ground = floors[0];
      const floor = floors.find((one) => one.id === id);
      if (!floor || floor === ground) return "Το ισόγειο είναι η αναφορά.";
      const offset = offsetOver(ground, floor);
      if (!offset) return "Δεν βρέθηκε περίγραμμα για ευθυγράμμιση.";
      get().updateFloor(id, { offset });
      return placementLine(floor, offset);
    },
  };
}

const withoutModel = ({ bim, lastExtent }: Project): Pick<Project, "bim" | "lastExtent"> => ({
  bim: null,
  lastExtent: bim?.bbox3 ?? lastExtent,
});

/** A drawing takes the place of an imported model; notes, results and the site stay. */
const asDrawingProject = (project: Project): Project =>
  project.source === "dxf"
    ? project
    : { ...project, source: "dxf", bim: null, scene: null, floors: [], activeFloorId: "" };

const replacePlan = (params: BuildParams, id: string, by: string): BuildParams =>
  params.storeyPlans?.includes(id)
    ? { ...params, storeyPlans: params.storeyPlans.map((plan) => (plan === id ? by : plan)) }
    : params;
