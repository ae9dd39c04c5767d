import { dist, type Point } from "../../geometry/vector";
import { DisjointSets } from "../geometry/disjointSets";
import type { DoorArc } from "./types";

/** What a symbol is drawn with. */
interface Member {
  points: readonly Point[];
  swing: DoorArc | null;
}

/** Metres between the tips of two leaves that shut one doorway, and between the hinges of one that swings both ways. */
const ONE_DOOR = 0.1;

/**
 * A symbol's members by door. Two doors that stand side by side, or round a corner, may touch with their swings: each
 * then has what lies nearest to it.
 */
export function singleDoors<One extends Member>(members: readonly One[]): One[][] {
  const swings = members.flatMap(({ swing }) => swing ?? []);
  if (swings.length < 2) return [[...members]];
  const sets = new DisjointSets(swings.length);
  swings.forEach((swing, i) => {
    for (let k = 0; k < i; k++) if (isOneDoor(swing, swings[k])) sets.join(i, k);
  });
  const doors = sets.groups();
  if (doors.length < 2) return [[...members]];
  const parts = doors.map((): One[] => []);
  for (const member of members) {
    const away = doors.map((door) => Math.min(...door.map((i) => distance(member, swings[i]))));
    parts[away.indexOf(Math.min(...away))].push(member);
  }
  return parts;
}

function isOneDoor(a: DoorArc, b: DoorArc): boolean {
  const isNear = (p: Point, q: Point) => dist(p, q) < ONE_DOOR;
  return isNear(a.center, b.center) || Boolean(a.ends?.some((end) => b.ends?.some((other) => isNear(end, other))));
}

const distance = ({ points, swing }: Member, door: DoorArc): number =>
  swing === door ? -1 : Math.min(...points.flatMap((p) => [door.center, ...(door.ends ?? [])].map((q) => dist(p, q))));
