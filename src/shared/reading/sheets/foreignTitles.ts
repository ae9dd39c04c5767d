import type { SheetKind } from "../../interpretation/sheetKinds";

/** One of these words, or several in a row, as they stand in folded texts: capitals without accents, blanks for dots. */
const words = (...forms: readonly string[]): RegExp => new RegExp(`(?<!\\p{L})(?:${forms.join("|")})(?!\\p{L})`, "u");

/** What drawings are called in other languages than Greek and English. */
export const FOREIGN_KINDS: Readonly<Record<Exclude<SheetKind, "other">, RegExp>> = {
  structural: words(
    "PLAN\\p{L}* (?:DE )?(?:FUNDAC|CIMENT|CIMIENT|FONDAT)\\p{L}*",
    "PIANTA (?:DELLE )?FONDAZIONI",
    "\\p{L}*(?:SCHALUNGS|BEWEHRUNGS|FUNDAMENT)PLAN",
    "RZUT FUNDAMENTOW",
    "(?:TEMEL|KALIP) PLANI",
    "СХЕМА (?:РАСПОЛОЖЕНИЯ|АРМИРОВАНИЯ|ОПАЛУБКИ)",
    "ПЛАН (?:ФУНДАМЕНТ|СВА|РОСТВЕРК|ПЕРЕКРЫТИ)\\p{L}*",
    "\\p{L}*(?:基础|结构|配筋|梁|柱)\\p{L}*图",
  ),
  detail: words("DETALHES?", "DETALLES?", "DETTAGLI\\p{L}*", "DETAY\\p{L}*", "УЗЕЛ", "\\p{L}*(?:大样|详)图"),
  site: words(
    "PLAN\\p{L}* (?:DE )?(?:SITUAC|LOCAC|IMPLANTAC|UBICAC|EMPLAZ|MASSE|SITUAT)\\p{L}*",
    "PLANIMETRIA GENERALE",
    "\\p{L}*(?:LAGE|SITUATIONS)PLAN",
    "VAZIYET PLANI",
    "(?:PLAN|PROJEKT) ZAGOSPODAROWANIA",
    "ГЕНПЛАН",
    "总平面图",
  ),
  roofplan: words(
    "(?:PLANTA|PIANTA|PLANO) (?:DE |DI |DELLA )?(?:COBERT|CUBIERT|COPERT|TECHO|AZOTEA)\\p{L}*",
    "COBERT(?:UR)?A",
    "PLAN (?:DE )?(?:LA )?TOITURE",
    "DACH(?:AUFSICHT|PLAN)",
    "TA[GK]PLAN",
    "RZUT DACHU",
    "CATI PLANI",
    "ПЛАН (?:КРОВЛИ|КРЫШИ)",
    "\\p{L}*屋[顶面]\\p{L}*图",
  ),
  plan: words(
    "P(?:L|I)ANTA",
    "\\p{L}+PLAN",
    "PLAN(?:TEGNING|LØSNING)",
    "PLATTEGROND",
    "RZUT",
    "PUDORYS",
    "TLOCRT",
    "ALAPRAJZ",
    "KAT PLANI",
    "ПЛАН",
    "DENAH",
    "\\p{L}*平面[图図圖]",
  ),
  section: words(
    "CORTE",
    "SECCION",
    "SEZION[EI]",
    "COUPE",
    "SNITT?",
    "KESITI?",
    "PRZEKROJ",
    "METSZET",
    "РАЗРЕЗ",
    "\\p{L}*剖面[图図圖]",
  ),
  elevation: words(
    "FACHADAS?",
    "ALZADOS?",
    "PROSPETT[OI]",
    "OPSTALT",
    "FASAD(?:ER|E)?",
    "GORUNUSU?",
    // Alone it is what a façade is clad with.
    "ELEWACJ[AE] \\p{L}+",
    "ФАСАД\\p{L}*",
    "\\p{L}*立面[图図圖]",
  ),
};

const GROUND = words(
  "PIANO (?:TERRA|RIALZATO)",
  "PLANTA BAJA",
  "TERREO",
  "RES DO CHAO",
  "REZ DE (?:CHAUSSEE|JARDIN)",
  "RDC",
  "ERDGESCHO(?:SS|SSES)",
  "BEGANE GROND",
  "STUE(?:PLAN|ETAGE)",
  "PARTERU?",
  "PRIZEM(?:I|LJE)",
  "FOLDSZINT",
  "ZEMIN KAT",
  "LANTAI DASAR",
  "\\p{L}*首层\\p{L}*",
);

const BELOW = words(
  "(?:SEMI)?INTERRATO",
  "(?:SEMI)?SOTANO",
  "SUB ?SUELO",
  "SUB ?SOLO",
  "SOUS SOL",
  "UNTERGESCHO(?:SS|SSES)",
  "KELDER",
  "K(?:Æ|AE?)LDER(?:PLAN|ETAGE)?",
  "KJELLER(?:PLAN)?",
  "KALLARE",
  "PIWNIC[AY]?",
  "SUTEREN[AU]?",
  "PODRUM",
  "PINCE",
  "(?:DEMI|SUB)SOL",
  "BODRUM",
  "ПОДВАЛ\\p{L}*",
  "\\p{L}*(?:地下|负一层)\\p{L}*",
);

/** An upper storey, where it has no number. */
const UPPER = words(
  "PLANTA ALTA",
  "(?:PAV(?:IMENTO)?|ANDAR|PISO|PLANTA) SUP(?:ERIOR)?",
  "PIANO SUPERIORE",
  "ETAGE",
  "OBERGESCHO(?:SS|SSES)",
  "OVERVANING",
  "PIETR[AO]",
);

/** A storey that stands for several. */
const TYPICAL = words(
  "(?:PIANO|PIANTA|PLANTA|PAV|PAVIMENTO|ANDAR) TIPO",
  "ETAGE COURANT",
  "REGELGESCHO(?:SS|SSES)",
  "NORMAL KAT",
  "ТИПОВОГО ЭТАЖА",
  "\\p{L}*标准层\\p{L}*",
);

/** Storeys that are counted from the first above the ground floor, and those whose first is the ground floor. */
const ABOVE_GROUND =
  "PIANO|PLANTA|PISO|ANDAR|PAV(?:IMENTO)?|ETAGE|OG|OBERGESCHO\\p{L}*|VERDIEPING|SALS?|PIETR[AO]|ETAJ|KATI?|EMELET|SPRAT";
const FROM_GROUND = "ETASJE|KERROS|ЭТАЖА?|LANTAI";

/** Their ordinals as words, from the first up. */
const ORDINALS = [
  "PRIM(?:[AO]|ER[AO]?)|PREMIER|ERSTES|FØRSTE|FORSTA|EERSTE|BIRINCI|PIERWSZ\\p{L}*|ПЕРВ\\p{L}*",
  "SECOND[AO]?|SEGUND[AO]|DEUXIEME|ZWEITES|ANDRA|TWEEDE|IKINCI|DRUGI\\p{L}*|ВТОР\\p{L}*",
  "TER[ZC](?:[AO]|ER[AO]?|EIR[AO])|TROISIEME|DRITTES|TREDJE|DERDE|UCUNCU|TRZECI\\p{L}*|ТРЕТ\\p{L}*",
  "[QC]UART[AO](?! PISO)|QUATRIEME|VIERTES|FJARDE|VIERDE|DORDUNCU|CZWART\\p{L}*|ЧЕТВ\\p{L}*",
];
const ROMAN = ["I", "II", "III", "IV", "V", "VI", "VII", "VIII"];
const CHINESE = /([一二三四五六七八九])层/;

/** What may stand behind a number that counts: "1º", "2do", "3ème", "1-го". */
const ENDING = "(?:[ºª°]|[AEO]|E?ME|[DRT][AOE]|ER| ГО)?";

const counting = (storey: string): RegExp => {
  const number = `(\\d{1,2}|[IV]+|${ORDINALS.map((words) => `(?:${words})`).join("|")})`;
  const before = `(?<![\\p{L}\\d,:/+]|\\d )${number}${ENDING} ?(?:${storey})(?!\\p{L})`;
  return new RegExp(`${before}|(?<!\\p{L})(?:${storey}) ${number}(?!\\p{L}|[ ,:/]?\\d)`, "u");
};
const COUNTED = [
  { rx: counting(ABOVE_GROUND), ground: 0 },
  { rx: counting(FROM_GROUND), ground: 1 },
];

const ordinals = ORDINALS.map((words) => new RegExp(`^(?:${words})$`, "u"));

function numberOf(word: string): number {
  const roman = ROMAN.indexOf(word) + 1;
  return Number(word) || roman || ordinals.findIndex((rx) => rx.test(word)) + 1;
}

/** The storey with a name or a number of its own in a folded title, 0 the ground floor. */
export function foreignStorey(folded: string): number | null {
  if (BELOW.test(folded)) return -1;
  if (GROUND.test(folded)) return 0;
  for (const { rx, ground } of COUNTED) {
    const [, before, behind] = rx.exec(folded) ?? [];
    if (before ?? behind) return numberOf(before ?? behind) - ground;
  }
  const [, chinese] = CHINESE.exec(folded) ?? [];
  return chinese ? "一二三四五六七八九".indexOf(chinese) : null;
}

/** Whether a folded title names an upper storey without its number. */
export const isForeignUpper = (folded: string): boolean => UPPER.test(folded) || TYPICAL.test(folded);

/** Whether a folded title names a storey that stands for several. */
export const isForeignTypical = (folded: string): boolean => TYPICAL.test(folded);
