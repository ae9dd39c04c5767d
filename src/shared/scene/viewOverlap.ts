import { COMPASS_EN } from "./compass";
import { isSameWall, type ViewGeometry } from "./viewGeometry";

/** How much two views show of the same things, and what, in English. */
export interface ViewOverlap {
  /** 0 to 1. */
  score: number;
  shared: string[];
}

export function viewOverlap(a: ViewGeometry, b: ViewGeometry): ViewOverlap {
  const inside = a.cameraType === "interior" || b.cameraType === "interior";
  const { score, shared } = inside ? sameRoom(a, b) : sameOutside(a, b);
  return { score: Math.min(1, score), shared };
}

function sameRoom(a: ViewGeometry, b: ViewGeometry): ViewOverlap {
  if (!a.roomId || a.roomId !== b.roomId) return { score: 0, shared: [] };
  let score = 0.3;
  const shared = [`same room (${a.room})`];
  for (const wall of a.walls) {
    const other = b.walls.find((one) => isSameWall(one, wall));
    if (!other) continue;
    score += Math.min(wall.share, other.share) * 0.5;
    const openings = wall.openings.length > 0 ? ` (${wall.openings.join(", ")})` : "";
    shared.push(`${COMPASS_EN[wall.orientation]} wall${openings}`);
  }
  return { score, shared };
}

function sameOutside(a: ViewGeometry, b: ViewGeometry): ViewOverlap {
  let score = 0;
  const shared: string[] = [];
  for (const { facade, weight } of a.facades) {
    const other = b.facades.find((one) => one.facade === facade);
    if (!other) continue;
    score += Math.min(weight, other.weight) * 0.5;
    shared.push(`${COMPASS_EN[facade]} facade`);
  }
  const sectors = a.background.filter((sector) => b.background.includes(sector));
  score += sectors.length * 0.08;
  if (sectors.length > 0) shared.push(`background towards ${sectors.map((sector) => COMPASS_EN[sector]).join("/")}`);
  return { score, shared };
}
