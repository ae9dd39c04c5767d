import { type BuildParams, defaultParams } from "../../../shared/bim/params";
import { emptyOverrides, type Interpretation } from "../../../shared/interpretation/record";
import { offsetOver, placementLine } from "../../../shared/project/placeFloors";
import type { Floor, Project } from "../../../shared/project/project";
import { activeFloorOf, newFloorId, UNNAMED } from "../../../shared/project/projectRecord";
import { readFloor } from "../../../shared/project/readFloor";
import type { FloorActions } from "../state";
import type { StoreTools } from "../tools";

export function floorActions({ get, commit, amend, showUi }: StoreTools): FloorActions {
  const updateInterpretation = (change: (current: Interpretation) => Interpretation) => {
    const { project } = get();
    const active = activeFloorOf(project);
    const floors = project.floors.map((floor) =>
      floor === active ? { ...floor, interpretation: change(floor.interpretation) } : floor,
    );
    commit({ ...project, floors }, "interpret");
  };

  return {
    loadDxf: (text, fileName, mode) => get().loadDrawing(readFloor(text, fileName), mode),

    loadDrawing(drawing, mode = "replace") {
      const project = asDrawingProject(get().project);
      const current = mode === "replace" ? activeFloorOf(project) : undefined;
      const target: Floor = { ...(current ?? newFloor(project)), ...drawing };
      const floors = current
        ? project.floors.map((floor) => (floor === current ? target : floor))
        : [...project.floors, target];
      const { plan3d: _, ...rest } = project;
      commit(
        {
          ...rest,
          name: project.name === UNNAMED ? drawing.dxf.fileName.replace(/\.dxf$/i, "") : project.name,
          floors,
          activeFloorId: target.id,
          params: withStoreysFor(floors, { ...defaultParams(), ...project.params }),
          bim: null,
          stageStamps: { ...project.stageStamps, import: new Date().toISOString() },
        },
        "import",
      );
      showUi({ stage: "interpret" });
    },

    setActiveFloor: (activeFloorId) => amend({ activeFloorId }),

    updateFloor(id, patch) {
      const { project } = get();
      const floors = project.floors.map((floor) => (floor.id === id ? { ...floor, ...patch } : floor));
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
          bim: first ? project.bim : null,
        },
        "import",
      );
    },

    setInterpretation: (interpretation) => updateInterpretation(() => interpretation),
    updateInterpretation,
    updateOverrides: (change) =>
      updateInterpretation((current) => ({ ...current, overrides: change(current.overrides ?? emptyOverrides()) })),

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

/** A drawing takes the place of an imported model; notes, results and the site stay. */
const asDrawingProject = (project: Project): Project =>
  project.source === "dxf"
    ? project
    : { ...project, source: "dxf", bim: null, scene: null, floors: [], activeFloorId: "" };

function newFloor(project: Project): Pick<Floor, "id" | "name" | "offset" | "rotationDeg"> {
  const below = project.floors.length;
  return {
    id: newFloorId(project),
    name: below === 0 ? "Ισόγειο" : `${below}ος όροφος`,
    offset: [0, 0],
    rotationDeg: 0,
  };
}

/** Several drawings: each serves a storey, the last one every storey above it too. */
function withStoreysFor(floors: readonly Floor[], params: BuildParams): BuildParams {
  if (floors.length < 2) return params;
  const storeys = Math.max(params.storeys, floors.length);
  const storeyPlans = Array.from({ length: storeys }, (_, i) => floors[Math.min(i, floors.length - 1)].id);
  return { ...params, storeys, storeyPlans };
}

const replacePlan = (params: BuildParams, id: string, by: string): BuildParams =>
  params.storeyPlans?.includes(id)
    ? { ...params, storeyPlans: params.storeyPlans.map((plan) => (plan === id ? by : plan)) }
    : params;
