import { angleDiff, lineSignedDist, segAngle } from "../../geometry/segment";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { distToStrip, type Strip } from "./wallStrips";

/** Metres. */
const AT_JAMB = 0.1;
/** Radians. */
const ASKEW = 0.05;

/** Tells what lies between two walls of one line: the sill, the frame or the lintel of an opening. */
export function openingTest(walls: readonly Strip[]): (strip: Strip) => boolean {
  const near = findByPlace(walls, ({ a, b }) => boxOfLine(a, b));
  return (strip) =>
    [strip.a, strip.b].every((end) =>
      near(boxOfLine(end), AT_JAMB).some(
        (wall) =>
          angleDiff(segAngle(strip), segAngle(wall)) < ASKEW &&
          Math.abs(lineSignedDist(wall.a, wall.b, end)) < wall.thickness / 2 &&
          distToStrip(end, wall) < AT_JAMB,
      ),
    );
}
