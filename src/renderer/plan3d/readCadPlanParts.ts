/*
 * Has the assistant trace a plan from its picture, joins the trace with the drawing's linework
 * into a network of walls, and sends those walls back, numbered, to be judged. Traces, texts and
 * hints are in metres of the whole drawing, even where the picture shows a part of it; what is
 * painted goes through `toDrawing` into the drawing's own units first. Failures up to the network
 * of walls are thrown, whereas a failed review leaves the reading in use with a note.
 */
import { type BBox, isInBox } from "../../shared/geometry/box";
import { dist, type Point, round } from "../../shared/geometry/vector";
import type { Plan3DSheet } from "../../shared/plan3d/types";
import type { CadGeometry } from "../../shared/reading/plan/cadGeometry";
import { contentWindow } from "../../shared/reading/plan/contentWindow";
import { toDrawing } from "../../shared/reading/plan/explicitPlan";
import type { PlanTrace, WallReview } from "../../shared/reading/plan/planTrace";
import type { WallNetwork } from "../../shared/reading/plan/wallNetwork";
import type { WallRun } from "../../shared/reading/plan/wallRuns";
import { messageOf } from "../../shared/text/messageOf";
import type { AiWork } from "../account/runAiAction";
import { visionDim } from "../account/visionDim";
import { base64Of } from "../lib/dataUrl";
import { painted } from "../lib/painted";
import type { Bar } from "../plan2d/aiSheet/overlays";
import { rasterSheet } from "../plan2d/aiSheet/rasterSheet";
import { baseOf, lineworkOf } from "./sheetCache";
import { numberedPictures } from "./sheetPictures";

/** What the assistant saw on a plan. */
export interface CadPlanReading {
  /**
   * What is left of the trace after `withinSheet`, not the raw answer.
   */
  reading: PlanTrace;
  /** Null when there is none; the note says why. */
  review: WallReview | null;
  /**
   * Empty when the review succeeded.
   */
  reviewNote: string;
}

const MOST_TEXTS = 160;
const LONGEST_TEXT = 40;
/**
 * With fewer walls than this the reading counts as failed, and the caller decides what to do
 * instead.
 */
const FEWEST_RUNS = 3;

/** Reads a plan by sight, then has the walls looked at that its linework shows there. Throws when it shows none. */
export async function readCadPlanParts(sheet: Plan3DSheet, hints: string, ai: AiWork): Promise<CadPlanReading> {
  const { title, file, src } = sheet;
  // A scale that is missing or 0 counts as 1, so lengths are never divided by zero.
  const toMeters = sheet.toMeters || 1;
  const geo = lineworkOf(src, toMeters);
  const content = contentWindow(geo);
  const maxDim = await visionDim();
  await painted();
  // Null when no content window is found; the size, texts and hints below then speak of the whole
  // drawing as well.
  const view = content && inDrawing(content, geo);
  const { dataUrl, stepM = 1 } = rasterSheet(src, { maxDim, grid: { toMeters }, window: view });
  const trace = await ai.ask(() =>
    window.tirva.claude.tracePlan({
      name: file,
      title,
      imageBase64: base64Of(dataUrl),
      mediaType: "image/png",
      cad: {
        widthM: content ? content.maxX - content.minX : geo.widthM,
        depthM: content ? content.maxY - content.minY : geo.depthM,
        gridStepM: stepM,
        texts: textsIn(content, geo),
      },
      hints: content ? `${hints}${windowHint(content)}` : hints,
    }),
  );
  // Filtered before the network is built, so that a wall read far off the sheet can't become one
  // of its runs.
  const reading = withinSheet(trace, geo);
  // The sheet handed in has no reading yet, so a copy with one is passed; the cast relies on that.
  const net = baseOf({ ...sheet, mode: "claude", reading }).net as WallNetwork;
  if (net.runs.length < FEWEST_RUNS) throw new Error("λιγότεροι από 3 τοίχοι στην ανάγνωση");
  try {
    ai.tell(`Το Claude ελέγχει τους τοίχους της «${title}»…`);
    // The await keeps a failed review inside this `try`. A bare promise would reject in the caller
    // and lose the reading along with it.
    return { reading, review: await reviewWalls(sheet, geo, net, hints, ai), reviewNote: "" };
  } catch (error) {
    const reviewNote = `Ο έλεγχος των τοίχων από το Claude δεν έγινε (${messageOf(error)}).`;
    return { reading, review: null, reviewNote };
  }
}

const inDrawing = ({ minX, minY, maxX, maxY }: BBox, geo: CadGeometry): BBox => {
  const [left, bottom] = toDrawing([minX, minY], geo);
  const [right, top] = toDrawing([maxX, maxY], geo);
  return { minX: left, minY: bottom, maxX: right, maxY: top };
};

/**
 * The order of the list has to match the names on the left: both x values, then both y values. One
 * decimal is kept, so 3.26 becomes 3.3.
 */
const windowHint = ({ minX, minY, maxX, maxY }: BBox): string => {
  const [x0, x1, y0, y1] = [minX, maxX, minY, maxY].map((value) => value.toFixed(1));
  return ` The image shows the part of the drawing from x ${x0} to ${x1} m and y ${y0} to ${y1} m (the building); the grid numbers are those of the whole drawing.`;
};

/**
 * Cut to the limit last, so texts that are too long or outside the window take no place in it.
 * Without a window the position isn't looked at.
 */
const textsIn = (content: BBox | null, { texts }: CadGeometry) =>
  texts
    .filter(({ text, position }) => text.length <= LONGEST_TEXT && (!content || isInBox(position, content)))
    .slice(0, MOST_TEXTS)
    .map(({ text, position: [x, y] }) => ({ text, x: round(x, 2), y: round(y, 2) }));

/** Metres beyond the drawing in which what was read there still counts. */
const BESIDE = 2;
/**
 * Metres. Drops walls whose two ends all but coincide.
 */
const SHORTEST_WALL = 0.1;

/** Without what can't be on the drawing. */
function withinSheet(trace: PlanTrace, { widthM, depthM }: CadGeometry): PlanTrace {
  // A drawing of 20 × 10 m takes x from −2 to 22 and y from −2 to 12.
  const area = { minX: -BESIDE, minY: -BESIDE, maxX: widthM + BESIDE, maxY: depthM + BESIDE };
  // One point outside is enough to drop a whole wall, staircase or balcony.
  const isOn = (...points: Point[]) => points.every((p) => isInBox(p, area));
  return {
    ...trace,
    walls: trace.walls.filter(({ a, b }) => isOn(a, b) && dist(a, b) >= SHORTEST_WALL),
    openings: trace.openings.filter(({ position }) => isOn(position)),
    rooms: trace.rooms.filter(({ position }) => isOn(position)),
    stairs: trace.stairs.filter(({ polygon }) => isOn(...polygon)),
    balconies: trace.balconies.filter(({ polygon }) => isOn(...polygon)),
    columns: trace.columns.filter(({ position }) => isOn(position)),
  };
}

/**
 * Turns a run's source into the kind the assistant is told, and `COLOURS` goes on from the kind,
 * so picture and list agree: `seen` and `joined` are both called drawn and painted red.
 */
const KINDS = { "as-read": "as-read", line: "line", seen: "drawn", joined: "drawn" } as const;
const COLOURS = { "as-read": "orange", line: "purple", drawn: "red" } as const;

async function reviewWalls(
  sheet: Plan3DSheet,
  geo: CadGeometry,
  { runs, proposals }: WallNetwork,
  hints: string,
  ai: AiWork,
): Promise<WallReview> {
  // Thickness has to change units along with the ends: 0.2 m in a drawing of millimetres, where
  // `toMeters` is 0.001, is painted 200 wide.
  const barOf = ({ n, pieces }: WallRun, colour: Bar["colour"]): Bar => ({
    n,
    colour,
    pieces: pieces.map(({ a, b, thickness }) => ({
      a: toDrawing(a, geo),
      b: toDrawing(b, geo),
      thickness: thickness / geo.toMeters,
    })),
  });
  const bars = [
    ...runs.map((run) => barOf(run, COLOURS[KINDS[run.source]])),
    ...proposals.map((run) => barOf(run, "blue")),
  ];
  // Adds up the pieces instead of measuring from end to end, so gaps don't count: pieces of 2 m
  // and 1.5 m make 3.5 m, however far apart they are.
  const lengthOf = ({ pieces }: WallRun) => pieces.reduce((sum, { a, b }) => sum + dist(a, b), 0);
  const pictures = await numberedPictures(
    sheet,
    [...runs, ...proposals].flatMap(({ a, b }) => [a, b]),
    { bars },
  );
  // `n` is the number on the bar as well, which ties each entry to the picture. A proposal without
  // `sure` goes out as false.
  return ai.ask(() =>
    window.tirva.claude.reviewWalls({
      name: sheet.file,
      title: sheet.title,
      ...pictures,
      walls: runs.map((run) => ({
        n: run.n,
        kind: KINDS[run.source],
        lengthM: lengthOf(run),
        thickness: run.thickness,
        envelope: run.envelope,
      })),
      proposals: proposals.map((run) => ({
        n: run.n,
        lengthM: lengthOf(run),
        thickness: run.thickness,
        sure: run.sure === true,
      })),
      hints,
    }),
  );
}
