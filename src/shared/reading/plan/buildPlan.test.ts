/*
 * Takes one small plan from a reading and its linework through wallNetwork and buildPlan, then
 * parses the resulting DXF again and interprets its layers. The reading differs slightly from the
 * lines, so the expected values show where the drawing overrides it. The linework starts at the
 * origin, so its coordinates are also the local metres of the result.
 */
import { expect, it } from "vitest";
import { arc } from "../../dxf/fixtures/drawing";
import { parseDxf } from "../../dxf/parse";
import { heuristicInterpretation } from "../../interpretation/heuristic";
import { geometryOf, readWall, wallFaces } from "../fixtures/linework";
import { buildPlan } from "./buildPlan";
import type { PlanTrace } from "./planTrace";
import { wallNetwork } from "./wallNetwork";

/**
 * Written out raw, the line breaks in the first room's name would put an end-of-file record in the
 * middle of the DXF.
 */
const reading: PlanTrace = {
  widthM: 8,
  depthM: 6,
  walls: [readWall("0 0.1, 8 0.1", 0.25, true), readWall("4 0.1, 4 6", 0.1)],
  openings: [{ kind: "door", position: [4.1, 2.4], width: 0.8 }],
  rooms: [
    { name: " Κουζίνα\n0\nEOF", position: [2, 3] },
    { name: "up", position: [6, 3] },
  ],
  stairs: [],
  balconies: [
    {
      polygon: [
        [0, -2],
        [4, -2],
        [4, 0],
      ],
    },
  ],
  columns: [{ position: [6, 4], width: 2, depth: 0 }],
  scaleEvidence: "",
  confidence: 1,
  notes: "",
  model: "",
};

it("draws a plan that is read again by the names of its layers, whatever a room is called", () => {
  const drawn = [...wallFaces("0 0.1, 8 0.1", 0.2), ...wallFaces("4 0.2, 4 2", 0.1), ...wallFaces("4 2.9, 4 6", 0.1)];
  const geo = geometryOf([...drawn, arc("4 2", 0.9, 0, 90)]);
  const { dxf, trace, stats } = buildPlan(reading, geo, wallNetwork(geo, reading), null, null);
  // The gap in the drawn wall runs from 2 to 2.9, so the door ends up at 2.45 and 0.9 wide instead
  // of the 2.4 and 0.8 that were read.
  expect(trace.openings).toEqual([{ kind: "door", position: [4, 2.45], width: 0.9 }]);
  expect(stats).toMatchObject({ onCad: 1, doors: 1, doorsOnArc: 1, walls: 2 });

  const model = parseDxf(dxf);
  const { layers, rooms } = heuristicInterpretation(model);
  const counts = Object.fromEntries(
    model.layers.filter(({ total }) => total > 0).map(({ name, total }) => [name, total]),
  );
  // The partition counts two faces, not four, because it stays one wall through its door. "up" is
  // filtered out as a stair direction, which leaves one text.
  expect(counts).toEqual({ "A-WALL": 2, "A-WALL-INT": 2, "A-DOOR": 2, "A-TEXT": 1, "A-BALC": 1, "A-COLS": 1 });
  expect(new Set(layers.map(({ role }) => role))).toEqual(
    new Set(["wall", "wall_partition", "door", "text", "balcony", "column"]),
  );
  expect(rooms).toMatchObject([{ name: expect.stringContaining("ΚΟΥΖΙΝΑ"), position: [2, 3] }]);
  expect(model.entities.find(({ kind }) => kind === "arc")).toMatchObject({ center: [4, 2], radius: 0.9 });
});
