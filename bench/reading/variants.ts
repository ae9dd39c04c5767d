import type { DxfEntity, DxfModel } from "../../src/shared/dxf/model";
import type { Point } from "../../src/shared/geometry/vector";
import { subDxf } from "../../src/shared/reading/sheets/subDxf";

/** The same house drawn in another way: what a person sees in it stays. */
export interface Variant {
  name: string;
  /** New drawing units per old one. */
  factor?: number;
  insUnits?: number;
  degrees?: number;
  /** Left and right change places. */
  isMirrored?: true;
  /** Layers whose names say nothing. */
  isNameless?: true;
}

export const NAMELESS = "layers without names";

/** The house in each of its forms; `toMeters` is the unit that it was drawn in. */
export function variantsOf(toMeters: number): Variant[] {
  const [factor, insUnits] = toMeters === 0.01 ? [10, 4] : [toMeters * 100, 5];
  return [
    { name: "as it is" },
    { name: "in another unit", factor, insUnits },
    { name: "in another unit, not named", factor, insUnits: 0 },
    { name: "in metres, not named", factor: toMeters, insUnits: 0 },
    { name: "turned by 17°", degrees: 17 },
    { name: "turned by 45°", degrees: 45 },
    { name: "mirrored", isMirrored: true },
    { name: NAMELESS, isNameless: true },
  ];
}

/** The drawing in that form, and the way back from its places to those of the original. */
export function vary(dxf: DxfModel, variant: Variant): { dxf: DxfModel; back: (p: Readonly<Point>) => Point } {
  const { factor = 1, degrees = 0, isMirrored, isNameless, insUnits = dxf.insUnits } = variant;
  const turn = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
  const flip = isMirrored ? -1 : 1;
  const at = ([x, y]: Readonly<Point>): Point => [
    factor * (flip * x * cos - y * sin),
    factor * (flip * x * sin + y * cos),
  ];
  const angle = (a: number) => (isMirrored ? Math.PI - a : a) + turn;
  const names = new Map(dxf.layers.map(({ name }, i) => [name, isNameless && name !== "0" ? `L${i + 1}` : name]));
  const renamed = <T extends { layer: string }>(entity: T): T => ({
    ...entity,
    layer: names.get(entity.layer) ?? entity.layer,
  });
  const moved = (entity: DxfEntity): DxfEntity => {
    switch (entity.kind) {
      case "line":
        return { ...entity, a: at(entity.a), b: at(entity.b) };
      case "polyline":
        return {
          ...entity,
          points: entity.points.map(at),
          ...(entity.bulges && { bulges: entity.bulges.map((bulge) => flip * bulge) }),
        };
      case "arc": {
        const ends = [angle(entity.startAngle), angle(entity.endAngle)];
        const [startAngle, endAngle] = isMirrored ? ends.reverse() : ends;
        return { ...entity, center: at(entity.center), radius: factor * entity.radius, startAngle, endAngle };
      }
      case "circle":
        return { ...entity, center: at(entity.center), radius: factor * entity.radius };
      case "text":
        return {
          ...entity,
          position: at(entity.position),
          height: factor * entity.height,
          rotation: entity.rotation + turn,
        };
      case "hatch":
        return { ...entity, loops: entity.loops.map((loop) => loop.map(at)) };
      case "insert":
        return {
          ...entity,
          position: at(entity.position),
          rotation: flip * entity.rotation + turn,
          scale: [flip * factor * entity.scale[0], factor * entity.scale[1]],
        };
      case "dimension":
        return {
          ...entity,
          p1: at(entity.p1),
          p2: at(entity.p2),
          line: at(entity.line),
          angle: flip * entity.angle + turn,
          ...(entity.measurement && { measurement: factor * entity.measurement }),
        };
      default:
        return entity;
    }
  };
  const varied = {
    ...dxf,
    insUnits,
    entities: dxf.entities.map((entity) => renamed(moved(entity))),
    layers: dxf.layers.map((layer) => ({ ...layer, name: names.get(layer.name) ?? layer.name })),
    blocks: Object.fromEntries(
      Object.entries(dxf.blocks).map(([name, block]) => [
        name,
        {
          ...block,
          entities: block.entities.map(renamed),
          layersUsed: block.layersUsed.map((layer) => names.get(layer) ?? layer),
        },
      ]),
    ),
  };
  const ids = dxf.entities.map(({ id }) => id);
  return {
    dxf: subDxf(varied, ids, dxf.fileName),
    back: ([x, y]) => [(flip * (x * cos + y * sin)) / factor, (-x * sin + y * cos) / factor],
  };
}
