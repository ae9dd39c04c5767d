import type { ParamsPatch } from "../../shared/bim/mergeParams";
import { DEFAULT_PARAMS } from "../../shared/bim/params";
import { storeysFromSheets } from "../../shared/project/storeysFromSheets";
import type { FolderItem, FolderStudy } from "../../shared/reading/study/records";
import { store } from "../store/store";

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
