import { createCanvas } from "@napi-rs/canvas";
import type { PaidService } from "./paid";
import { refuse } from "./routes";

const CREDITS = 2;
const SIDE = 1280;
const GRID_M = 100;
/** Metres of one pixel at the equator, when the world is one tile of 512. */
const WORLD_M_PER_PIXEL = 78271.517;

/** A map of nowhere that can be measured: north up, lines every 100 m from its centre, and its coordinates. */
export const drawMap: PaidService = ({ query }) => {
  const [lat, lon, zoom] = ["lat", "lon", "zoom"].map((name) => Number(query.get(name) ?? Number.NaN));
  if (![lat, lon, zoom].every(Number.isFinite)) return refuse(400, "Λείπουν οι συντεταγμένες.");
  return {
    need: CREDITS,
    async make() {
      const canvas = createCanvas(SIDE, SIDE);
      const context = canvas.getContext("2d");
      context.fillStyle = "#6f7f58";
      context.fillRect(0, 0, SIDE, SIDE);
      const step = GRID_M / ((WORLD_M_PER_PIXEL * Math.cos((lat * Math.PI) / 180)) / 2 ** zoom);
      context.strokeStyle = "rgba(255, 255, 255, 0.6)";
      for (let at = (SIDE / 2) % step; at < SIDE; at += step) {
        context.strokeRect(at, -1, 0, SIDE + 2);
        context.strokeRect(-1, at, SIDE + 2, 0);
      }
      context.fillStyle = "white";
      context.beginPath();
      for (const [x, y] of [
        [60, 30],
        [85, 110],
        [60, 90],
        [35, 110],
      ])
        context.lineTo(x, y);
      context.fill();
      context.font = "28px sans-serif";
      context.fillText("N", 50, 145);
      context.fillText(`${lat}, ${lon} · zoom ${zoom} · ${GRID_M} m`, 40, SIDE - 40);
      return {
        charged: CREDITS,
        answer: { status: 200, headers: { "Content-Type": "image/png" }, body: await canvas.encode("png") },
      };
    },
  };
};
