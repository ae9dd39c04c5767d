/*
 * Writes the model's walls into an IFC model, then cuts their openings and puts doors and windows
 * into these. Walls have to go first: `addWall` returns the entity number, placement and storey
 * that `addOpening` needs to work relative to its host. Walls, doors and windows are pushed to
 * their storey's `elements`; an opening itself is tied to its wall alone.
 */
import type { BimModel, Opening, Wall } from "../../bim/model";
import { isParapet } from "../../bim/outside/parapets";
import type { ScheduleItem } from "../../bim/schedule";
import { wallDirection, wallLength } from "../../bim/walls/measures";
import { mul, sub } from "../../geometry/vector";
import type { IfcBuilding, IfcPlace } from "./ifcBuilding";
import { real, str } from "./stepWriter";

/**
 * What an opening must know of its host. `id` and `placement` are entity numbers in the file, not
 * ids of the model.
 */
interface WrittenWall {
  wall: Wall;
  id: number;
  placement: number;
  storey: IfcPlace;
}

/** Walls, and their openings with the doors and windows in them. `schedule` has the designer's item of an opening. */
export function addWalls(ifc: IfcBuilding, bim: BimModel, schedule: ReadonlyMap<string, ScheduleItem>): void {
  const written = new Map<string, WrittenWall>();
  for (const wall of bim.walls) {
    // A wall without length has no direction to place it by. Its openings are left out with it, as
    // they find no host below.
    if (wallLength(wall) > 0) written.set(wall.id, addWall(ifc, wall));
  }
  // At most two property sets, each shared by all walls of its group; `LoadBearing` simply follows
  // `IsExternal`.
  for (const isExternal of [true, false]) {
    const walls = [...written.values()].filter(({ wall }) => wall.isExterior === isExternal).map(({ id }) => id);
    const value = `IFCBOOLEAN(.${isExternal ? "T" : "F"}.)`;
    if (walls.length > 0) ifc.pset("Pset_WallCommon", { IsExternal: value, LoadBearing: value }, walls);
  }
  for (const opening of bim.openings) {
    const host = written.get(opening.wallId);
    if (host) addOpening(ifc, opening, host, schedule.get(opening.id));
  }
}

function addWall(ifc: IfcBuilding, wall: Wall): WrittenWall {
  const { id, start, startExt, endExt, thickness, height, elevation } = wall;
  const storey = ifc.storeyOf(wall);
  const along = wallDirection(wall);
  // The body begins `startExt` before the axis does and is longer by both extensions: a start at x
  // = 0 with 0.1 gives -0.1 for a wall along x.
  const [x, y] = sub(start, mul(along, startExt));
  const placement = ifc.localPlacement(storey.placement, [x, y, elevation - storey.elevation], along);
  const body = ifc.shapeOf(ifc.extrudedRect(wallLength(wall) + startExt + endExt, thickness, height));
  const name = str(`${labelOf(wall)} ${id}`);
  const written = ifc.rooted("IFCWALL", name, "$", ...typeOf(wall, `#${placement},#${body},${str(id)}`));
  ifc.make(written, wall.isPartition ? "gypsum" : "masonry");
  storey.elements.push(written);
  return { wall, id: written, placement, storey };
}

/** Round what stands between: whoever counts the masonry of the house leaves out its parapets and what is a fence. */
function typeOf(wall: Wall, between: string): string[] {
  // A user-defined type is named in the attribute before `between`, while the type's enumeration
  // comes after it; hence one function gives both.
  if (wall.kind === "fence") return [str(FENCE), between, ".USERDEFINED."];
  if (wall.kind === "plinth") return [str(PLINTH), between, ".USERDEFINED."];
  return ["$", between, isParapet(wall) ? ".PARAPET." : ".STANDARD."];
}

/** IFC has no types of its own for them. */
export const FENCE = "FENCE";
export const PLINTH = "PLINTH";

/**
 * The first match wins, so the order counts: an exterior fence is called a fence and not an outer
 * wall.
 */
function labelOf(wall: Wall): string {
  const { isPartition, isExterior, kind } = wall;
  if (kind === "fence") return "Μαντρότοιχος";
  if (kind === "plinth") return "Βάση κτιρίου";
  if (isParapet(wall)) return "Στηθαίο";
  if (isPartition) return "Χώρισμα";
  return isExterior ? "Εξωτερικός τοίχος" : "Τοίχος";
}

/** Metres: an opening is thicker than its wall, so that no skin stays over it. */
const THROUGH = 0.1;

function addOpening(
  ifc: IfcBuilding,
  { id, kind, offset, width, sill, height }: Opening,
  { wall, id: wallId, placement, storey }: WrittenWall,
  item: ScheduleItem | undefined,
): void {
  // Offsets count from the wall's start; its body begins before that.
  const middle = offset + wall.startExt + width / 2;
  // Called for the hole and again for its filling, so each gets a placement of its own within the
  // wall's axes. Offset 1, extension 0.1 and width 0.9 put the middle at 1.55.
  const place = () => ifc.localPlacement(placement, [middle, 0, sill]);
  const body = (thickness: number) => ifc.shapeOf(ifc.extrudedRect(width, thickness, height, 0, 0));

  const hole = `#${place()},#${body(wall.thickness + THROUGH)}`;
  const opening = ifc.rooted("IFCOPENINGELEMENT", str(`Άνοιγμα ${id}`), "$,$", hole, "$,.OPENING.");
  ifc.rooted("IFCRELVOIDSELEMENT", "$,$", `#${wallId},#${opening}`);

  const isDoor = kind === "door";
  // With a schedule item its code serves as both object type and tag; otherwise the type stays
  // unset and the tag is the opening's id.
  const code = item ? str(item.code) : "$";
  const name = item
    ? item.code + (item.description ? ` — ${item.description}` : "")
    : `${isDoor ? "Πόρτα" : "Παράθυρο"} ${id}`;
  const filler = ifc.rooted(
    isDoor ? "IFCDOOR" : "IFCWINDOW",
    str(name),
    `$,${code}`,
    `#${place()},#${body(wall.thickness)}`,
    item ? code : str(id),
    `${real(height)},${real(width)}`,
    isDoor ? ".DOOR.,$,$" : ".WINDOW.,$,$",
  );
  if (item) {
    const { material } = item;
    // Spreading a missing or empty material adds nothing, so no blank `FrameMaterial` is written.
    const values = {
      Reference: `IFCIDENTIFIER(${code})`,
      ...(material && { FrameMaterial: `IFCLABEL(${str(material)})` }),
    };
    ifc.pset(isDoor ? "Pset_DoorCommon" : "Pset_WindowCommon", values, [filler]);
  }
  ifc.rooted("IFCRELFILLSELEMENT", "$,$", `#${opening},#${filler}`);
  ifc.make(filler, isDoor ? "wood" : "glass");
  storey.elements.push(filler);
}
