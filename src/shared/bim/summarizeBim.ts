import { oneLine } from "../text/oneLine";
import { groundStoreyIndex } from "./groundStorey";
import type { BimModel, Roof, Space } from "./model";
import type { BuildParams } from "./params";
import { hasImportedRoof } from "./roof/importedRoof";

/** The building in a few English lines, for the AI. */
export function summarizeBim(bim: BimModel, params?: BuildParams): string {
  const lines = [extents(bim), contents(bim), roofLine(bim), ...roomLines(bim)];
  if (params) {
    const { lat, lon, name } = params.location;
    lines.push(`North: ${params.northAngleDeg}° from +Y (CW). Location: ${name} (${lat}, ${lon}).`);
  }
  if (bim.warnings.length > 0) lines.push(`Warnings: ${bim.warnings.join(" | ")}`);
  return lines.join("\n");
}

/** A hair below zero is zero. */
const oneDecimal = (value: number): string => value.toFixed(1).replace(/^-0\.0$/, "0.0");

function extents({ bbox, bbox3 }: BimModel): string {
  const [minX, maxX, minY, maxY] = [bbox.minX, bbox.maxX, bbox.minY, bbox.maxY].map(oneDecimal);
  const size = `${oneDecimal(bbox.maxX - bbox.minX)} × ${oneDecimal(bbox.maxY - bbox.minY)} m`;
  const top = oneDecimal(bbox3.max[2]);
  return `Building footprint ≈ ${size}, bbox x ${minX}…${maxX}, y ${minY}…${maxY}, height to top ${top} m (z up).`;
}

function contents(bim: BimModel): string {
  const { storeys, stats } = bim;
  const ground = groundStoreyIndex(bim);
  const exterior = bim.walls.filter((wall) => wall.storey === ground && wall.isExterior).length;
  const { plans = 1 } = stats;
  const drawn = plans > 0 ? ` (${plans} distinct plans)` : "";
  return (
    `Storeys: ${storeys.length} × ${storeys[0]?.height ?? 3} m${drawn}. ` +
    `Walls: ${stats.walls} (exterior ${exterior} on ground floor). ` +
    `Doors ${stats.doors}, windows ${stats.windows}, columns ${stats.columns}, ` +
    `stairs ${stats.stairs ?? 0}, balconies ${stats.balconies ?? 0}.`
  );
}

function roofLine(bim: BimModel): string {
  const { roof, stats } = bim;
  const words = roof ? roofWords(roof) : hasImportedRoof(bim) ? "as in the imported model" : "none";
  return `Roof: ${words}. Footprint area ${stats.footprintArea} m², net room area ${stats.totalArea} m².`;
}

const roofWords = ({ type, pitchDeg }: Roof): string => (type === "flat" ? type : `${type} ${pitchDeg}°`);

function roomLines({ storeys, spaces }: BimModel): string[] {
  return storeys.flatMap(({ index, name }) => {
    const rooms = spaces.filter((space) => space.storey === index);
    return rooms.length > 0 ? `Rooms (${name}): ${rooms.map(roomWords).join("; ")}` : [];
  });
}

const roomWords = ({ name, area, centroid: [x, y] }: Space): string =>
  `${oneLine(name)} ${area} m² @(${oneDecimal(x)},${oneDecimal(y)})`;
