import type { StepEntity, StepModel } from "../step/stepModel";
import { isEnum, type StepValue } from "../step/stepValues";

/** What the file says of its elements beside them; the keys are their instance numbers. */
export interface Relations {
  /** The storey, room or building that an element stands in. */
  container: Map<number, StepEntity>;
  /** The whole that a part belongs to. */
  parent: Map<number, StepEntity>;
  /** The openings of a wall or slab. */
  openings: Map<number, StepEntity[]>;
  /** The door or window in an opening. */
  filler: Map<number, StepEntity>;
  isExternal: Map<number, boolean>;
  /** What the file gives as the net floor area of a room, in its own unit. */
  netArea: Map<number, number>;
}

/** Later relations replace earlier ones. */
export function readRelations(m: StepModel): Relations {
  const relations: Relations = {
    container: new Map(),
    parent: new Map(),
    openings: new Map(),
    filler: new Map(),
    isExternal: new Map(),
    netArea: new Map(),
  };
  for (const e of m.ofType("IFCRELCONTAINEDINSPATIALSTRUCTURE")) {
    const structure = m.argRef(e, 5);
    if (structure) for (const element of m.argRefs(e, 4)) relations.container.set(element.id, structure);
  }
  for (const e of m.ofType("IFCRELAGGREGATES")) {
    const whole = m.argRef(e, 4);
    if (whole) for (const part of m.argRefs(e, 5)) relations.parent.set(part.id, whole);
  }
  for (const e of m.ofType("IFCRELVOIDSELEMENT")) {
    const [host, opening] = [m.argRef(e, 4), m.argRef(e, 5)];
    if (!host || !opening) continue;
    const openings = relations.openings.get(host.id);
    if (openings) openings.push(opening);
    else relations.openings.set(host.id, [opening]);
  }
  for (const e of m.ofType("IFCRELFILLSELEMENT")) {
    const [opening, filler] = [m.argRef(e, 4), m.argRef(e, 5)];
    if (opening && filler) relations.filler.set(opening.id, filler);
  }
  for (const e of m.ofType("IFCRELDEFINESBYPROPERTIES")) {
    const [elements, set] = [m.argRefs(e, 4), m.argRef(e, 5)];
    const isExternal = externalFlag(m, set);
    if (isExternal !== undefined) for (const element of elements) relations.isExternal.set(element.id, isExternal);
    const area = elements[0]?.type === "IFCSPACE" ? netAreaIn(m, set) : undefined;
    if (area !== undefined) for (const room of elements) relations.netArea.set(room.id, area);
  }
  return relations;
}

function externalFlag(m: StepModel, set: StepEntity | undefined): boolean | undefined {
  if (set?.type !== "IFCPROPERTYSET") return undefined;
  let flag: boolean | undefined;
  for (const property of m.argRefs(set, 4)) {
    if (property.type !== "IFCPROPERTYSINGLEVALUE" || m.argStr(property, 0) !== "IsExternal") continue;
    const value = typedValue(m.arg(property, 2));
    if (isEnum(value)) flag = value.enum === "T";
  }
  return flag;
}

/** Among the quantities of a room, as most programs have it, or among its properties. */
function netAreaIn(m: StepModel, set: StepEntity | undefined): number | undefined {
  const found =
    set && m.argRefs(set, set.type === "IFCELEMENTQUANTITY" ? 5 : 4).find((e) => m.argStr(e, 0) === NET_AREA);
  const value = found && (found.type === "IFCQUANTITYAREA" ? m.arg(found, 3) : typedValue(m.arg(found, 2)));
  return typeof value === "number" ? value : undefined;
}

const NET_AREA = "NetFloorArea";

const typedValue = (value: StepValue): StepValue =>
  typeof value === "object" && value !== null && "type" in value ? value.value : null;
