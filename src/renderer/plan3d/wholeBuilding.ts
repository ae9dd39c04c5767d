import type { ParamsPatch } from "../../shared/bim/mergeParams";
import { DEFAULT_PARAMS } from "../../shared/bim/params";
import type { Plan3DSheet } from "../../shared/plan3d/types";
import { storeysFromSheets } from "../../shared/project/storeysFromSheets";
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
  // Before: the version that is kept when one goes on is of what was there.
  setStage("interpret");
  loadFolderProject({
    name,
    floors,
    params: paramsOf(study, storeyPlans, basements),
    record: { ...study },
    surroundings: study.surroundings,
  });
}

/**
 * The same of the plans that the project has in 3D, as they were corrected and furnished. What lay beside them counts while
 * its files are open.
 */
export function makeBuildingOfPlan(): void {
  const { plan3d, name } = store().project;
  const { items, study } = useFolder.getState();
  const sheets = plan3d?.sheets ?? [];
  const plans = sheets.map(itemOf);
  const isOpen = study !== null && sheets.every(({ src }) => items.some(({ dxf }) => dxf === src));
  makeWholeBuilding(plans, isOpen ? study : heuristicStudy(plans, []), name);
}

function itemOf(plan: Plan3DSheet): FolderItem {
  const { id, file, title, isNamed, storey } = plan;
  const { dxf, interpretation } = assemblyOf(plan).floor;
  const { furnitureItems = [], ...unfurnished } = interpretation;
  return {
    fileIndex: 0,
    sheet: {
      ...{ id, file, title, isNamed, storey, kind: "plan", use: true, origin: "cad", facing: null },
      ...{ confidence: 1, source: "user" },
    },
    dxf,
    toMeters: interpretation.units.toMeters,
    // Without any the building has what its drawing shows.
    interpretation: furnitureItems.length > 0 ? interpretation : unfurnished,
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
