import type { FolderFile } from "../../shared/channels/folder";
import type { DxfModel } from "../../shared/dxf/model";
import type { SheetKind } from "../../shared/interpretation/sheetKinds";
import type { DrawnSheet } from "../../shared/project/readSheets";
import { DEFAULT_USE, kindFromText, storeyFromText } from "../../shared/reading/sheets/sheetWords";
import { cutOut } from "../../shared/reading/sheets/subDxf";
import type { FolderItem, FolderSheet } from "../../shared/reading/study/records";

export interface FileItems {
  items: FolderItem[];
  /** For the user. */
  notes: string[];
}

const COPY = "Έξω από τα φύλλα με πινακίδα: μάλλον αντίγραφο εργασίας ή πρόχειρο.";

/** The drawings that a CAD file was taken apart into, each as a sheet. */
export function itemsOfDrawing(
  fileIndex: number,
  dxf: DxfModel,
  sheets: readonly DrawnSheet[],
  nameOf: (drawn: DrawnSheet, place: number) => Pick<FolderSheet, "id" | "file">,
): FolderItem[] {
  return sheets.map((drawn, i): FolderItem => {
    const { fileName, entityIds, guess, features, toMeters, interpretation, isCopy } = drawn;
    return {
      sheet: {
        ...nameOf(drawn, i),
        origin: "cad",
        title: guess.title,
        kind: guess.kind,
        storey: guess.storey,
        facing: null,
        use: DEFAULT_USE[guess.kind] && !isCopy,
        confidence: guess.confidence,
        source: "heuristic",
        ...(isCopy && { note: COPY }),
        sizeM: features.sizeM,
        entities: features.entities,
      },
      fileIndex,
      dxf: entityIds ? cutOut(dxf, entityIds, fileName) : dxf,
      toMeters,
      features,
      why: guess.why,
      ...(interpretation && { interpretation }),
    };
  });
}

/** A PDF or a picture, known by nothing but its name. */
export function itemOfDocument(
  fileIndex: number,
  file: FolderFile,
  isTaken: (id: string) => boolean,
): FolderItem | null {
  const page = file.kind === "pdf" ? ":p1" : "";
  const id =
    [`doc:${file.name}${page}`, `doc:${file.rel}${page}`].find((one) => !isTaken(one)) ?? `doc:${file.path}${page}`;
  const sheet = { id, file: file.rel, facing: null, use: false, confidence: 0.3, source: "heuristic" } as const;
  if (file.kind === "pdf" && file.data) {
    return {
      sheet: {
        ...sheet,
        ...namedKind(file.name, kindFromText(file.name) ?? "other"),
        origin: "pdf",
        title: file.name.replace(/\.pdf$/i, ""),
        note: "PDF: το περιεχόμενό του το διαβάζει η μελέτη με το Claude.",
        page: 1,
      },
      fileIndex,
      toMeters: 1,
    };
  }
  if (file.kind !== "image" || !file.dataUrl) return null;
  // A photograph named after the plot shows no site plan.
  const named = kindFromText(file.name);
  const kind = named === "site" ? "other" : (named ?? "other");
  return {
    sheet: {
      ...sheet,
      ...namedKind(file.name, kind),
      origin: "image",
      title: file.name.replace(/\.[^.]*$/, ""),
      ...(kind === "other" && { note: "Εικόνα: φωτογραφία του χώρου ή σκαναρισμένο σχέδιο." }),
    },
    fileIndex,
    toMeters: 1,
    thumb: file.dataUrl,
  };
}

const namedKind = (name: string, kind: SheetKind): Pick<FolderSheet, "kind" | "storey"> => ({
  kind,
  storey: kind === "plan" ? storeyFromText(name) : null,
});
