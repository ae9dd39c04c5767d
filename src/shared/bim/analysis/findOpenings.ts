import { bboxCenter, bboxOfPoints } from "../../geometry/box";
import { pointInPolygon } from "../../geometry/polygon";
import { distPointSeg } from "../../geometry/segment";
import { dist, type Point, perp } from "../../geometry/vector";
import type { OpeningKind } from "../../interpretation/record";
import { counted } from "../../text/counted";
import { boxOfLine, type Finder, findByPlace } from "../geometry/boxIndex";
import { brokenFaces } from "../openings/brokenFaces";
import { withDoorsAtSteps } from "../openings/doorsAtSteps";
import { doorsInWalls } from "../openings/doorsInWalls";
import { withDoubleDoors } from "../openings/doubleDoors";
import { withGarageGates } from "../openings/garageGates";
import { laidWindows } from "../openings/laidWindows";
import { markedDoorways } from "../openings/markedDoorways";
import { openingsInWalls } from "../openings/openingsInWalls";
import { isManual, overlap, type PlacedOpening, placeOpenings } from "../openings/placeOpenings";
import { statedOpenings } from "../openings/statedOpenings";
import { withToldKinds } from "../openings/toldKinds";
import { onPlanLayers } from "../plan/layerFilter";
import type { OpeningCluster, PlanCollection, PlanSegment } from "../plan/types";
import { along, midpoint, wallDirection } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import type { FoundWalls } from "./drawnWalls";
import { fillGaps } from "./fillGaps";
import { frontOpenings } from "./openFronts";
import type { FaceSpace, OpenFronts } from "./types";

export interface OpeningPlaces {
  /** With the masonry between the rooms. */
  axes: readonly WallAxis[];
  /** Those that stand outside. */
  facades: ReadonlySet<number>;
  /** Those that only stand where a room lies open to the outside. */
  fronts: OpenFronts;
  /** Rooms with walls around them; porches are none. */
  rooms: readonly FaceSpace[];
}

/** The openings of a plan on their walls, without those that the user placed. */
export function findOpenings(
  col: PlanCollection,
  found: FoundWalls,
  places: OpeningPlaces,
  warnings: string[],
): PlacedOpening[] {
  const signed = col.plan
    ? statedOpenings(col.plan.openings, places.axes)
    : drawnOpenings(col, found, places, warnings);
  const lines = [...found.drawn.lines, ...col.looseSegments, ...col.glazing];
  const open = frontOpenings(places.axes, places.fronts, lines).filter(
    ({ wallIndex }) => !signed.some((other) => other.wallIndex === wallIndex),
  );
  return [...signed, ...open];
}

/** Named ones, gaps without a name, and what is drawn into walls. */
function drawnOpenings(
  col: PlanCollection,
  { drawn, gaps, symbols }: FoundWalls,
  { axes, facades, rooms }: OpeningPlaces,
  warnings: string[],
): PlacedOpening[] {
  const place = (clusters: OpeningCluster[]) => placeOpenings(clusters, axes, warnings);
  const openings = symbols.openings.filter((symbol) => !isManual(symbol));
  const named = fillGaps(openings, gaps, axes, facades, symbols.doorArcs);
  const isNamed = (kind: OpeningKind) => openings.some((one) => one.kind === kind && one.blockName !== "loose");
  const unnamed = openingsInWalls(
    axes,
    {
      loose: [...col.looseSegments, ...col.dashedSegments].filter(onPlanLayers(/perigr|περιγρ|constr|κατασκ/i)),
      walls: drawn.lines,
      // Who names windows or doors draws none among other lines.
      hasOwnPanes: !isNamed("window"),
      hasOwnLeaves: !isNamed("door"),
    },
    facades,
    takenTest(named),
  );
  if (gaps.length > 0) {
    warnings.push(
      `${counted(gaps.length, "άνοιγμα αναγνωρίστηκε", "ανοίγματα αναγνωρίστηκαν")} από διακοπές στις γραμμές τοίχων.`,
    );
  }
  const placed = place([...named, ...unnamed]);
  const swung = place(doorsInWalls(axes, col.swings, drawn.lines, placed));
  const all = [...placed, ...swung.filter((door) => !placed.some((other) => overlap(door, other)))];

  // What no name calls a window is a door where it leads to another room.
  const eitherIds = new Set(openings.flatMap(({ mayBeDoor, sourceIds }) => (mayBeDoor ? sourceIds : [])));
  const byPlace = all.map((opening): PlacedOpening => {
    const { kind, sourceIds, wallIndex } = opening;
    if (kind !== "window" || !sourceIds.every((id) => eitherIds.has(id))) return opening;
    const wall = axes[wallIndex];
    const isWindow = sourceIds.length === 0 && isGlazed(opening, wall, col.glazing);
    const isIndoors = !facades.has(wallIndex) || isBetween(opening, wall, rooms);
    return isWindow || !isIndoors ? opening : { ...opening, kind: "door" };
  });
  const linesNear = findByPlace([...drawn.lines, ...col.looseSegments], ({ a, b }) => boxOfLine(a, b));
  const doubled = withDoubleDoors(withToldKinds(withWaysIn(byPlace, axes, col.glazing, linesNear), axes, col));
  const told = withDoorsAtSteps(withGarageGates(doubled, axes, rooms), axes, rooms, linesNear);
  const namesNone = !isNamed("window") && !isNamed("door");
  const marked = namesNone ? [...told, ...laidWindows(axes, linesNear, rooms, told)] : told;
  const broken = [...marked, ...brokenFaces(axes, linesNear, rooms, marked, col.columnPolys)];
  return [...broken, ...markedDoorways(axes, linesNear, rooms, broken)];
}

/**
 * The openings with those as doors in which nothing is drawn, beside windows that show their panes: nobody drew the leaf.
 * Several in one wall are windows all the same.
 */
function withWaysIn(
  openings: readonly PlacedOpening[],
  axes: readonly WallAxis[],
  glazing: readonly PlanSegment[],
  linesNear: Finder<PlanSegment>,
): PlacedOpening[] {
  const windows = openings.filter(({ kind }) => kind === "window");
  const empty = windows.filter((one) => {
    const wall = axes[one.wallIndex];
    const lines = linesNear(boxOfLine(middleOf(one, wall)), wall.thickness / 2 + BESIDE_WALL);
    return one.sourceIds.length === 0 && !isGlazed(one, wall, [...glazing, ...lines]);
  });
  const isWayIn = (opening: PlacedOpening) =>
    empty.includes(opening) && !empty.some((other) => other !== opening && other.wallIndex === opening.wallIndex);
  if (2 * empty.length >= windows.length) return [...openings];
  return openings.map((opening) => (isWayIn(opening) ? { ...opening, kind: "door" } : opening));
}

/**
 * The middles of a plan's windows, before they are placed. Where none is named, of what looks like one among the lines of
 * the walls, as if each of them stood outside.
 */
export function windowsOf({ axes, drawn, symbols }: Pick<FoundWalls, "axes" | "drawn" | "symbols">): Point[] {
  const named = symbols.openings.filter(({ kind }) => kind === "window");
  const lines = { loose: [], walls: drawn.lines, hasOwnPanes: true, hasOwnLeaves: false };
  const windows = named.length > 0 ? named : openingsInWalls(axes, lines, new Set(axes.keys()), () => false);
  return windows.flatMap(({ points }) => bboxOfPoints(points) ?? []).map(bboxCenter);
}

const middleOf = ({ offset, width }: PlacedOpening, wall: WallAxis): Point =>
  along(wall.start, wallDirection(wall), offset + width / 2);

/** Metres from the face of a wall to a pane. */
const BESIDE_WALL = 0.1;

function isGlazed(opening: PlacedOpening, wall: WallAxis, glazing: readonly PlanSegment[]): boolean {
  const middle = middleOf(opening, wall);
  const isPane = (length: number) => length > 0.3 * opening.width;
  return glazing.some(
    ({ a, b }) => distPointSeg(middle, a, b) < wall.thickness / 2 + BESIDE_WALL && isPane(dist(a, b)),
  );
}

/** Whether there is a room on both sides. */
function isBetween(opening: PlacedOpening, wall: WallAxis, rooms: readonly FaceSpace[]): boolean {
  const middle = middleOf(opening, wall);
  const aside = perp(wallDirection(wall));
  return [-1, 1].every((side) => {
    const p = along(middle, aside, side * (wall.thickness / 2 + 0.25));
    return rooms.some((room) => pointInPolygon(p, room.polygon));
  });
}

/** Metres round a symbol. */
const OWN_PLACE = 0.3;

function takenTest(clusters: readonly OpeningCluster[]): (from: Point, to: Point) => boolean {
  const near = findByPlace(clusters, ({ points, jambs }) => bboxOfPoints(jambs ?? points));
  return (from, to) => near(boxOfLine(midpoint(from, to)), OWN_PLACE).length > 0;
}
