import { isManual } from "../openings/placeOpenings";
import type { DoorArc, KnownPlan, PlanCollection } from "../plan/types";
import { joinWalls } from "../walls/joinWalls";
import { wallLength } from "../walls/measures";
import { THICKEST_PARTITION, type WallAxis } from "../walls/wallAxis";
import type { FoundWalls } from "./drawnWalls";

/** The walls of a plan that states them. Their openings come with the plan too. */
export const knownWalls = ({ walls }: KnownPlan, doorArcs: DoorArc[]): FoundWalls => ({
  axes: joinWalls(statedAxes(walls), STATED_REACH),
  links: [],
  piers: [],
  gaps: [],
  symbols: { openings: [], doorArcs },
  pairCoverage: 0,
  thicknessModes: [],
  drawn: { lines: [], doors: [], panes: [] },
});

/** Metres by which stated walls may miss each other. */
export const STATED_REACH = 0.1;

export const statedAxes = (walls: KnownPlan["walls"]): WallAxis[] =>
  walls
    .filter((wall) => wallLength(wall) > 0.03)
    .map(({ start, end, thickness }) => ({
      start,
      end,
      thickness,
      ids: [],
      partition: thickness <= THICKEST_PARTITION,
      startExt: 0,
      endExt: 0,
    }));

/**
 * The collection of such a plan: nothing is to be found in its linework, but all else that its layers say holds. To a
 * plan that nobody stated the user adds openings.
 */
export const withoutLinework = (col: PlanCollection, isFound: boolean): PlanCollection => ({
  ...col,
  wallSegments: [],
  partitionSegments: [],
  wallArcs: [],
  openings: isFound ? col.openings.filter(isManual) : [],
  looseSegments: [],
  otherSegments: [],
  looseArcs: [],
});
