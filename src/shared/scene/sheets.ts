import { polygonCentroid, type Ring } from "../geometry/polygon";
import { add, dist, mul, type Point, round, sub } from "../geometry/vector";
import { COMPASS_EN, COMPASS8, type Compass } from "./compass";
import { type Edge, edgesOf, leftEnd } from "./roomEdges";
import type { FacadeSheets, RoomSheet, SheetItem } from "./sheetRecord";
import type { ViewGeometry } from "./viewGeometry";

/** Where a piece of a room sheet stands in the model. */
export interface PlacedItem {
  /** Its centre. */
  position: Point;
  /** Counter-clockwise from drawing +x; the item's width runs along the wall. */
  rotationDeg: number;
  /** 0 for an item at no wall. */
  wallLength: number;
}

export function placeSheetItem(
  room: Ring,
  northAngleDeg: number,
  item: Pick<SheetItem, "wall" | "along" | "offset" | "depth">,
): PlacedItem | null {
  if (room.length < 3) return null;
  const edges = edgesOf(room, northAngleDeg, 0.3);
  if (edges.length === 0) return null;
  if (!item.wall) {
    const [x, y] = polygonCentroid(room);
    return { position: [round(x, 3), round(y, 3)], rotationDeg: 0, wallLength: 0 };
  }
  const edge = wallTowards(edges, item.wall);
  const { L, R } = leftEnd(edge);
  const along = sub(R, L);
  const t = Math.min(1, Math.max(0, item.along ?? 0.5));
  // A finger's breadth off the wall, so that the two faces don't coincide.
  const off = Math.max(0, item.offset ?? 0) + (item.depth ?? 0.6) / 2 + 0.02;
  const [x, y] = add(add(L, mul(along, t)), mul(edge.n, -off));
  return {
    position: [round(x, 3), round(y, 3)],
    rotationDeg: round((Math.atan2(along[1], along[0]) * 180) / Math.PI, 1),
    wallLength: edge.len,
  };
}

/** The longest wall of an orientation, or of the one that comes nearest to it. */
function wallTowards(edges: readonly Edge[], wanted: Compass): Edge {
  const steps = (edge: Edge) => {
    const apart = Math.abs(COMPASS8.indexOf(edge.orientation) - COMPASS8.indexOf(wanted));
    return Math.min(apart, 8 - apart);
  };
  const length = ({ a, b }: Edge) => dist(a, b);
  return [...edges].sort((a, b) => steps(a) - steps(b) || length(b) - length(a))[0];
}

/** What later images of a room must reproduce. */
export function roomSheetText(sheet: RoomSheet): string {
  const lines = [
    `ROOM SHEET — ${sheet.room} (established by ${sheet.fromImageIds.length} previous image(s); reproduce exactly):`,
  ];
  if (sheet.materials) lines.push(`Materials: ${sheet.materials}`);
  if (sheet.palette) lines.push(`Palette: ${sheet.palette}`);
  if (sheet.lighting) lines.push(`Lighting: ${sheet.lighting}`);
  if (sheet.items.length > 0) lines.push("Furniture & fixtures (each exists ONCE, at the stated place):");
  for (const { name, placement, material } of sheet.items) {
    lines.push(`  - ${name}: ${placement}${material ? ` — ${material}` : ""}`);
  }
  return lines.join("\n");
}

/** What a view must reproduce of the facades that it shows; "" when none of them is described. */
export function facadeSheetText(byFacade: FacadeSheets, view: Pick<ViewGeometry, "facades">): string {
  const described = view.facades
    .filter(({ facade }) => byFacade[facade])
    .map(({ facade }) => `  - ${COMPASS_EN[facade]} facade: ${byFacade[facade]}`);
  if (described.length === 0) return "";
  const title = "FACADE SHEET (established by previous images; reproduce exactly on the same facades):";
  return [title, ...described].join("\n");
}
