import { expect, it } from "vitest";
import { polyline } from "../../dxf/fixtures/drawing";
import { emptyOverrides } from "../../interpretation/record";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";
import { wallLength } from "../walls/measures";
import { analyzePlan } from "./analyzePlan";

/** Two rooms with thick walls, which are open towards the columns in them. */
const OUTSIDE = ["0 0, 8 0", "8 0, 8 6", "8 6, 0 6", "0 6, 0 0"];
const INSIDE = ["0.35 0.35, 0.35 5.65", "7.65 0.35, 7.65 5.65"];
const TO_COLUMNS = [0.35, 5.65].flatMap((y) => [`0.35 ${y}, 3.8 ${y}`, `4.2 ${y}, 7.65 ${y}`]);
const PARTITION = ["3.95 0.45, 3.95 5.55", "4.05 0.45, 4.05 5.55"];
const LINES = [...OUTSIDE, ...INSIDE, ...TO_COLUMNS, ...PARTITION];
const COLUMNS = [0.05, 5.55].map((y) => `3.8 ${y}, 4.2 ${y}, 4.2 ${y + 0.4}, 3.8 ${y + 0.4}`);

const drawing = () =>
  planOf([
    ...LINES.map((ends) => polyline(ends, "wall")),
    ...COLUMNS.map((ring) => polyline(ring, "column", { closed: true })),
  ]);

it("reads thick walls that are open towards the columns in them", () => {
  const long = analyzePlan(drawing()).axes.filter((wall) => wallLength(wall) > 3);
  expect(long.map((wall) => Number(wall.thickness.toFixed(2))).sort()).toEqual([0.1, 0.35, 0.35, 0.35, 0.35]);
});

it("closes a wall where one of its faces runs on alone, as beside a stair", () => {
  const house = ["0 0, 8 0, 8 6, 0 6, 0 0", "0.2 2.2, 0.2 0.2, 7.8 0.2, 7.8 5.8, 0.2 5.8, 0.2 2.4"];
  const besideStair = ["0.2 2.2, 5 2.2", "0.2 2.4, 7.8 2.4"];
  const { axes } = analyzePlan(planOf([...house, ...besideStair].map((line) => polyline(line, "wall"))));
  expect(axes).toHaveLength(5);
});

it("reads them anew when the user has taken a column out", () => {
  const plan = drawing();
  const ignoredEntityIds = plan.dxf.entities.filter(({ layer }) => layer === "column").map(({ id }) => id);
  const interp = { ...plan.interp, overrides: { ...emptyOverrides(), ignoredEntityIds } };
  const whole = analyzePlan(plan);
  const after = analyzePlan({ ...plan, interp });
  const unseen = analyzePlan({ ...plan, dxf: { ...plan.dxf }, interp });
  expect(after.axes).toEqual(unseen.axes);
  expect(after.axes).not.toEqual(whole.axes);
});

it.each(["7.72 5.7, 8 6", "7.72 5.77, 8 6", "7.72 5.6, 8 5.9"])(
  "makes no wall of its own of the column %s",
  (column) => {
    const house = ["0 0, 8 0.1", "0 5.9, 8 6", "0 0, 0.1 6", "7.9 0, 8 6"];
    expect(analyzePlan(planOf(outlineOf([...house, column]))).axes).toHaveLength(4);
  },
);
