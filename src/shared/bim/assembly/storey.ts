import type { Ring } from "../../geometry/polygon";
import { counted } from "../../text/counted";
import type { BuildParams } from "../params";
import { storeyBalconies } from "./balconies";
import { storeyColumns } from "./columns";
import type { Elements } from "./elements";
import { fences, siteElements } from "./siteElements";
import { siteWalls } from "./siteWalls";
import { stairHeads } from "./stairHeads";
import { storeyBeams, storeyCasework, storeyParapets, storeyRailings, storeySpaces } from "./storeyElements";
import { storeyFurniture } from "./storeyFurniture";
import { storeyStairs } from "./storeyStairs";
import { cutHeight, modelLevels, type StoreyPlan } from "./storeys";
import { storeyOpenings, storeyWalls } from "./storeyWalls";
import { waysDown } from "./waysDown";

/** Builds everything that stands on a storey's floor. Returns the steps that need a hole in the floor above. */
export function addStorey(
  elements: Elements,
  level: StoreyPlan,
  isTop: boolean,
  params: BuildParams,
  warnings: string[],
): Ring[][] {
  const cut = cutHeight(params);
  const capped = (height: number) => Math.min(height, cut ?? Number.POSITIVE_INFINITY);
  const fenceHeight = capped(params.fenceHeight ?? 1.6);
  const railingHeight = capped(params.balcony.railingHeight);

  const site = level.showsGarden ? siteWalls(level.plan) : NO_WALLS;
  if (level.isGround && site.size > 0) {
    warnings.push(
      `${counted(site.size, "τοίχος του ισογείου έξω από το κτίριο (χωρίς χώρο μέσα του) μοντελοποιήθηκε ως τοίχος", "τοίχοι του ισογείου έξω από το κτίριο (χωρίς χώρο μέσα τους) μοντελοποιήθηκαν ως τοίχοι")} περίφραξης / αυλής.`,
    );
  }
  const openings = storeyOpenings(level, site, params);
  elements.walls.push(...storeyWalls(level, openings, site, fenceHeight));
  elements.openings.push(...openings);
  elements.spaces.push(...storeySpaces(level));
  if (params.includeColumns) elements.columns.push(...storeyColumns(level, warnings));
  elements.furniture.push(...storeyFurniture(level, params.includeFurniture || cut !== null));
  const { stairs, wells } = storeyStairs(level, isTop, params, warnings);
  elements.stairs.push(...(level.yard < level.storey.elevation ? waysDown(stairs, level, params) : stairs));
  const heads = stairHeads(elements.stairs, level.storey.elevation);
  const balconies = storeyBalconies(level, params.balcony.thickness, railingHeight, elements.railings.length, heads);
  elements.slabs.push(...balconies.slabs);
  elements.railings.push(...balconies.railings, ...storeyRailings(level, railingHeight));
  if (cut === null) elements.beams.push(...storeyBeams(level, params.slabThickness));
  elements.walls.push(...storeyParapets(level, capped(params.balcony.parapetHeight ?? 1)));
  if (level.isGround) elements.walls.push(...fences(level, fenceHeight));
  elements.casework.push(...storeyCasework(level));
  elements.siteElements.push(...siteElements(level, cut !== null));
  elements.levels.push(...modelLevels(level));
  return wells;
}

const NO_WALLS: ReadonlySet<number> = new Set();
