import { type BuildParams, defaultParams, storeyPlanIds } from "../../../shared/bim/params";
import { storeyLabel } from "../../../shared/bim/storeyLabel";
import { emptyOverrides, type Interpretation, UNIT_TO_METERS } from "../../../shared/interpretation/record";
import { addStoreys } from "../../../shared/project/addStoreys";
import { withOwnPlan } from "../../../shared/project/interpretPlan";
import { named } from "../../../shared/project/named";
import { offsetOver } from "../../../shared/project/placeFloors";
import { withPlanFloor } from "../../../shared/project/planFloor";
import type { Floor, Project } from "../../../shared/project/project";
import { activeFloorOf, newFloorId, UNNAMED } from "../../../shared/project/projectRecord";
import { readFloor } from "../../../shared/project/readFloor";
import { relaid, withoutModel } from "../../../shared/project/relaid";
import { reinterpreted, replacedDrawing } from "../../../shared/project/revisedFloor";
import type { Storeys } from "../../../shared/project/storeysFromSheets";
import { drawingName } from "../../../shared/text/drawingName";
import type { FloorActions } from "../state";
import type { StoreTools } from "../tools";

export function floorActions({ get, commit, amend, showUi }: StoreTools): FloorActions {
  const reinterpret = (isMeant: (floor: Floor) => boolean, change: (floor: Floor) => Interpretation) => {
    const { project } = get();
    const floors = project.floors.map((floor) => (isMeant(floor) ? reinterpreted(floor, change(floor)) : floor));
    commit(relaid(project, { ...project, floors }), "interpret");
  };
  const updateInterpretation = (change: (current: Interpretation) => Interpretation, floorId?: string) => {
    const id = floorId ?? activeFloorOf(get().project)?.id;
    reinterpret(
      (floor) => floor.id === id,
      ({ interpretation }) => change(interpretation),
    );
  };

  /** The way on from new drawings leads over what their layers mean. */
  const load = (project: Project, floors: Floor[], added: Storeys, activeFloorId: string, name = "") => {
    const { plan3d: _, ...rest } = project;
    const building = addStoreys({ floors, params: { ...defaultParams(), ...project.params } }, added);
    const next = relaid(rest, building);
    commit(
      {
        ...next,
        ...(name && (project.name === UNNAMED || project.floors.length === 0) && named(project, drawingName(name))),
        activeFloorId,
        ...withoutModel(next),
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
        const floors = project.floors.map((floor) => (floor === current ? replacedDrawing(floor, drawing) : floor));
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
      const floors = project.floors.map((floor) => (floor.id === id ? { ...floor, ...patch } : floor));
      commit(relaid(project, { ...project, floors }), "params");
    },

    removeFloor(id) {
      const { project: old } = get();
      const floors = old.floors.filter((floor) => floor.id !== id);
      const project = id === old.activeFloorId ? withPlanFloor(old, floors[0]?.id ?? id) : old;
      if (floors.length === 0) {
        // Whoever takes the only drawing away brings another one.
        commit({ ...project, floors, activeFloorId: "", ...withoutModel(project) }, "import");
        return;
      }
      const activeFloorId = project.activeFloorId === id ? floors[0].id : project.activeFloorId;
      commit({ ...relaid(project, withoutFloor(project, id)), activeFloorId }, "import");
    },

    setInterpretation: (interpretation, floorId) => updateInterpretation(() => interpretation, floorId),
    updateInterpretation,
    updateOverrides: (change, floorId) =>
      updateInterpretation(
        (current) => ({ ...current, overrides: change(current.overrides ?? emptyOverrides()) }),
        floorId,
      ),

    setUnit(unit) {
      const units = { unit, toMeters: UNIT_TO_METERS[unit], source: "user" } as const;
      const meant = activeFloorOf(get().project);
      const sheetOf = ({ dxf, interpretation }: Floor) => [drawingName(dxf.fileName), interpretation.units.toMeters];
      reinterpret(
        (floor) => !!meant && sheetOf(floor).join() === sheetOf(meant).join(),
        ({ dxf, interpretation }) => withOwnPlan(dxf, { ...interpretation, units }),
      );
    },

    autoAlignFloor(id) {
      const { floors } = get().project;
      const ground = floors[0];
      const floor = floors.find((one) => one.id === id);
      if (!floor || floor === ground) return "Το ισόγειο είναι η αναφορά.";
      const offset = offsetOver(ground, floor);
      if (!offset) return "Δεν βρέθηκε περίγραμμα για ευθυγράμμιση.";
      get().updateFloor(id, { offset });
      return `Μετατόπιση ${floor.name}: dx ${offset[0]} m, dy ${offset[1]} m`;
    },
  };
}

/** A drawing takes the place of an imported model; notes, results and the site stay. */
const asDrawingProject = (project: Project): Project =>
  project.source === "dxf"
    ? project
    : { ...project, source: "dxf", bim: null, scene: null, floors: [], activeFloorId: "" };

/** What was called by its storey is called by the one that it has now. */
function withoutFloor({ floors, params }: Project, id: string): Pick<Project, "floors" | "params"> {
  const kept = floors.filter((floor) => floor.id !== id);
  if (!params) return { floors: kept, params };
  const left = withoutPlan(floors, params, id);
  const renamed = (floor: Floor): Floor => {
    const [old, now] = [labelIn(floors, params, floor), labelIn(kept, left, floor)];
    return now && floor.name === old ? { ...floor, name: now } : floor;
  };
  return { floors: kept.map(renamed), params: left };
}

/** The lowest storey that a plan serves; null without any. */
function labelIn(floors: readonly Floor[], params: BuildParams, { id }: Floor): string | null {
  const storey = storeyPlanIds(floors, params).indexOf(id);
  return storey < 0 ? null : storeyLabel(storey - (params.basements ?? 0));
}

/** The storeys that only this plan served go with it. */
function withoutPlan(floors: readonly Floor[], params: BuildParams, id: string): BuildParams {
  const plans = storeyPlanIds(floors, params);
  const kept = plans.filter((plan) => plan !== id);
  const { basements = 0 } = params;
  const below = plans.slice(0, basements).filter((plan) => plan !== id).length;
  if (kept.length === plans.length) return params;
  return {
    ...params,
    storeys: Math.max(1, kept.length),
    storeyPlans: kept,
    ...(basements > 0 && { basements: below }),
  };
}
