import type { ParamsPatch } from "../../shared/bim/mergeParams";
import { DEFAULT_PARAMS } from "../../shared/bim/params";
import { unitsOfScale } from "../../shared/dxf/units";
import type { Plan3DSheet } from "../../shared/plan3d/types";
import { interpretPlan } from "../../shared/project/interpretPlan";
import { storeysFromSheets } from "../../shared/project/storeysFromSheets";
import { pieceInDrawing } from "../../shared/reading/plan/explicitPlan";
import { heuristicStudy } from "../../shared/reading/study/heuristicStudy";
import type { FolderItem, FolderStudy } from "../../shared/reading/study/records";
import { useFolder } from "../drawings/folderImport";
import { store } from "../store/store";
import { assemblyOf } from "./sheetCache";

/**
 * Makes a building with storeys and a roof of the plans in use, with the heights that elevations and sections show, and
 * goes on to what their layers mean.
 */
export function makeWholeBuilding(items: readonly FolderItem[], study: FolderStudy, name: string): void {
  const { floors, storeyPlans, basements } = storeysFromSheets(items, { floors: [] });
  if (floors.length === 0) throw new Error("Διάλεξε τουλάχιστον μία κάτοψη.");
  const { loadFolderProject, setStage } = store();
  loadFolderProject({
    name,
    floors,
    params: paramsOf(study, storeyPlans, basements),
    record: { ...study },
    surroundings: study.surroundings,
  });
  setStage("interpret");
}

/**
 * The same of the plans that the project has in 3D, with their furniture. What lay beside them counts while its files are
 * open.
 */
export function makeBuildingOfPlan(): void {
  const { plan3d, name } = store().project;
  const { items, study } = useFolder.getState();
  const plans = (plan3d?.sheets ?? []).map(itemOf);
  const isOpen = study !== null && plans.every(({ dxf }) => items.some((item) => item.dxf === dxf));
  makeWholeBuilding(plans, isOpen ? study : heuristicStudy(plans, []), name);
}

function itemOf(plan: Plan3DSheet): FolderItem {
  const { id, file, title, storey, src, toMeters } = plan;
  const { furniture, geo } = assemblyOf(plan);
  const furnitureItems = furniture.map(({ from: _, ...piece }) => pieceInDrawing(piece, geo));
  return {
    fileIndex: 0,
    sheet: {
      ...{ id, file, title, storey, kind: "plan", use: true, origin: "cad", facing: null },
      ...{ confidence: 1, source: "user" },
    },
    dxf: src,
    toMeters,
    ...(furniture.length > 0 && {
      interpretation: { ...interpretPlan(src, unitsOfScale(toMeters)), furnitureItems },
    }),
  };
}

/** Heights count from the lowest storey up; the study has those of basements from the highest down. */
function paramsOf({ building }: FolderStudy, storeyPlans: string[], basements: number): ParamsPatch {
  const {
    storeyHeights: above = [],
    basementHeights: below = [],
    roof,
    doorHeight,
    windowSill,
    windowHeight,
  } = building;
  const upper = storeyPlans.length - basements;
  const usual = above.at(-1) ?? DEFAULT_PARAMS.storeyHeight;
  const heights = [
    ...Array.from({ length: basements }, (_, i) => below[basements - 1 - i] ?? DEFAULT_PARAMS.storeyHeight),
    ...Array.from({ length: upper }, (_, i) => above[i] ?? usual),
  ];
  return {
    storeys: storeyPlans.length,
    storeyPlans,
    basements,
    ...(above.length + below.length > 0 && { storeyHeights: heights }),
    ...(roof && { roof }),
    ...(doorHeight && { doorHeight }),
    ...(windowSill && { windowSill }),
    ...(windowHeight && { windowHeight }),
  };
}
