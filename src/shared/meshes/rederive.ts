import type { BimModel, ImportedMesh, Space, Storey } from "../bim/model";
import { wallPolygon } from "../bim/walls/wallAxis";
import { bboxSize } from "../geometry/box";
import { encodeF32 } from "../geometry/meshEncoding";
import { extrude } from "../geometry/meshGenerators";
import { pointInPolygon, type Ring } from "../geometry/polygon";
import { translation } from "../geometry/rigidMatrix";
import { transformMesh } from "../geometry/triMesh";
import { round } from "../geometry/vector";
import { withEnclosedStoreys } from "./enclosedStoreys";
import { buffersOf, type Triangles } from "./meshBuffers";
import { detectLevels, withRoomLevels } from "./meshLevels";
import { isParapet, isSite } from "./meshNames";
import { withDerivedRooms } from "./sectionRooms";
import { storeyOfFoot, storeysOf } from "./storeys";

export interface RederivedModel {
  bim: BimModel;
  /** Metres by which everything was lowered. */
  shiftZ: number;
  /** For the user. */
  notes: string[];
}

/** Reads storeys and rooms of an imported model anew from its geometry. The ground floor comes to lie at ±0.00. */
export function rederiveImportedModel(bim: BimModel, defaultHeight = 3): RederivedModel {
  if (!bim.imported?.length) return { bim, shiftZ: 0, notes: ["το μοντέλο δεν έχει εισαγόμενη γεωμετρία"] };
  const { shiftZ, notes, ...found } = withStoreysRead({ ...bim, spaces: [] }, defaultHeight);
  const { bim: read, warnings } = withDerivedRooms(found.bim);
  const spaces = read.spaces.map((space) => ({ ...space, name: nameGivenTo(space, bim, shiftZ) ?? space.name }));
  return {
    bim: withEnclosedStoreys({ ...read, spaces, stats: { ...read.stats, spaces: spaces.length } }),
    shiftZ,
    notes: [...notes, ...warnings],
  };
}

/** The storeys that the geometry of a model shows, with its own elements and rooms on them. */
export function withStoreysRead(bim: BimModel, defaultHeight: number): RederivedModel {
  const [width, depth] = bboxSize(bim.bbox);
  const found = detectLevels(facesOf(bim), Math.max(1, width * depth), { defaultHeight });
  const levels = withRoomLevels(found, bim.spaces);
  const shiftZ = levels.floors[0];
  const storeys = storeysOf(levels);
  const stats = { ...bim.stats, storeys: storeys.length };
  return { bim: onStoreys({ ...lowered(bim, shiftZ), storeys, stats }, storeys), shiftZ, notes: levels.notes };
}

/** The faces that storeys show in: an IFC building has most of them in records. */
function facesOf({ imported = [], slabs, walls, columns }: BimModel): Triangles[] {
  const building = imported.filter((mesh) => !isSite(mesh) && !isParapet(mesh));
  const prism = ([outer, ...holes]: Ring[], bottom: number, height: number) =>
    transformMesh(extrude({ outer, holes }, [0, 0, 1], height), translation([0, 0, bottom]));
  return [
    ...(building.length > 0 ? building : imported).map((mesh) => buffersOf(mesh)),
    ...slabs.map(({ polygon, elevation, thickness }) => prism(polygon, elevation - thickness, thickness)),
    ...walls.map((wall) => prism([wallPolygon(wall)], wall.elevation, wall.height)),
    ...columns.map(({ polygon, elevation, height }) => prism([polygon], elevation, height)),
  ];
}

/** A whole model but for its storeys. */
export function lowered(bim: BimModel, by: number): BimModel {
  if (Math.abs(by) < 1e-6) return bim;
  const lower = <Element extends { elevation: number }>(element: Element): Element => ({
    ...element,
    elevation: round(element.elevation - by, 3),
  });
  const { min, max } = bim.bbox3;
  const { fileSays } = bim;
  const [x, y, z] = fileSays?.origin ?? [0, 0, 0];
  return {
    ...bim,
    walls: bim.walls.map(lower),
    slabs: bim.slabs.map(lower),
    columns: bim.columns.map(lower),
    spaces: bim.spaces.map(lower),
    imported: bim.imported?.map((mesh) => lowerMesh(mesh, by)),
    ...(fileSays && { fileSays: { ...fileSays, origin: [x, y, round(z + by, 3)] } }),
    bbox3: { min: [min[0], min[1], round(min[2] - by, 3)], max: [max[0], max[1], round(max[2] - by, 3)] },
  };
}

function lowerMesh(mesh: ImportedMesh, by: number): ImportedMesh {
  const positions = buffersOf(mesh).positions.slice();
  for (let i = 2; i < positions.length; i += 3) positions[i] -= by;
  return { ...mesh, positions: encodeF32(positions) };
}

/** Every element on the storey where it begins. */
function onStoreys(bim: BimModel, storeys: readonly Storey[]): BimModel {
  const placed = <Element extends { storey: number }>(element: Element, bottom: number): Element => {
    const storey = storeyOfFoot(storeys, bottom);
    return storey === element.storey ? element : { ...element, storey };
  };
  return {
    ...bim,
    walls: bim.walls.map((wall) => placed(wall, wall.elevation)),
    slabs: bim.slabs.map((slab) => placed(slab, slab.elevation - slab.thickness)),
    columns: bim.columns.map((column) => placed(column, column.elevation)),
    spaces: bim.spaces.map((space) => placed(space, space.elevation)),
    imported: bim.imported?.map((mesh) => placed(mesh, buffersOf(mesh).zMin)),
  };
}

/**
 * What the user, or the file, called the room that was here; numbers aren't names. Above each other may lie several: the
 * storeys of older models tell little, but their heights do.
 */
function nameGivenTo({ polygon, elevation }: Space, { spaces }: BimModel, shiftZ: number): string | undefined {
  const apart = (old: Space) => Math.abs(old.elevation - shiftZ - elevation);
  return spaces
    .filter(({ name, centroid }) => !/^Χώρος \d+$/.test(name) && pointInPolygon(centroid, polygon))
    .reduce<Space | undefined>((best, old) => (best && apart(best) <= apart(old) ? best : old), undefined)?.name;
}
