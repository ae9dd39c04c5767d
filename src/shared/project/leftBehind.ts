import type { BimModel, Space } from "../bim/model";
import { DEFAULT_PARAMS, storeyPlanIds } from "../bim/params";
import { innermostAround, roomPolygon } from "../bim/spaces";
import { dist, type Point } from "../geometry/vector";
import type { Project } from "./project";
import { heirsOf } from "./sameRooms";

/**
 * Tells what a new drawing has no place for: rooms and openings that the user had said or made something of. "" when all
 * is there.
 */
export function leftBehindLine(project: Project, bim: BimModel): string {
  const { floors, params, lastRooms } = project;
  // With the model went its drawing.
  if (project.bim || !lastRooms) return "";
  const plans = storeyPlanIds(floors, params ?? DEFAULT_PARAMS);
  const heirs = heirsOf(lastRooms, bim);
  const wanted = new Set(namesInUse(project));
  const storeys = new Set(bim.storeys.map(({ index }) => index));
  const names = new Set(bim.spaces.map(({ name }) => name));
  // A storey that has got its own plan was like another one, where these rooms still are.
  const isElsewhere = ({ isReplaced, name }: Space) => isReplaced && names.has(name);
  const isLostRoom = (room: Space) =>
    storeys.has(room.storey) && !heirs.has(room) && wanted.has(room.name) && !isElsewhere(room);
  const rooms = new Set(lastRooms.spaces.filter(isLostRoom).map(({ name }) => name));
  let openings = 0;
  for (const { id, interpretation } of floors) {
    const storey = plans.indexOf(id);
    const spaces = bim.spaces.filter((space) => space.storey === storey);
    const walls = new Set(bim.walls.filter((wall) => wall.storey === storey).map((wall) => wall.id));
    const built = bim.openings.filter(({ wallId }) => walls.has(wallId));
    const { roomNames = [], extraOpenings = [], openingKinds = [] } = interpretation.overrides ?? {};
    const hasRoom = (p: Point) => innermostAround(spaces, p, roomPolygon) !== undefined;
    for (const { x, y, name } of roomNames) if (!hasRoom([x, y])) rooms.add(name);
    const isLost = ({ x, y }: { x: number; y: number }) =>
      !built.some(({ center, width }) => dist(center, [x, y]) < Math.max(0.6, width));
    openings += [...extraOpenings, ...openingKinds].filter(isLost).length;
  }
  const lost = [
    rooms.size > 0 &&
      `${rooms.size === 1 ? "ο χώρος" : "οι χώροι"} ${[...rooms].map((name) => `«${name}»`).join(", ")}`,
    openings > 0 && (openings === 1 ? "ένα άνοιγμα που είχες διορθώσει" : `${openings} ανοίγματα που είχες διορθώσει`),
  ].filter(Boolean);
  return lost.length > 0 ? `Στο νέο σχέδιο δεν βρέθηκαν: ${lost.join(" και ")}.` : "";
}

/** Names of rooms that something is kept of. */
function namesInUse({ scene, ai, references, renders, aiImages }: Project): string[] {
  const pictured = new Set([...renders, ...aiImages].map(({ cameraId }) => cameraId));
  return [
    ...Object.keys({ ...scene?.spaceFloorOverrides, ...ai?.rooms }),
    ...references.map(({ target }) => target),
    ...(scene?.cameras.flatMap(({ id, room }) => (room && pictured.has(id) ? [room] : [])) ?? []),
  ];
}
