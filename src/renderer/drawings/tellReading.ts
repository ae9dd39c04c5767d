import { type FolderFile, type FolderFileKind, whereModelsOpen } from "../../shared/channels/folder";
import type { SheetKind } from "../../shared/interpretation/sheetKinds";
import type { StackedSheets } from "../../shared/project/storeysFromSheets";
import { TITLE_BLOCK } from "../../shared/reading/sheets/classifySheet";
import type { FolderItem, FolderSheet } from "../../shared/reading/study/records";
import { counted } from "../../shared/text/counted";

const COUNTED: Readonly<Record<SheetKind, readonly [one: string, several: string]>> = {
  plan: ["κάτοψη", "κατόψεις"],
  elevation: ["όψη", "όψεις"],
  section: ["τομή", "τομές"],
  site: ["τοπογραφικό", "τοπογραφικά"],
  roofplan: ["κάτοψη στέγης", "κατόψεις στέγης"],
  structural: ["στατικό σχέδιο", "στατικά σχέδια"],
  detail: ["λεπτομέρεια", "λεπτομέρειες"],
  other: ["άλλο", "άλλα"],
};

const DOCUMENTS: Readonly<Record<Exclude<FolderFileKind, "cad">, readonly [one: string, several: string]>> = {
  model: ["μοντέλο 3D", "μοντέλα 3D"],
  image: ["εικόνα", "εικόνες"],
  text: ["κείμενο", "κείμενα"],
  pdf: ["PDF", "PDF"],
};

/** What to know of the drawing that is proposed where none is known for a plan. */
export function proposedLine({ title, kind }: Pick<FolderSheet, "title" | "kind">): string {
  const looks = kind === "other" ? "δεν μοιάζει με κάτοψη" : `μοιάζει με ${COUNTED[kind][0]}`;
  return `Δεν βρέθηκε κάτοψη ορόφου. Προτείνεται το μεγαλύτερο σχέδιο, «${title}», που ${looks}: έλεγξέ το.`;
}

/** What became floors, and what was left. */
export function outcomeLine({ floors, left }: StackedSheets, files: readonly FolderFile[]): string {
  const made = floors.map(({ name }) => name).join(", ");
  const said = floors.length === 1 ? "Διαβάστηκε ο όροφος" : "Διαβάστηκαν οι όροφοι";
  return `${said}: ${made}. ${leftLine(left, files)}`.trim();
}

/** What no floor was made of; "" when that is nothing. */
export function leftLine(left: readonly FolderItem[], files: readonly FolderFile[]): string {
  const counts = new Map<readonly [string, string], number>();
  const count = (words: readonly [string, string]) => counts.set(words, (counts.get(words) ?? 0) + 1);
  for (const { sheet } of left) if (sheet.title !== TITLE_BLOCK) count(COUNTED[sheet.kind]);
  for (const { kind, error } of files) if (kind !== "cad" && !error) count(DOCUMENTS[kind]);
  const list = [...counts].map(([[one, several], n]) => counted(n, one, several)).join(", ");
  return list && `Έμειναν έξω: ${list}.`;
}

const NO_DRAWING = "Δεν βρέθηκε σχέδιο: διάλεξε αρχεία .dxf ή .dwg, ή έναν φάκελο που έχει τέτοια.";

/** Why files couldn't be read; null when nothing is wrong. `unread` of them were too many. */
export function failureLine(files: readonly FolderFile[], hasDrawing: boolean, unread: number): string | null {
  const lines = [faultLine(files, hasDrawing), unread > 0 && tooMany(files.length, unread)].filter(Boolean);
  return lines.length > 0 ? lines.join(" ") : null;
}

const tooMany = (read: number, unread: number): string =>
  `Διαβάστηκαν ${read} από τα ${read + unread} αρχεία, τα σχέδια και τα μοντέλα πρώτα: άνοιξε χωριστά όσα λείπουν.`;

function faultLine(files: readonly FolderFile[], hasDrawing: boolean): string | null {
  // Who finds no drawing at all wants to hear of that, not of a photograph beside it.
  const failed = files.filter(({ error, kind }) => error && (hasDrawing || kind === "cad"));
  if (failed.length > 0) {
    return failed
      .map(({ rel, error = "" }) => `Το αρχείο «${rel}» ${error.startsWith("δεν ") ? "" : "δεν διαβάστηκε: "}${error}`)
      .join(" ");
  }
  const model = files.find(({ kind }) => kind === "model");
  return hasDrawing ? null : model ? whereModelsOpen(model.name) : NO_DRAWING;
}
