import { bboxOfPoints } from "../../geometry/box";
import type { Point } from "../../geometry/vector";
import { wordsOf } from "../../text/words";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { distToRing } from "../geometry/ringEdges";
import { midpoint } from "../walls/measures";
import type { FoundWalls } from "./drawnWalls";
import { windowsOf } from "./findOpenings";
import { isNameless } from "./rooms";
import type { FaceSpace } from "./types";

/** Names of the ground under the open sky. */
const GARDEN =
  /^((front|back|rear|court) ?)?(yard|garden|lawn)( \d+)?$|^(κηπος|αυλη|πρασια|ακαλυπτος)|^(jardi[mn]|quintal|giardino|cortile|garten|hof|podworko|ogrod|bahce|двор|сад)$/;
const FEWEST_WINDOWS = 3;
/** Square metres; a porch is smaller. */
const LARGEST_PORCH = 60;
/** Metres from the middle of an opening to the floor on either side. */
const BESIDE = 0.4;

/**
 * Tells the yards among what the lines of a plan close beside its house: the windows of its rooms look out on them, and no
 * door leads there but into the largest. `isOpen` says of an area that it has no wall on some side; with walls all round it
 * may be a light well, but what is large is a hall.
 */
export function yardTest(
  found: FoundWalls,
  rooms: readonly FaceSpace[],
): (area: FaceSpace, isOpen: boolean) => boolean {
  const isBeside = (p: Point, { polygon }: FaceSpace) => distToRing(p, polygon) < BESIDE;
  const roomsNear = findByPlace(rooms, ({ polygon }) => bboxOfPoints(polygon));
  let windows: Point[] | null = null;
  const looksOnto = (area: FaceSpace) => (p: Point) =>
    isBeside(p, area) && roomsNear(boxOfLine(p), BESIDE).some((room) => room !== area && isBeside(p, room));
  return (area, isOpen) => {
    if (GARDEN.test(wordsOf(area.name))) return true;
    if (!isNameless(area)) return false;
    windows ??= windowsOf(found);
    if (windows.filter(looksOnto(area)).length < FEWEST_WINDOWS) return false;
    if (area.area > LARGEST_PORCH) return isOpen;
    return !found.drawn.doors.some(({ a, b }) => isBeside(midpoint(a, b), area));
  };
}
