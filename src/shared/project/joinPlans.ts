import { analyzePlan } from "../bim/analysis/analyzePlan";
import type { BBox } from "../geometry/box";
import { type Point, sub } from "../geometry/vector";
import { type ExplicitPlan, emptyOverrides, type InterpretationOverrides } from "../interpretation/record";
import { drawnBase } from "../reading/plan/drawnBase";
import { inDrawingUnits, pieceInDrawing, toDrawing, toExplicit } from "../reading/plan/explicitPlan";
import { bboxGap } from "../reading/sheets/boxes";
import { joinDrawings } from "../reading/sheets/joinDrawings";
import { planLines } from "../reading/study/layOver";
import { interpretPlan } from "./interpretPlan";
import type { Floor } from "./project";

type Laid = Pick<Floor, "dxf" | "interpretation" | "offset">;

/** Metres between two houses that were drawn over each other. */
const GAP = 2;
/** Houses of one plot stand no farther apart, metres. */
const NEAR = 50;

/** How far the second plan of a storey moves to stand beside the first: nowhere, if their places allow it. */
export function asideOf(first: Laid, second: Laid): Point {
  const [own, other] = [first, second].map(boxOf);
  if (!own || !other) return [0, 0];
  const gap = bboxGap(own, other);
  return gap > 0 && gap <= NEAR ? [0, 0] : [own.maxX - other.minX + GAP, gap > NEAR ? own.minY - other.minY : 0];
}

function boxOf({ dxf, interpretation, offset: [dx, dy] }: Laid): BBox | null {
  const { bbox } = planLines(dxf, interpretation);
  return bbox && { minX: bbox.minX + dx, minY: bbox.minY + dy, maxX: bbox.maxX + dx, maxY: bbox.maxY + dy };
}

/** Two plans as one, in the first one's drawing. */
export function joinPlans(first: Laid, second: Laid): Pick<Floor, "dxf" | "interpretation"> {
  const [to, from] = [first.interpretation, second.interpretation];
  const scale = to.units.toMeters;
  const [dx, dy] = sub(second.offset, first.offset);
  const frame = { origin: [dx / scale, dy / scale] as Point, toMeters: scale / from.units.toMeters };
  const { dxf, blockName } = joinDrawings(first.dxf, second.dxf, 1 / frame.toMeters, frame.origin);
  const blocks = from.blocks.map((block) => ({ ...block, name: blockName(block.name) }));
  const furniture = [
    ...(to.furnitureItems ?? []),
    ...(from.furnitureItems ?? []).map((piece) => pieceInDrawing(piece, frame)),
  ];
  const layers = {
    ...to,
    layers: withNew(to.layers, from.layers),
    blocks: withNew(to.blocks, blocks),
    rooms: [...to.rooms, ...from.rooms.map((room) => ({ ...room, position: toDrawing(room.position, frame) }))],
    ...(to.plan && from.plan && { plan: joined(to.plan, from.plan, frame) }),
  };
  return {
    dxf,
    interpretation: {
      // Walls that were found without layers are those of one drawing only.
      ...(!to.plan === !from.plan ? layers : interpretPlan(dxf, to.units)),
      ...((to.corrected || from.corrected) && { corrected: joined(standing(first), standing(second), frame) }),
      ...(furniture.length > 0 && { furnitureItems: furniture }),
      ...((to.overrides || from.overrides) && { overrides: withCorrections(to.overrides, from.overrides) }),
    },
  };
}

/** The plan as it was found in its drawing, and corrected. */
function standing({ dxf, interpretation }: Laid): ExplicitPlan {
  const { toMeters } = interpretation.units;
  const plan = drawnBase(analyzePlan({ id: "plan", dxf, interp: interpretation }), (p) => p);
  return inDrawingUnits(toExplicit(plan), { origin: [0, 0], toMeters });
}

function withNew<Named extends { name: string }>(list: readonly Named[], others: readonly Named[]): Named[] {
  const known = new Set(list.map(({ name }) => name));
  return [...list, ...others.filter(({ name }) => !known.has(name))];
}

/** Where the second drawing lies in the first one, and how many of its units one of the first has. */
type Frame = Parameters<typeof toDrawing>[1];

function joined(own: ExplicitPlan, plan: ExplicitPlan, frame: Frame): ExplicitPlan {
  const other = inDrawingUnits({ ...plan, stairs: plan.stairs ?? [] }, frame);
  return {
    ...own,
    walls: [...own.walls, ...other.walls],
    openings: [...own.openings, ...other.openings],
    stairs: [...(own.stairs ?? []), ...other.stairs],
  };
}

/** Corrections lie in the model, not in a drawing. */
function withCorrections(own = emptyOverrides(), other = emptyOverrides()): InterpretationOverrides {
  return {
    ...own,
    extraOpenings: [...own.extraOpenings, ...other.extraOpenings],
    removedOpenings: [...own.removedOpenings, ...other.removedOpenings],
    roomNames: [...own.roomNames, ...other.roomNames],
    openingKinds: [...(own.openingKinds ?? []), ...(other.openingKinds ?? [])],
  };
}
