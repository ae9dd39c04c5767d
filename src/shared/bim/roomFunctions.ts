import { wordsOf } from "../text/words";

/** What a room is for, told by its name: typed by the user or read from a drawing. */
export type RoomFunction = keyof typeof ROOM_FUNCTION_EN;

export function roomFunctionOf(name: string | undefined): RoomFunction {
  const known = greekOrEnglishFunction(name);
  if (known !== "other") return known;
  const words = wordsOf(name ?? "").replaceAll("ı", "i");
  return FURTHER_ROOMS.find(([, pattern]) => pattern.test(words))?.[0] ?? "other";
}

export function greekOrEnglishFunction(name: string | undefined): RoomFunction {
  // Names from some systems carry their accents as separate characters, and "BED_1" is a bed and its number.
  const text = (name ?? "").normalize("NFC").replaceAll("_", " ");
  const bathOfBedroom = BATHS.some(([, pattern]) => pattern.test(text)) && !BEDROOM_WORD.test(text);
  for (const [roomFunction, pattern] of ROOM_RX) {
    if (bathOfBedroom && BEDROOM_OWNERS.has(roomFunction)) continue;
    if (pattern.test(text)) return roomFunction;
  }
  return "other";
}

/** Written in its shaft, or in front of it, in the lobby; "LIFT LOBBY" names the lobby itself. */
export const isLift = (name: string): boolean =>
  /^(lift|elev(ator|ador)?|(ascens|ανελκ|ασανσ)\p{L}*)\P{L}*$/iu.test(name);
/** Square metres, with the walls. */
export const LARGEST_LIFT = 12;

/** What an image of the room must show, and must not. */
export const roomFunctionHint = (roomFunction: RoomFunction): string => HINTS[roomFunction];

// «WC ΞΕΝΩΝ» and "Master bathroom" name whose bath it is, not a bedroom.
const BEDROOM_OWNERS: ReadonlySet<RoomFunction> = new Set(["master-bedroom", "kids-bedroom", "guest-bedroom"]);
const BEDROOM_WORD = /υπνοδ|υ\/δ|δωμ|bed/i;

/**
 * Tried in this order. Labels traced from drawings are capitals without accents; the flag i without u folds
 * Greek letters too, and \b knows ASCII words only.
 */
export const ROOM_RX: readonly (readonly [RoomFunction, RegExp])[] = [
  [
    "living-kitchen",
    /(καθιστ|σαλ[οό]ν|living|lounge).{0,14}?(κουζ|kitchen)|(κουζ|kitchen).{0,14}?(καθιστ|σαλ[οό]ν|living|lounge)|open[- ]?plan|ενια[ίι]ος/i,
  ],
  ["master-bedroom", /master|κ[υύ]ρι[οω][^a-zα-ω]{0,3}(υπνοδ|υ\/δ|δωμ)|γονικ|συζυγ/i],
  ["kids-bedroom", /παιδικ|kids?\b|children|nursery|βρεφ/i],
  ["guest-bedroom", /ξεν[ωώ]ν|guest/i],
  ["bedroom", /υπνοδωμ|υ\/δ|(?:^|[^α-ωa-z])υπν|bedroom|\bbed ?\d*\b|\bbr ?\d\b|κρεβατοκ|δωμ[αά]τιο/i],
  ["dining", /τραπεζαρ|dinn?ing|εστιατ/i],
  ["kitchen", /κουζ[ιί]ν|kitchen|μαγειρ/i],
  ["living", /σαλ[οό]ν|καθιστ|living|lounge|(?:^|[^α-ωa-z])σ[αά]λα(?![α-ωa-z])|family room|drawing(?= room|\s*$)/i],
  ["wc", /\bwc\d?\b|w[./]c\.?|τουαλ|toilet|lavatory|powder|wash ?room/i],
  ["bathroom", /μπ[αά]νι|λουτρ|\bbath|shower|ντουζ|ensuite|en-suite|\bt ?& ?b\b/i],
  ["office", /γραφε[ιί]|office|study|μελ[εέ]τ|εργασ/i],
  ["laundry", /πλυντ|laundry|πλυσταρ|σιδερ/i],
  ["closet", /ντουλ[αά]π|closet|wardrobe|dressing|βεστι|walk-in|\bw\.?i\.?c\b|ιματιοθ/i],
  ["storage", /αποθ[ηή]κ|storage|store\b|pantry|κελ[αά]ρι|απoθ/i],
  ["garage", /γκαρ[αά]ζ|garage|στ[αά]θμευσ|parking|carport/i],
  ["stair", /κλιμακ|σκ[αά]λ|stair/i],
  ["hall", /(?:^|[^α-ωa-z])χ[ωο]λ(?![α-ωa-z])|\bhall\b|ε[ιί]σοδ|entrance|entry|lobby|foyer|προθ[αά]λαμ/i],
  ["corridor", /δι[αά]δρ|corridor|hallway|passage|ανοιχτ[όο]ς δι/i],
  [
    "veranda",
    /βερ[αά]ντ|εξ[ωώ]στ|μπαλκ|terrace|balcon|vera?nda|porch|α[ιί]θρι|patio|στο[αά]|π[εέ]ργκολ|pergol|ταρ[αά]τσ/i,
  ],
  ["utility", /λεβητ|boiler|μηχανοστ|γενν[ηή]τρ|plant room|τεχνικ|utility|η\/μ|generator|transformer/i],
  ["basement", /υπ[οό]γει|basement|cellar/i],
];

/**
 * The same in further languages: Portuguese, Spanish, Italian, French, German, Dutch, Turkish, the Slavic and Nordic ones, and
 * Chinese. Tried on the words of a name, and only where the patterns above say nothing.
 */
const FURTHER_ROOMS: readonly (readonly [RoomFunction, RegExp])[] = [
  [
    "bathroom",
    /banheir|\b(bano|banho|bagno|salle de bains?|banyo)\b|badezimmer|badkamer|badevær|\bbad(rum)?\b|lazienk|ванн|санузел|浴室|卫/,
  ],
  ["wc", /lavabo|sanitari|туалет|tuvalet|厕/],
  ["dining", /jantar|comedor|pranzo|salle a manger|esszimmer|eetkamer|spise|jadaln|столов|yemek|餐厅/],
  ["kitchen", /cozinha|cocina|cucina|cuisine|kuche|keuken|k[oø]kken|kjøkken|\bkok\b|kuchni|кухн|mutfak|厨/],
  [
    "bedroom",
    /quarto|\bsuite\b|dormitori|recamara|habitacion|\bcamer[ae]\b|chambre|schlaf|slaapkamer|sove|sovrum|sypialn|спальн|детск|yatak|卧/,
  ],
  ["living", /\bsala\b|salon|salotto|soggiorno|sejour|wohnz|woonkamer|\bstue\b|vardagsrum|гостин|oturma|客厅/],
  ["office", /escritorio|\bstudio\b|\bbureau\b|\bburo\b|kontor|кабинет|\bofis\b|办公/],
  ["laundry", /lavander|area de servi|buanderie|waschk|vaskerum|прачечн|洗衣/],
  ["closet", /guarda ?roup|vestidor|spogliatoio|ankleide|garderob|гардероб|衣帽/],
  ["storage", /despensa|deposito|ripostiglio|abstell|berging|\blager\b|кладов|\bdepo(su)?\b|仓库|库房/],
  ["garage", /garag|estacionamento|cochera|гараж|车库/],
  ["stair", /escada|escalera|\bscal[ae]\b|escalier|treppe|лестни|merdiven|楼梯/],
  ["corridor", /corredor|pasillo|corridoio|couloir|\bflur\b|\bgang\b|korytarz|коридор|koridor|走廊|走道/],
  ["hall", /ingresso|vestibul|entree|\bdiele\b|прихож|\bgiris\b|门厅|电梯厅/],
  ["veranda", /varanda|sacada|balkon|terraz|балкон|терраса|阳台/],
];

const BATHS = ROOM_RX.filter(([roomFunction]) => roomFunction === "wc" || roomFunction === "bathroom");

export const ROOM_FUNCTION_EN = {
  living: "living room",
  kitchen: "kitchen",
  "living-kitchen": "open-plan living room with kitchen",
  dining: "dining room",
  bedroom: "bedroom",
  "master-bedroom": "master bedroom",
  "kids-bedroom": "children's bedroom",
  "guest-bedroom": "guest bedroom",
  bathroom: "bathroom",
  wc: "WC / toilet",
  hall: "entrance hall",
  corridor: "corridor",
  office: "home office / study",
  storage: "storage room",
  laundry: "laundry room",
  garage: "garage",
  stair: "staircase",
  veranda: "veranda / covered terrace",
  utility: "utility / plant room",
  basement: "basement",
  closet: "walk-in closet",
  other: "room (function not stated by its name)",
} as const;

export const ROOM_FUNCTION_GR: Readonly<Record<RoomFunction, string>> = {
  living: "σαλόνι / καθιστικό",
  kitchen: "κουζίνα",
  "living-kitchen": "ενιαίο καθιστικό–κουζίνα",
  dining: "τραπεζαρία",
  bedroom: "υπνοδωμάτιο",
  "master-bedroom": "κύριο υπνοδωμάτιο",
  "kids-bedroom": "παιδικό δωμάτιο",
  "guest-bedroom": "ξενώνας",
  bathroom: "μπάνιο",
  wc: "WC",
  hall: "είσοδος / χωλ",
  corridor: "διάδρομος",
  office: "γραφείο",
  storage: "αποθήκη",
  laundry: "πλυντήριο",
  garage: "γκαράζ",
  stair: "κλιμακοστάσιο",
  veranda: "βεράντα / εξώστης",
  utility: "λεβητοστάσιο / Η-Μ",
  basement: "υπόγειο",
  closet: "βεστιάριο",
  other: "χώρος",
};

const BEDROOM =
  "a bed is the main piece (double bed unless the notes say otherwise), with bedside tables, a wardrobe or closet, soft textiles — never a sofa set, dining table or kitchen";
const STORAGE = "shelving / wardrobes — no living furniture";

const HINTS: Readonly<Record<RoomFunction, string>> = {
  living: "sofa, coffee table, armchairs, TV or bookshelf, rug — never a bed",
  kitchen: "kitchen cabinets, worktop, hob/hood, sink, fridge, possibly a small table — never a bed or sofa",
  "living-kitchen":
    "one continuous space: a kitchen run with counter and appliances on one side and a sofa/dining area on the other — never two rooms",
  dining: "dining table with chairs, sideboard, pendant light",
  bedroom: BEDROOM,
  "master-bedroom": BEDROOM,
  "kids-bedroom": "a single or bunk bed, desk, playful but tasteful décor — never an adult living room",
  "guest-bedroom": BEDROOM,
  bathroom: "bathroom fixtures (basin, WC, shower or bath), tiles, mirror — never furniture of a living room",
  wc: "a small toilet: WC, basin, mirror, tiles",
  hall: "entrance: console or bench, coat hooks, mirror, the front door",
  corridor: "a circulation space: doors to rooms, artwork, lighting, a runner rug — no large furniture",
  office: "desk, office chair, shelves/bookcase",
  storage: STORAGE,
  laundry: "washing machine, dryer, sink, shelving",
  garage: "a garage: concrete/paved floor, a car, storage shelving",
  stair: "the staircase itself with its railing",
  veranda: "outdoor furniture, railing/pergola, the view beyond",
  utility: "technical equipment (boiler, meters), bare finishes",
  basement: "basement: few or no windows, storage or secondary use",
  closet: STORAGE,
  other: "furnish according to the name and the user notes",
};
