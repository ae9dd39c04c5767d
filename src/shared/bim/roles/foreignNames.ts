import { heuristicLayerRole, ownName } from "../../interpretation/heuristic";
import type { BlockRole, LayerRole } from "../../interpretation/layerRoles";
import { withoutAccents } from "../../text/withoutAccents";

/**
 * What layers are called in further languages: Portuguese, Spanish, Italian, Turkish, the Slavic and Nordic ones, Dutch,
 * Chinese and Japanese; and walls in one word with their place or stone. Asked only where no other keyword matches.
 */
const FURTHER_NAMES: readonly (readonly [LayerRole, RegExp])[] = [
  ["axis", /(^|[^a-z])(aks|eixo|eje|assi|osi|zhou|zhuwang)|轴|通り芯/],
  [
    "wall",
    /(block|brick|stone|inner|outer|main)wall|duvar|alvenar|tabiq|(^|[^a-z])(alv(?![a-z])|muro|muri|parete|muur|vegg|vagg|sein|sten[ay]|scian|zid)|стен|墙|壁/,
  ],
  ["door", /(^|[^a-z])(kapi|port[ei]|deur|dorr?|drzwi|dver|vrata)|двер|门|ドア/],
  [
    "window",
    /opening|ανοιγμα|anoigma|pencere|esquadr|janela|caixilh|finestr|infiss|serrament|(^|[^a-z])(raam|okn|vindu|fonst|prozor|glas|cristal|crystal|vidr|vetr|verre)|окн|窗/,
  ],
  ["column", /kolon|colonn|pilast|колон|柱/],
  ["stair", /merdiven|escad|scal[ae]|trap|schod|лестн|楼梯|階段/],
  ["furniture", /arred|mobil|(^|[^a-z])mob(?![a-z])|меб|家具/],
  ["fixture", /louca|lou[cç]a|sanitari|сантех|洁具/],
  ["text", /(^|[^a-z])(texto|testo|numera[zc]|metin|mahal|yazi|napis)|текст|文字/],
  ["dimension", /(^|[^a-z])(quot[ae]|olcu|maat|kot[ay])|размер|标注|寸法/],
];

/** Words that hold another word's keyword: a drawing is no window, an indoor plant no door. */
const FALSE_FRIENDS = /drawing|winding|twin|indoor|outdoor|texture/g;
const PLACE = /interior|exterior|inside|outside/g;
const WALLS: readonly LayerRole[] = ["wall", "wall_partition"];

/** A layer's role by its name where the keywords mislead or say nothing; null where they stand. */
export function betterLayerRole(name: string, role: LayerRole, confidence: number): LayerRole | null {
  const plain = withoutAccents(ownName(name).toLowerCase()).replaceAll("ı", "i");
  if (confidence > 0.4) {
    const rest = plain.replace(FALSE_FRIENDS, " ");
    // What a thing is beats where it is: interior fixtures are no inner walls.
    const thing = heuristicLayerRole(WALLS.includes(role) ? rest.replace(PLACE, " ") : rest, {});
    if (thing.confidence <= 0.4) return rest === plain ? null : "ignore";
    return thing.role === role || WALLS.includes(thing.role) ? null : thing.role;
  }
  return FURTHER_NAMES.find(([, pattern]) => pattern.test(plain))?.[0] ?? null;
}

const HAS_DOORS = /fridge|refriger|wardrobe|cabinet|closet|cupboard|locker|oven|(^|[^a-z])(car|bed|sofa)([^a-z]|$)/;

export const betterBlockRole = (name: string, role: BlockRole): BlockRole =>
  (role === "door" || role === "window") && HAS_DOORS.test(name.toLowerCase()) ? "furniture" : role;
