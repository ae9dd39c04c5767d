import type { BimModel, Storey } from "../bim/model";
import { round } from "../geometry/vector";
import { buffersOf } from "./meshBuffers";
import { HEADROOM } from "./realRooms";
import { lowered } from "./rederive";

/**
 * Many programs write every level as a storey, also the top of a footing or a wall. Those that nobody can stand on go to
 * the storey below, the lowest ones to the one above.
 */
export function withoutHelperLevels(bim: BimModel): { bim: BimModel; notes: string[] } {
  const used = bim.storeys.filter(({ index }) => hasRoomOn(bim, index));
  // The top of the slab and the floor on it, a hand above.
  const kept = used.filter(
    (one) => hasFloorOn(bim, one.index) || !used.some((other) => other !== one && isNear(one, other)),
  );
  if (kept.length === 0 || kept.length === bim.storeys.length) return { bim, notes: [] };
  const places = bim.storeys.map(({ elevation }) =>
    Math.max(
      0,
      kept.findLastIndex((storey) => storey.elevation <= elevation),
    ),
  );
  // The ground floor may have been a footing.
  const zero = kept.some(({ elevation }) => Math.abs(elevation) < 1) ? 0 : kept[0].elevation;
  const moved = <Element extends { storey: number }>(element: Element): Element => ({
    ...element,
    storey: places[element.storey] ?? 0,
  });
  const low = lowered(bim, zero);
  const names = bim.storeys.filter((storey) => !kept.includes(storey)).map(({ name }) => name);
  return {
    bim: {
      ...low,
      walls: low.walls.map(moved),
      slabs: low.slabs.map(moved),
      columns: low.columns.map(moved),
      spaces: low.spaces.map(moved),
      imported: low.imported?.map(moved),
      storeys: kept.map((storey, index) => ({
        ...storey,
        index,
        elevation: round(storey.elevation - zero, 3),
        height: round(heightOf(storey, kept[index + 1], bim), 3),
      })),
      stats: { ...bim.stats, storeys: kept.length },
    },
    notes: [`στάθμες χωρίς δάπεδο δεν έγιναν όροφοι (${names.join(", ")})`],
  };
}

/** Metres between two levels of one storey. */
const ONE_STOREY = 0.5;

const isNear = (a: Storey, b: Storey): boolean => Math.abs(a.elevation - b.elevation) < ONE_STOREY;

const hasFloorOn = ({ spaces, slabs, imported = [] }: BimModel, index: number): boolean =>
  spaces.some(({ storey }) => storey === index) ||
  slabs.some(({ storey, kind }) => storey === index && kind === "floor") ||
  imported.some(({ storey, ifcType }) => storey === index && ifcType.startsWith("IFCSLAB"));

function hasRoomOn({ spaces, slabs, walls, columns, imported = [] }: BimModel, index: number): boolean {
  const isOn = ({ storey }: { storey: number }) => storey === index;
  const isHigh = ({ height }: { height: number }) => height >= HEADROOM;
  return (
    spaces.some(isOn) ||
    slabs.some((slab) => isOn(slab) && slab.kind === "floor") ||
    [...walls, ...columns].some((upright) => isOn(upright) && isHigh(upright)) ||
    imported.some((mesh) => {
      if (!isOn(mesh) || !/^IFC(SLAB|WALL)/.test(mesh.ifcType) || mesh.materialSlot === "roof") return false;
      const { zMin, zMax } = buffersOf(mesh);
      return mesh.ifcType.startsWith("IFCSLAB") || zMax - zMin >= HEADROOM;
    })
  );
}

/** The walls tell how high the top storey is: the next level may have been its ceiling. */
function heightOf(storey: Storey, next: Storey | undefined, { walls }: BimModel): number {
  if (next) return next.elevation - storey.elevation;
  const tops = walls.filter((wall) => wall.storey === storey.index).map((wall) => wall.elevation + wall.height);
  return tops.reduce((most, top) => Math.max(most, top - storey.elevation), 0) || storey.height;
}
