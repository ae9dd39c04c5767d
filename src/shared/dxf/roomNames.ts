import { wordsOf } from "../text/words";

const AREA_UNIT = String.raw`(?:[mμµ]\^?[²2]|㎡|τ\.?\s?μ\.?|sq\.?\s?(?:m|f(?:ee)?t)\.?)`;
/** A number at the end of a label, taken whole, with the area unit that may follow it. */
const TRAILING_NUMBER = new RegExp(String.raw`(?<!\d|\d[.,])(\d+)([.,]\d+)?(\s*${AREA_UNIT})?$`, "i");
/** Nothing but an area: "1290 SQ FT." */
const ONLY_AREA = new RegExp(String.raw`^\d[\d.,\s]*${AREA_UNIT}$`, "i");
/** What introduces the area, on the name's line or below it: "Ε=", "E:", "ΕΜΒ.". */
const AREA_SIGN = /(?:^|\s+)(?:[εeαa]\s*[=:]|εμβ(?:\.|αδ[οό]ν?)\s*[=:]?)\s*$/i;
/** Lines that say the area in words of their own, or how bright a room is: "AREA = 66m² / 715 SQ. FT.", "8m2 60W". */
const AREA_LINE = /\n\s*(?:area|área|εμβαδ[οό]ν?)\s*[=:][^\n]*/giu;
const WATT_LINE = new RegExp(String.raw`(?:\n\s*\d[\d.,]*\s*${AREA_UNIT})?\s+\d+\s?W(?=\n|$)`, "giu");
/** The line of a form that holds the name, between its number and its user: "房间名称：会议室". */
const NAME_FIELD = /(?:^|\n)[^\n:：]*(?:name|nome|nombre|[οό]νομα|名称)\s*[:：]\s*([^\n]+)/iu;
/** How broad a balcony or a passage is: "3'-6" WIDE BALCONY". */
const WIDTH = /\s*\d[\d.,'"′″-]*\s*(?:[cm]?m)?\s+wide\s*/i;
/** Rooms are numbered from 1 to 5 more often than they are that small. */
const SMALLEST_AREA = 6;
/** What hotels, offices and blocks of flats have many of: a bare number behind it is its own. */
const NUMBERED =
  /(^| )(δωματιο|γραφειο|διαμερισμα|καταστημα|αιθουσα|θαλαμος|κελι|στουντιο|θεση|room|office|apartment|flat|shop|classroom|ward|suite|studio|unit)$/;

/** What says that the number is the room's own: "BEDROOM # 7". */
const NUMBER_SIGN = /(?:#|№|\bn[ro]\.?)\s*$/i;

/** Where a length in feet begins, or the first of two sides: `12'-0" x 12'-6"`, "22x30". */
const SIZE = /(?<![\d.,])\d[\d.,]*\s*(?:['"′″’”]|(?:[cm]?m\s*)?[x×*]\s*\d)/i;
/** Nothing but the rest of the size, and the area that it makes: `23'-3" x 10'-0"`, "232.50 Sq.Ft." */
const TO_ITS_END = /^(?:[\d\s.,'"′″’”x×*/()-]|(?<=\d\s?)[cm]?m(?!\p{L}{2})|sq\.?\s?f(?:ee)?t)+$/iu;

/** A label before the size that it ends with. Null for a note, which goes on behind a measure: "MIN. 22x30 ATTIC". */
function beforeSize(label: string): string | null {
  const start = label.search(SIZE);
  if (start < 0) return label;
  return TO_ITS_END.test(label.slice(start)) ? label.slice(0, start).replace(/[\s(,:-]+$/, "") : null;
}

/** Whether the text tells of a measure, not of a room. */
export const isMeasure = (text: string): boolean => !beforeSize(text.trim()) || ONLY_AREA.test(text.trim());

/** A room label without its size or area: "ΚΟΥΖΙΝΑ 17.4 m²" and "ΚΟΥΖΙΝΑ (17.4)" are both "ΚΟΥΖΙΝΑ". */
export function cleanRoomName(text: string): string {
  const [, named] = NAME_FIELD.exec(text) ?? [];
  const label = (named ?? text).replace(/[^\S\n]+/g, " ");
  const whole = label.replace(AREA_LINE, "").replace(WATT_LINE, "").replace(WIDTH, " ").trim();
  return withoutArea(withoutParentheses(beforeSize(whole) || whole));
}

function withoutArea(label: string): string {
  const match = TRAILING_NUMBER.exec(label);
  if (!match) return label;
  const [, whole, decimals, unit] = match;
  const before = label.slice(0, match.index);
  const name = before
    .replace(AREA_SIGN, "")
    .replace(/[\s:]+$/, "")
    .trim();
  const isArea =
    AREA_SIGN.test(before) ||
    unit !== undefined ||
    decimals !== undefined ||
    (Number(whole) >= SMALLEST_AREA && !NUMBER_SIGN.test(before) && !NUMBERED.test(wordsOf(name)));
  return isArea && name !== "" && !name.includes("\n") ? name : label;
}

/** Cuts what the last line has in parentheses at its end. */
function withoutParentheses(label: string): string {
  if (!label.endsWith(")")) return label;
  const open = label.indexOf("(", label.lastIndexOf("\n") + 1);
  return open < 0 ? label : label.slice(0, open).trimEnd();
}
