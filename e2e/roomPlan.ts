import { dxf, polyline, text } from "../src/shared/dxf/fixtures/drawing";

/** One room of 8 × 6 m, with a window 2 m wide in the middle of its south wall. */
export const ROOM_PLAN = dxf({
  units: 6,
  layers: ["WALLS", "WINDOWS", "TEXT"],
  entities: [
    polyline("0 0, 8 0, 8 6, 0 6", "WALLS", { closed: true }),
    polyline("0.25 0.25, 7.75 0.25, 7.75 5.75, 0.25 5.75", "WALLS", { closed: true }),
    polyline("3 0, 5 0, 5 0.25, 3 0.25", "WINDOWS", { closed: true }),
    text("ΣΑΛΟΝΙ", "4 3", "TEXT"),
  ],
});
