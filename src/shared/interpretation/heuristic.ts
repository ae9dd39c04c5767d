import type { DxfModel, LayerInfo } from "../dxf/model";
import { cleanRoomName, isMeasure } from "../dxf/roomNames";
import { guessUnits } from "../dxf/units";
import { withoutAccents } from "../text/withoutAccents";
import { shownDrawing } from "./hiddenLayers";
import {
  COLUMN_RX,
  DOOR_RX,
  FIXT_RX,
  FURN_RX,
  GREEK_LAYER_KEYWORDS,
  KITCHEN_RX,
  LAYER_KEYWORDS,
  WARDROBE_RX,
  WINDOW_RX,
} from "./layerKeywords";
import type { BlockRole, LayerRole } from "./layerRoles";
import type { Interpretation, LayerAssignment, RoomLabel } from "./record";

/** What a drawing means as far as its names tell: the start for the user's and the AI's corrections. */
export function heuristicInterpretation(model: DxfModel): Interpretation {
  return {
    units: guessUnits(model),
    layers: layerRoles(model),
    blocks: Object.values(model.blocks)
      .filter((def) => def.insertCount > 0)
      .map(({ name }) => ({ name, role: heuristicBlockRole(name) })),
    rooms: roomLabels(model),
    wallThicknessHints: { exterior: 0.25, interior: 0.1 },
    buildingType: "unknown",
    storeysGuess: 1,
    questions: [],
    notes: "Ευρετική ερμηνεία (χωρίς AI) — έλεγξε τους ρόλους των layers.",
    source: "heuristic",
  };
}

function layerRoles({ layers, blocks }: DxfModel): LayerAssignment[] {
  const drawn = layers.filter((layer) => layer.total > 0);
  const assignments = drawn.map(assignmentOf);
  if (assignments.some(isWalls)) return assignments;
  const known = new Set(drawn.map(({ name }) => name));
  const inBlocks = layersOfPlans(blocks)
    .filter((name) => !known.has(name))
    .map((name) => assignmentOf({ name, counts: {} }));
  if (inBlocks.some(isWalls)) return [...assignments, ...inBlocks];
  // A plan has walls, whatever its layers are called: most of its lines are theirs.
  const walls = longestLayer(drawn);
  return assignments.map((assignment) =>
    assignment.name === walls?.name
      ? { name: assignment.name, role: "wall", confidence: 0.35, note: "μεγαλύτερο συνολικό μήκος γραμμών" }
      : assignment,
  );
}

const assignmentOf = ({ name, counts }: Pick<LayerInfo, "name" | "counts">): LayerAssignment => ({
  name,
  ...heuristicLayerRole(name, counts),
});

const isWalls = ({ role }: LayerAssignment): boolean => role === "wall" || role === "wall_partition";

/** The whole plan may be one block, an external drawing on a plot or in a frame: its layers hold nothing themselves. */
const layersOfPlans = (blocks: DxfModel["blocks"]): string[] => {
  const plans = Object.values(blocks).filter((def) => def.insertCount > 0 && def.entities.length >= SMALLEST_PLAN);
  return [...new Set(plans.flatMap((def) => def.layersUsed))];
};

/** Entities; symbols have fewer. */
const SMALLEST_PLAN = 30;

function longestLayer(layers: readonly LayerInfo[]): LayerInfo | undefined {
  let longest: LayerInfo | undefined;
  for (const layer of layers) {
    const { line = 0, polyline = 0 } = layer.counts;
    if (line + polyline > 4 && (!longest || layer.length > longest.length)) longest = layer;
  }
  return longest;
}

/** A layer's role by its name, else by what lies on it. */
export function heuristicLayerRole(name: string, counts: LayerInfo["counts"]): { role: LayerRole; confidence: number } {
  const lowered = ownName(name).toLowerCase();
  const plain = withoutAccents(lowered);
  for (const spelling of new Set([lowered, plain])) {
    for (const { role, confidence, pattern, except } of LAYER_KEYWORDS) {
      if (pattern.test(spelling) && !except?.test(spelling)) return { role, confidence };
    }
  }
  const greek = GREEK_LAYER_KEYWORDS.find(([, pattern]) => pattern.test(plain));
  if (greek) return { role: greek[0], confidence: 0.6 };
  const total = Object.values(counts).reduce((sum, count) => sum + count, 0) || 1;
  if ((counts.text ?? 0) / total > 0.8) return { role: "text", confidence: 0.5 };
  if ((counts.other ?? 0) / total > 0.8) return { role: "ignore", confidence: 0.4 };
  return { role: "ignore", confidence: lowered === "0" ? 0.3 : 0.2 };
}

/** In the order in which a block name is tested; the first match decides. */
const BLOCK_KEYWORDS: readonly [BlockRole, ...RegExp[]][] = [
  ["door", DOOR_RX],
  ["window", WINDOW_RX],
  ["column", COLUMN_RX],
  ["tree", /tree|δεντρ|plant|φυτ|shrub/i],
  ["fixture", FIXT_RX, /toilet|sink|basin|bath|shower|λουτρ|νιπτ|wc/i],
  ["furniture", FURN_RX, KITCHEN_RX, WARDROBE_RX, /bed|sofa|table|chair|desk|κρεβ|καναπ|τραπ|καρεκ/i],
  // Tested last, so that they take no name from the others.
  ["tree", /δενδρ|den[dt]r/],
  ["fixture", /λεκαν|lekan|μπανιερ|mpanier|ντουζ|ntouz|νεροχυτ|niptir/],
  ["furniture", /πολυθρ|polythr|ψυγει|πλυντ|krevat|kanape|trapez|karekl/],
];

export function heuristicBlockRole(name: string): BlockRole {
  const lowered = ownName(name).toLowerCase();
  for (const spelling of new Set([lowered, withoutAccents(lowered)])) {
    const found = BLOCK_KEYWORDS.find(([, ...patterns]) => patterns.some((pattern) => pattern.test(spelling)));
    if (found) return found[0];
  }
  return "other";
}

/**
 * The name without that of the external drawing it came with ("Overland$0$WALLS", "Overland|WALLS"), which says
 * nothing about the layer.
 */
export const ownName = (name: string) => name.replace(/^.*(\||\$\d+\$)/, "") || name;

const ROOM_WORD =
  /^(wc|bath|bed|living|kitchen|hall|office|store|κουζ|σαλ|καθ|υπν|μπαν|λουτρ|διαδρ|γραφ|αποθ|είσοδ|εισοδ|χωλ|τραπεζ|w\.c|υ[/.]δ|λουτ|κλιμ|βερ|μπαλκ|αίθ|αιθ|δωμ|room|lounge|dining|garage|γκαρ|laundry|πλυντ)/i;
const ONLY_NUMBERS = /^[\d.,\s%°±ØxX×-]+$/;
/** The same word means a stair and the drawing's scale: "ΚΛΙΜΑΚΑ 1:50". */
const SCALE = /1\s*:\s*\d/;
const LONGEST_LABEL = 30;
const MOST_ROOMS = 80;

function roomLabels(model: DxfModel): RoomLabel[] {
  return shownDrawing(model)
    .texts.filter(
      ({ text }) =>
        text.length <= LONGEST_LABEL &&
        ROOM_WORD.test(text) &&
        !ONLY_NUMBERS.test(text) &&
        !SCALE.test(text) &&
        !isMeasure(text),
    )
    .slice(0, MOST_ROOMS)
    .map(({ text, position }) => ({ name: cleanRoomName(text) || text, position }));
}
