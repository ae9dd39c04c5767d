/*
 * Ties the furniture kinds of the shared vocabulary to the words the model is told and to the
 * check of what it sends back. FURNITURE_KINDS and FURNITURE_HELP go into the question, while
 * placedIn turns one entry of the answer into a piece or into null.
 */
import type { PlacedFurniture } from "../../shared/ai/planReading";
import { KIND_OF, type NamedKind } from "../../shared/reading/furniture/vocabulary";
import { type Fields, numberIn, pointIn, textIn } from "./clean";

export const FURNITURE_KINDS: readonly NamedKind[] = [...KIND_OF.values()];

/** What each kind covers, as the assistant is told. */
const COVERS: Readonly<Record<NamedKind, string>> = {
  bed: "bed",
  nightstand: "nightstand",
  sofa: "sofa",
  armchair: "armchair",
  chair: "chair",
  stool: "stool",
  table: "dining table or any rectangular table",
  round_table: "round table",
  coffee_table: "low table beside a sofa",
  desk: "desk",
  wardrobe: "closet, drawn with hangers or doors",
  shelf: "bookcase, sideboard, chest of drawers, cabinet",
  tv_unit: "television unit",
  kitchen: "a run of kitchen counter with its sink and hob",
  fridge: "refrigerator",
  appliance: "washing machine, dishwasher, oven, boiler",
  wc: "toilet",
  basin: "washbasin, vanity",
  bath: "bath",
  shower: "shower",
  rug: "rug",
  plant: "potted plant, shrub, planter",
};

export const FURNITURE_HELP = FURNITURE_KINDS.map((kind) => `"${kind}": ${COVERS[kind]}`).join("; ");

/** A piece that the assistant placed. Lengths are metres; what is smaller or larger is no furniture. */
export function placedIn({ kind, x, y, w, d, angleDeg }: Fields): PlacedFurniture | null {
  const known = KIND_OF.get(textIn(kind));
  const [center, size] = [pointIn(x, y), pointIn(w, d)];
  if (!known || !center || !size) return null;
  const [along, across] = size;
  // The limits themselves are refused: a piece 0.15 m along falls out, one of 0.16 by 0.11 stays.
  // Zero and negative sizes fail here too.
  if (along <= 0.15 || along >= 6 || across <= 0.1 || across >= 6) return null;
  // A piece without a usable angle is kept and taken as unrotated.
  return { kind: known, center, size, angleDeg: numberIn(angleDeg) ?? 0 };
}
