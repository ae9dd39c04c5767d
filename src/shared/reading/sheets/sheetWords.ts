import type { Compass } from "../../geometry/compass";
import type { SheetKind } from "../../interpretation/sheetKinds";
import { withoutAccents } from "../../text/withoutAccents";
import { FOREIGN_KINDS, foreignStorey, isForeignTypical, isForeignUpper } from "./foreignTitles";

/** "F I R S T   F L O O R": the widest of the blanks part words. */
const SPACED_OUT = /(?<!\p{L})\p{L}(?:\s+\p{L}){3,}(?!\p{L})/gu;

function closedUp(spaced: string): string {
  const blanks = (spaced.match(/\s+/g) ?? []).map(({ length }) => length);
  const widest = Math.max(...blanks);
  const isOneWord = widest === Math.min(...blanks);
  return spaced.replace(/\s+/g, ({ length }) => (length < widest || isOneWord ? "" : " "));
}

/** A text as titles are compared: capitals without accents, with single blanks for all that parts words. */
export const foldText = (text: string): string =>
  withoutAccents(text)
    .replace(SPACED_OUT, closedUp)
    .toUpperCase()
    .replace(/[_.-]+/g, " ")
    .replace(/\s+/g, " ")
    .trim();

/** A site plan and a roof plan are plans too, so they come before these. */
const KIND_RX: readonly (readonly [keyof typeof FOREIGN_KINDS, RegExp])[] = [
  [
    "structural",
    /ΞΥΛΟΤΥΠ|ΘΕΜΕΛΙ|ΟΠΛΙΣΜ|ΣΤΑΤΙΚ|FOUNDATION|FORMWORK|REINFORC|XYLOTYP|THEMEL|(?:BEAM|COLUMN|FOOTING|PILE|SLAB)S? (?:LAYOUT|PLAN|SCHEDULE|CAP)|STRUCTURAL (?:PLAN|LAYOUT|DRAWING)|\bSTRUCTURE$/,
  ],
  ["detail", /ΛΕΠΤΟΜΕΡ|DETAIL|LEPTOMER|\bDIAGRAM\b|STAIR(?:S|CASE)? PLAN/],
  [
    "site",
    /ΤΟΠΟΓΡΑΦ|ΔΙΑΓΡΑΜΜΑ (?:ΚΑΛΥΨ|ΔΟΜΗΣ)|ΚΑΛΥΨΗΣ|ΟΙΚΟΠΕΔ|ΓΗΠΕΔ|(?:SITE|MASTER) ?PLAN|(?:LOCATION|LOCALITY|SITUATION) PLAN|(?<!\b(?:AT|ON|TO) )\bSITE\b|TOPO|SURVEY|KAL[YI]PS|OIKOPED/,
  ],
  ["roofplan", /ΚΑΤΟΨΗ (?:ΤΗΣ )?ΣΤΕΓ|ΚΑΤΟΨΗ (?:ΤΟΥ )?ΔΩΜΑΤ(?!Ι)|ROOF (?:FLOOR )?PLAN|ROOF ?TOP|KATOPSI (?:STEG|DOMAT)/],
  ["plan", /ΚΑΤΟΨ|FLOOR ?PLAN|(?<!\b(?:IN|ON|PER|SEE) )\bPLAN\b|KATOPS|GRUNDRISS/],
  ["section", /(?<![Α-Ω])ΤΟΜ(?:Η|ΕΣ|ΗΣ)(?![Α-Ω])|SECTION(?! ?: ?[A-Z]$)|\bTOM(?:I|H|ES)\b|SCHNITT/],
  [
    "elevation",
    /(?<![Α-Ω])ΟΨ(?:Η|ΕΙΣ|ΗΣ)(?![Α-Ω])|ΠΡΟΣΟΨ|ELEVATION|FACADE|(?:FRONT|REAR|SIDE|NORTH|SOUTH|EAST|WEST) VIEW|\bOPS(?:I|H|EIS)\b|ANSICHT/,
  ],
];

/** What a title says that its drawing is. */
export function kindFromText(text: string): SheetKind | null {
  const folded = foldText(text);
  return KIND_RX.find(([kind, rx]) => rx.test(folded) || FOREIGN_KINDS[kind].test(folded))?.[0] ?? null;
}

/** The sides of the compass; those between two of them have both words, or two letters. */
const SIDE_RX: readonly (readonly [Compass, RegExp])[] = [
  ["NE", /ΒΟΡΕΙΟ ?-?ΑΝΑΤΟΛ|(?<![Α-Ω])Β ?Α(?![Α-Ω])|NORTH ?EAST|[BV]OREIO ?ANATOL/],
  ["NW", /ΒΟΡΕΙΟ ?-?ΔΥΤ|(?<![Α-Ω])Β ?Δ(?![Α-Ω])|NORTH ?WEST|[BV]OREIO ?D[YI]T/],
  ["SE", /ΝΟΤΙΟ ?-?ΑΝΑΤΟΛ|(?<![Α-Ω])Ν ?Α(?![Α-Ω])|SOUTH ?EAST|NOTIO ?ANATOL/],
  ["SW", /ΝΟΤΙΟ ?-?ΔΥΤ|(?<![Α-Ω])Ν ?Δ(?![Α-Ω])|SOUTH ?WEST|NOTIO ?D[YI]T/],
  ["N", /ΒΟΡ(?:ΕΙΑ|ΙΝ|ΕΙΝ)|NORTH|[BV]OR(?:EIA|IN)/],
  ["S", /ΝΟΤΙ(?:Α|ΝΗ)|SOUTH|NOTIA/],
  ["E", /ΑΝΑΤΟΛ|\bEAST|ANATOL/],
  ["W", /ΔΥΤΙΚ|\bWEST|D[YI]TIK/],
];

/** The side of the house that the title of an elevation names; null where it names none, or several. */
export function sideFromText(text: string): Compass | null {
  let folded = foldText(text);
  const named = SIDE_RX.filter(([, rx]) => {
    const isNamed = rx.test(folded);
    folded = folded.replace(rx, " ");
    return isNamed;
  });
  return named.length === 1 ? named[0][0] : null;
}

/** A mark behind a letter that stands for a number. */
const MARK = "['΄’`´]";
/** Other storeys that are named before the last one. */
const OTHERS = `(?:(?:ΣΤ|[Α-Ι]|\\d{1,2})${MARK}?[ ,&+]+)*`;

/** The name of a storey with its number before it or behind it: as a Greek letter, in digits or as a word. */
function numbered(storey: string, letter: string, digit: number, word: string): string {
  const before = `(?<![Α-Ω])${letter}${MARK}? ?${storey}|\\b${digit}(?:ΟΣ|ΟΥ|Ο)? ?${storey}|${word}[Α-Ω]* ${storey}`;
  return `${before}|${storey}[Α-Ω]* \\(?${OTHERS}(?:${letter}(?:${MARK}|(?=\\)|$))|${digit}(?=\\)|$))`;
}

/** The Greek letter of each ordinal from the first up, how its word begins, the English word, the letter in Latin. */
const ORDINALS = [
  ["Α", "ΠΡΩΤ", "FIRST", "A"],
  ["Β", "ΔΕΥΤΕΡ", "SECOND", "B"],
  ["Γ", "ΤΡΙΤ", "THIRD", "G"],
  ["Δ", "ΤΕΤΑΡΤ", "FOURTH", ""],
  ["Ε", "ΠΕΜΠΤ", "FIFTH", ""],
  ["ΣΤ", "ΕΚΤ", "SIXTH", ""],
  ["Ζ", "ΕΒΔΟΜ", "SEVENTH", ""],
  ["Η", "ΟΓΔΟ", "EIGHTH", ""],
  ["Θ", "ΕΝΑΤ", "NINTH", ""],
  // Without its mark it is a Roman one.
  [`Ι(?=${MARK})`, "ΔΕΚΑΤ", "TENTH", ""],
] as const;

const UPPER = ORDINALS.map(([letter, greek, english, latin], i): [number, RegExp] => {
  const digit = i + 1;
  const named = latin ? `${latin}|${digit}` : `${digit}`;
  const forms = [
    // A ceiling is no storey.
    numbered("ΟΡΟΦ(?!Η)", letter, digit, greek),
    `${english} FLOOR|\\b${digit}(?:ST|ND|RD|TH)\\b`,
    `\\b(?:${latin ? `${latin}|` : ""}${digit}OS) ?OROF|OROFO[SU] ?(?:${named})\\b`,
  ];
  return [digit, new RegExp(forms.join("|"))];
});

const LOWER = ORDINALS.slice(1, 4).map(([letter, greek, english], i): [number, RegExp] => {
  const forms = [numbered("ΥΠΟΓΕΙ", letter, i + 2, greek), `${english} BASEMENT|BASEMENT ${i + 2}\\b`];
  return [-(i + 2), new RegExp(forms.join("|"))];
});

/** A plan for several storeys has the number of the highest: it serves those below, too. */
const ORD: readonly (readonly [number, RegExp])[] = [
  ...LOWER,
  [-1, /ΥΠΟΓΕΙ|BASEMENT|YPOGEI|KELLER|LOWER (?:FLOOR|LEVEL)/],
  [
    0,
    /ΙΣΟΓΕΙ|ΠΥΛΩΤ|PILOTI|\bGROUND(?!ING| (?:ROD|WIRE|WELL|CABLE|BAR|BEAM))|\bGRAND FLOOR|ISOGEI|\bEG\b|MAIN (?:FLOOR|LEVEL)/,
  ],
  ...UPPER.toReversed(),
];

/** An upper floor without a number of its own; one with a higher number than those above is none of these. */
const UPPER_RX =
  /ΤΥΠΙΚ[Α-Ω]* ΟΡΟΦ|(?:TYPICAL|UPPER) FLOOR|(?<![Α-Ω])(?<!(?:\d+(?:ΟΣ|ΟΥ)?|(?<![Α-Ω])[Α-Ω]{1,3}['΄’`´]) ?)ΟΡΟΦΟΥ(?![Α-Ω])|\bOROFO[US]\b/;

const OFTEN_MISSPELT = ["BASEMENT", "GROUND", "FIRST", "SECOND", "ΥΠΟΓΕΙΟ", "ΥΠΟΓΕΙΟΥ", "ΙΣΟΓΕΙΟ", "ΙΣΟΓΕΙΟΥ"];

/** Whether a word has a letter too many or too few, or two in each other's place. A wrong letter makes another word. */
function isSlip(word: string, right: string): boolean {
  if (word[0] !== right[0] || Math.abs(word.length - right.length) > 1) return false;
  let from = 0;
  while (from < right.length && word[from] === right[from]) from++;
  let rest = 0;
  while (rest < right.length - from && word.at(-1 - rest) === right.at(-1 - rest)) rest++;
  const [typed, meant] = [word, right].map((text) => text.slice(from, text.length - rest));
  return typed.length + meant.length === 1 || (meant.length === 2 && typed === meant[1] + meant[0]);
}

/** The storey that a title names, 0 the ground floor. */
export function storeyFromText(text: string): number | null {
  const folded = foldText(text).replace(
    /\p{L}+/gu,
    (word) => OFTEN_MISSPELT.find((right) => isSlip(word, right)) ?? word,
  );
  return numberedStorey(folded) ?? (UPPER_RX.test(folded) || isForeignUpper(folded) ? 1 : null);
}

const numberedStorey = (folded: string): number | null =>
  ORD.find(([, rx]) => rx.test(folded))?.[0] ?? foreignStorey(folded);

/** Whether a title counts its storey as the English do, or the Americans, whose first floor is the ground floor. */
export const countsInEnglish = (title: string): boolean =>
  /\b(?:[A-Z]+(?:ST|ND|RD|TH)|\d+(?:ST|ND|RD|TH)) (?:FLOOR|STOR)/.test(foldText(title));

const EXISTING = /(?:EXISTING|AS[- ]BUILT|ΥΦΙΣΤΑΜΕΝ|ΥΠΑΡΧΟΥΣ)\p{L}*/u;
const PROPOSED = /(?:PROPOSED|ΠΡΟΤΕΙΝΟΜΕΝ|ΠΡΟΤΑΣΗ)\p{L}*/u;

/** Whether a title speaks of the house as it stands, or as it shall be; null for most. */
export function designOf(title: string): "existing" | "proposed" | null {
  const folded = foldText(title);
  if (PROPOSED.test(folded)) return "proposed";
  return EXISTING.test(folded) ? "existing" : null;
}

/** The words of a title without those that tell its design: "FLOOR PLAN" of "Existing floor plan". */
export const beyondDesign = (title: string): string =>
  (
    foldText(title)
      .replace(PROPOSED, "")
      .replace(EXISTING, "")
      .match(/[\p{L}\d]+/gu) ?? []
  ).join(" ");

/** Whether a plan serves several storeys without saying which. */
export function isTypicalStorey(title: string): boolean {
  const folded = foldText(title);
  return (/ΤΥΠΙΚ|TYPICAL/.test(folded) || isForeignTypical(folded)) && numberedStorey(folded) === null;
}

/** The roof that a roof plan is called after: «δώμα» or «στέγη». */
export function roofFromText(text: string): "flat" | "gable" | undefined {
  const folded = foldText(text);
  if (/ΣΤΕΓ|STEG/.test(folded)) return "gable";
  return /ΔΩΜΑ|DOMA/.test(folded) ? "flat" : undefined;
}

/** Words beside a storey's name that make it a height in an elevation or a section. */
const HEIGHT_RX = /ΣΤΑΘΜ|LEVEL|LVL|LINE|ΕΔΑΦ/;

/** Whether a title is no more than a storey's name, which is how many plans are titled. */
export function namesStorey(text: string): boolean {
  const folded = foldText(text);
  // "12 x 9 m first floor (front)"
  const words = folded.replace(/\([^)]*\)/g, "").match(/\p{L}{2,}/gu) ?? [];
  const isShort = words.length <= 3;
  return isShort && !HEIGHT_RX.test(folded) && kindFromText(text) === null && storeyFromText(text) !== null;
}

const TRADE_RX =
  /ΗΛΕΚΤΡ|ΥΔΡΑΥΛ|ΥΔΡΕΥΣ|ΑΠΟΧΕΤ|ΘΕΡΜΑΝΣ|ΚΛΙΜΑΤΙΣ|ΑΕΡΙΣΜ|ΦΩΤΙΣΜ|ΠΥΡ(?:ΟΣΒΕΣ|ΑΣΦΑΛ|ΟΠΡΟΣΤ)|ΚΑΘΑΙΡΕΣ|ELE(?:CT|KT|TT?)RI|LIGHTING|PLUMBING|DRAINAGE|MECHANICAL|HVAC|CEILING|FRAMING|BRACING|DEMOLITION/;

/** Whether a title or a layer names a trade whose drawings show the architect's plan once more. */
export const isForTrade = (text: string): boolean => TRADE_RX.test(foldText(text));

const TITLEBLOCK_RX =
  /ΜΕΛΕΤΗΤ|ΕΡΓΟΔΟΤ|ΙΔΙΟΚΤΗΤ|ΥΠΟΓΡΑΦ|ΣΦΡΑΓΙΔ|ΚΛΙΜΑΚ(?:Α|ΕΣ) ?:|ΑΡ(?:ΙΘΜΟΣ)? ?ΣΧΕΔ|ΗΜΕΡΟΜΗΝ|ΧΡΟΝΟΣ ΜΕΛΕΤ|(?:ΘΕΜΑ|ΕΡΓΟ|ΘΕΣΗ) ?:|ΣΧΕΔΙΑΣ|ΕΛΕΓΧΟΣ|ΤΕΧΝΙΚΟ ΓΡΑΦΕΙΟ|DRAWN|CHECKED|SCALE ?:|DRAWING NO|PROJECT ?:|CLIENT|DATE ?:|REVISION|SHEET NO/;

/** Whether a text is a field of a title block. */
export const isTitleBlockField = (text: string): boolean => TITLEBLOCK_RX.test(foldText(text));

/** The Greek genitive of each kind, for reasons. */
export const FOLDER_KIND_WORD: Readonly<Record<SheetKind, string>> = {
  plan: "κάτοψης",
  elevation: "όψης",
  section: "τομής",
  site: "οικοπέδου / κάλυψης",
  roofplan: "στέγης",
  structural: "στατικών",
  detail: "λεπτομέρειας",
  other: "άλλου σχεδίου",
};

/** Whether a drawing of that kind is used unless the user says otherwise. */
export const DEFAULT_USE: Readonly<Record<SheetKind, boolean>> = {
  plan: true,
  elevation: true,
  section: true,
  site: true,
  roofplan: false,
  structural: false,
  detail: false,
  other: false,
};
