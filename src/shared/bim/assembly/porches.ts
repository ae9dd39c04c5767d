import type { Space, Wall } from "../model";
import { isPorch } from "../outside/indoors";
import { rememberPerPlan } from "./rememberPerPlan";
import { siteWalls } from "./siteWalls";
import { wallRecord } from "./wallRecord";

/** Of each room of a plan whether it is open to the outside: no height of the building changes that. */
export const porchesOf = rememberPerPlan((plan): boolean[] => {
  const site = siteWalls(plan);
  const place = { storey: 0, elevation: 0, height: 1 };
  const walls = plan.axes.flatMap((axis, i): Wall | [] =>
    site.has(i) ? [] : wallRecord(axis, { ...place, id: `${i}`, isExterior: false, isPartition: axis.partition }),
  );
  const spaces = plan.faceSpaces.map((room, k): Space => ({ ...room, ...place, id: `${k}` }));
  const floor = { walls, spaces, openings: [], slabs: [] };
  return spaces.map((room) => isPorch(room, floor));
});
