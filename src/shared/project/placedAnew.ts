import { bboxCenter } from "../geometry/box";
import { type Point, rotate } from "../geometry/vector";
import type { Floor } from "./project";

/** The floor with other fields. Where it moves or turns, the user's corrections keep their place on it. */
export function placedAnew(floor: Floor, patch: Partial<Floor>): Floor {
  const placed = { ...floor, ...patch };
  const { overrides } = floor.interpretation;
  const isMoved = placed.offset !== floor.offset || placed.rotationDeg !== floor.rotationDeg;
  if (!overrides || !isMoved || patch.interpretation || patch.dxf) return placed;

  const carry = carrier(floor, placed);
  const along = <Item extends { x: number; y: number }>(items: Item[]): Item[] =>
    items.map((item) => {
      const [x, y] = carry([item.x, item.y]);
      return { ...item, x, y };
    });
  const { extraOpenings, removedOpenings, roomNames, openingKinds } = overrides;
  const moved = {
    ...overrides,
    extraOpenings: along(extraOpenings),
    removedOpenings: along(removedOpenings),
    roomNames: along(roomNames),
    ...(openingKinds && { openingKinds: along(openingKinds) }),
  };
  return { ...placed, interpretation: { ...floor.interpretation, overrides: moved } };
}

/** A plan is turned about the middle of its drawing, then moved. */
function carrier({ dxf, interpretation, offset, rotationDeg }: Floor, to: Floor): (point: Point) => Point {
  const scale = interpretation.units?.toMeters || 1;
  const [middleX, middleY] = dxf.bbox ? bboxCenter(dxf.bbox) : [0, 0];
  const angle = ((to.rotationDeg - rotationDeg) * Math.PI) / 180;
  return ([x, y]) => {
    const [turnedX, turnedY] = rotate([x - middleX * scale - offset[0], y - middleY * scale - offset[1]], angle);
    return [turnedX + middleX * scale + to.offset[0], turnedY + middleY * scale + to.offset[1]];
  };
}
