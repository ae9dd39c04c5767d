import type { SheetKind } from "../../interpretation/sheetKinds";
import { withoutAccents } from "../../text/withoutAccents";

/** A text as titles are compared: capitals without accents, with single blanks for all that parts words. */
export const foldText = (text: string): string =>
  withoutAccents(text)
    .toUpperCase()
    .replace(/[_.-]+/g, " ")
    .replace(/\s+/g, " ")
    .trim();

/** A site plan and a roof plan are plans too, so they come before these. */
const KIND_RX: readonly (readonly [SheetKind, RegExp])[] = [
  ["structural", /ΞΥΛΟΤΥΠ|ΘΕΜΕΛΙ|ΟΠΛΙΣΜ|ΣΤΑΤΙΚ|FOUNDATION|FORMWORK|REINFORC|XYLOTYP|THEMEL/],
  ["detail", /ΛΕΠΤΟΜΕΡ|DETAIL|LEPTOMER/],
  [
    "site",
    /ΤΟΠΟΓΡΑΦ|ΔΙΑΓΡΑΜΜΑ (?:ΚΑΛΥΨ|ΔΟΜΗΣ)|ΚΑΛΥΨΗΣ|ΟΙΚΟΠΕΔ|ΓΗΠΕΔ|SITE ?PLAN|LOCATION PLAN|\bSITE\b|TOPO|SURVEY|KAL[YI]PS|OIKOPED/,
  ],
  ["roofplan", /ΚΑΤΟΨΗ (?:ΤΗΣ )?ΣΤΕΓ|ΚΑΤΟΨΗ (?:ΤΟΥ )?ΔΩΜΑΤ(?!Ι)|ROOF PLAN|KATOPSI (?:STEG|DOMAT)/],
  ["plan", /ΚΑΤΟΨ|FLOOR ?PLAN|\bPLAN\b|KATOPS|GRUNDRISS/],
  ["section", /(?<![Α-Ω])ΤΟΜ(?:Η|ΕΣ|ΗΣ)(?![Α-Ω])|SECTION|\bTOM(?:I|H|ES)\b|SCHNITT/],
  ["elevation", /(?<![Α-Ω])ΟΨ(?:Η|ΕΙΣ|ΗΣ)(?![Α-Ω])|ΠΡΟΣΟΨ|ELEVATION|FACADE|\bOPS(?:I|H|EIS)\b|ANSICHT/],
];

/** What a title says that its drawing is. */
export function kindFromText(text: string): SheetKind | null {
  const folded = foldText(text);
  return KIND_RX.find(([, rx]) => rx.test(folded))?.[0] ?? null;
}

/** The forms of an ordinal: Greek letter, digit, Greek word, English words, and Greek in Latin letters. */
function ordinal(letter: string, digit: number, greek: string, english: string, latin: string): RegExp {
  const named = latin ? `${latin}|${digit}` : `${digit}`;
  const start = latin ? `\\b${latin} ?OROF|` : "";
  return new RegExp(
    `(?<![Α-Ω])${letter}['΄’\`´]? ?ΟΡΟΦ|\\b${digit}(?:ΟΣ|ΟΥ)? ?ΟΡΟΦ|${greek}|${english}|` +
      `${start}\\b${digit}OS ?OROF|OROFO[SU] ?(?:${named})\\b`,
  );
}

const ORD: readonly (readonly [number, RegExp])[] = [
  [-1, /ΥΠΟΓΕΙ|BASEMENT|YPOGEI|KELLER/],
  [0, /ΙΣΟΓΕΙ|ΠΥΛΩΤ|PILOTI|GROUND|ISOGEI|\bEG\b/],
  [1, ordinal("Α", 1, "ΠΡΩΤ[Α-Ω]* ΟΡΟΦ", "FIRST FLOOR|\\b1ST\\b", "A")],
  [2, ordinal("Β", 2, "ΔΕΥΤΕΡ", "SECOND FLOOR|\\b2ND\\b", "B")],
  [3, ordinal("Γ", 3, "ΤΡΙΤ", "THIRD FLOOR|\\b3RD\\b", "G")],
  [4, ordinal("Δ", 4, "ΤΕΤΑΡΤ[Α-Ω]* ΟΡΟΦ", "FOURTH FLOOR|\\b4TH\\b", "")],
  [5, ordinal("Ε", 5, "ΠΕΜΠΤ[Α-Ω]* ΟΡΟΦ", "FIFTH FLOOR|\\b5TH\\b", "")],
];

/** An upper floor without a number of its own; one with a higher number than those above is none of these. */
const UPPER_RX =
  /ΤΥΠΙΚ[Α-Ω]* ΟΡΟΦ|TYPICAL FLOOR|(?<![Α-Ω])(?<!(?:\d+(?:ΟΣ|ΟΥ)?|(?<![Α-Ω])[Α-Ω]{1,3}['΄’`´]) ?)ΟΡΟΦΟΥ(?![Α-Ω])|\bOROFO[US]\b/;

/** The storey that a title names, 0 the ground floor. */
export function storeyFromText(text: string): number | null {
  const folded = foldText(text);
  return ORD.find(([, rx]) => rx.test(folded))?.[0] ?? (UPPER_RX.test(folded) ? 1 : null);
}

/** Words beside a storey's name that make it a height in an elevation or a section. */
const HEIGHT_RX = /ΣΤΑΘΜ|LEVEL|LVL|LINE|ΕΔΑΦ/;

/** Whether a title is no more than a storey's name, which is how many plans are titled. */
export function namesStorey(text: string): boolean {
  const folded = foldText(text);
  const isShort = folded.split(" ").length <= 3;
  return isShort && !HEIGHT_RX.test(folded) && kindFromText(text) === null && storeyFromText(text) !== null;
}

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
