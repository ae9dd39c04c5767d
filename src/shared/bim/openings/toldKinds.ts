import { distPointSeg, type Segment } from "../../geometry/segment";
import { dist, dot, type Point, sub } from "../../geometry/vector";
import type { OpeningKind } from "../../interpretation/record";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { DoorArc, PlanCollection } from "../plan/types";
import type { WallAxis } from "../walls/wallAxis";
import { spanOf } from "./openingPlace";
import type { PlacedOpening } from "./placeOpenings";

/** Metres from an opening to the hinge of its leaf, and to what is written beside it. */
const AT_JAMB = 0.25;
const BESIDE = 0.7;
/** Metres; a casement is narrower. */
const NARROWEST_LEAF = 0.6;

/**
 * The openings with the kind that the drawing tells beside them, whatever their lines look like: a leaf that swings in
 * them, or their mark.
 */
export function withToldKinds(
  openings: readonly PlacedOpening[],
  walls: readonly WallAxis[],
  { swings, allTexts }: Pick<PlanCollection, "swings" | "allTexts">,
): PlacedOpening[] {
  const placed = openings.map((opening) => ({ opening, ...spanOf(opening, walls[opening.wallIndex]) }));
  const near = findByPlace(placed, ({ a, b }) => boxOfLine(a, b));
  const told = new Map<PlacedOpening, { kind: OpeningKind; distance: number }>();
  for (const { text, position } of allTexts) {
    const mark = MARK.exec(withoutUnits(text.trim()));
    if (!mark) continue;
    const [nearest] = near(boxOfLine(position), BESIDE)
      .map(({ opening, a, b }) => ({ opening, distance: distPointSeg(position, a, b) }))
      .sort((p, q) => p.distance - q.distance);
    const kind = nearest && markedKind(mark, nearest.opening.width);
    if (kind && nearest.distance < Math.min(BESIDE, told.get(nearest.opening)?.distance ?? BESIDE))
      told.set(nearest.opening, { kind, distance: nearest.distance });
  }
  // Round a corner the leaf of a door stands open before the window beside it.
  const isServed = (swing: DoorArc) =>
    near(boxOfLine(swing.center), AT_JAMB).some((one) => one.opening.kind === "door" && closes(swing, one));
  const swingsNear = findByPlace(swings, ({ center }) => boxOfLine(center));
  return placed.map(({ opening, a, b }) => {
    const hasLeaf = swingsNear(boxOfLine(a, b), AT_JAMB).some((swing) => closes(swing, { a, b }) && !isServed(swing));
    return { ...opening, kind: hasLeaf ? "door" : (told.get(opening)?.kind ?? opening.kind) };
  });
}

/** Hinged at one jamb and swinging over the way to the other, alone or as one leaf of two. */
function closes({ center, radius, mid }: DoorArc, { a, b }: Segment): boolean {
  const [hinge, other]: Point[] = dist(center, a) < dist(center, b) ? [a, b] : [b, a];
  const fits = [1, 2].some((leaves) => Math.abs(leaves * radius - dist(a, b)) < AT_JAMB);
  const isLeaf = radius >= NARROWEST_LEAF && fits;
  return isLeaf && dist(center, hinge) < AT_JAMB && dot(sub(mid, center), sub(other, hinge)) > 0;
}

/**
 * «D2», «W1», «V3», in Portuguese «PM1», «JV2», «J3»; or the size in feet and inches, the width first: 3068 is as high as a
 * door, 3040 isn't. A single «J» is a switch, «P1» a pillar.
 */
const MARK = /^(?:([DWV]|PM|J[AV]|J(?=\W?\d))[-. ]?(?:\d{1,2}[a-z]?)?|(\d)(\d)(\d\d))$/i;
const INCH = 0.0254;

/** «8'0X6'8 GLASS SLIDER» says the same as 8068. Other heights are left, as rooms have their size written like that, too. */
const withoutUnits = (text: string): string =>
  text.replace(/^(\d)'-?(\d)"? ?x ?6'-?8.*$/i, (_, feet, inches) => `${feet}${inches}68`);

/** A number that isn't as wide as its opening is a length in millimetres, or anything else. */
function markedKind([, letters, feet, inches, height]: RegExpExecArray, width: number): OpeningKind | null {
  if (letters) return /[DP]/i.test(letters) ? "door" : "window";
  if (Math.abs((12 * Number(feet) + Number(inches)) * INCH - width) > width / 2) return null;
  return Number(height) >= 68 ? "door" : "window";
}
