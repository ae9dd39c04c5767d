/*
 * Draws a small house as a DXF and reads it back as a plan, so that its user gets input that went
 * through the real parser and interpretation. Each entry of the wall table becomes closed outlines
 * for the solid pieces and symbols for the gaps; three room names are added as text. The drawing
 * is then parsed, and the parsed result is both returned and handed to the heuristic
 * interpretation.
 */
import type { PlanInput } from "../src/shared/bim/params";
import { arc, dxf, line, polyline, text } from "../src/shared/dxf/fixtures/drawing";
import { parseDxf } from "../src/shared/dxf/parse";
import { heuristicInterpretation } from "../src/shared/interpretation/heuristic";

/**
 * Opposite corners, the smaller coordinates first: the lengths below are taken as x1 - x0 and y1 -
 * y0 without a sign check.
 */
type Rectangle = readonly [x0: number, y0: number, x1: number, y1: number];

/** Metres. Between the windows open shutters have room. */
const WALLS: readonly { body: Rectangle; gaps: readonly (readonly [from: number, to: number, kind?: "door"])[] }[] = [
  {
    body: [0, 0, 6, 0.25],
    gaps: [
      [0.9, 2.1],
      [3.9, 5.1],
    ],
  },
  { body: [5.75, 0.25, 6, 5], gaps: [[1.4, 3.6]] },
  {
    body: [5.75, 5, 14, 5.25],
    gaps: [
      [6.7, 7.7, "door"],
      [9.1, 10.3],
      [12, 13.2],
    ],
  },
  { body: [13.75, 5.25, 14, 10.75], gaps: [[7, 8.8]] },
  {
    body: [0, 10.75, 14, 11],
    gaps: [
      [1.5, 3.5],
      [7, 8.4],
      [10.5, 12.3],
    ],
  },
  {
    body: [0, 0.25, 0.25, 10.75],
    gaps: [
      [1.6, 3.4],
      [6.6, 8.4],
    ],
  },
  { body: [5.8, 5.25, 5.9, 10.75], gaps: [[9.5, 10.4, "door"]] },
  { body: [8.3, 5.25, 8.4, 10.75], gaps: [[9.5, 10.4, "door"]] },
];

/** A house with two wings around a yard to the south-east, the same on each floor. */
export function villa(): PlanInput {
  const drawing = parseDxf(
    dxf({
      units: 6,
      layers: ["WALLS", "WINDOWS", "DOORS", "TEXT"],
      entities: [
        ...WALLS.flatMap(drawn),
        text("ΣΑΛΟΝΙ", "2.6 5", "TEXT"),
        text("ΧΩΛ", "6.8 8", "TEXT"),
        text("ΥΠΝΟΔΩΜΑΤΙΟ", "10.5 8", "TEXT"),
      ],
    }),
    "villa.dxf",
  );
  return { id: "villa", name: "Ισόγειο", dxf: drawing, interp: heuristicInterpretation(drawing) };
}

/**
 * Gaps are positions in the drawing along the wall's longer side, not distances from its start:
 * 6.7 in the wall that begins at x = 5.75 lies 0.95 m into it.
 */
function drawn({ body: [x0, y0, x1, y1], gaps }: (typeof WALLS)[number]) {
  const isAlongX = x1 - x0 > y1 - y0;
  const rectangle = (from: number, to: number, layer: string) => {
    const [a, b, c, d] = isAlongX ? [from, y0, to, y1] : [x0, from, x1, to];
    return polyline(`${a} ${b}, ${c} ${b}, ${c} ${d}, ${a} ${d}`, layer, { closed: true });
  };
  const ends = isAlongX ? [x0, x1] : [y0, y1];
  // Start, gap edges and end in one row, so that pieces at even indexes are solid and those at odd
  // ones open. The first wall gives 0, 0.9, 2.1, 3.9, 5.1, 6, hence solid 0–0.9, 2.1–3.9 and
  // 5.1–6. This needs gaps in rising order that don't overlap.
  const lines = [ends[0], ...gaps.flatMap((gap) => gap.slice(0, 2) as number[]), ends[1]];
  const solid = lines.flatMap((from, i) => (i % 2 === 0 ? [rectangle(from, lines[i + 1], "WALLS")] : []));
  const symbols = gaps.flatMap(([from, to, kind]) => {
    const [x, y] = [(x0 + x1) / 2, (y0 + y1) / 2];
    if (kind !== "door") {
      const glass = isAlongX ? `${from} ${y}, ${to} ${y}` : `${x} ${from}, ${x} ${to}`;
      return [rectangle(from, to, "WINDOWS"), line(glass, "WINDOWS")];
    }
    // The leaf stands open at a right angle, hinged at the gap's start on the wall's far face, and
    // the arc has the gap's width as its radius. For the door from 6.7 to 7.7 the leaf runs from y
    // = 5.25 to 6.25.
    const width = to - from;
    return isAlongX
      ? [line(`${from} ${y1}, ${from} ${y1 + width}`, "DOORS"), arc(`${from} ${y1}`, width, 0, 90, "DOORS")]
      : [line(`${x1} ${from}, ${x1 + width} ${from}`, "DOORS"), arc(`${x1} ${from}`, width, 0, 90, "DOORS")];
  });
  return [...solid, ...symbols];
}
