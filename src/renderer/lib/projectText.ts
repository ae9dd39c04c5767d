import type { Project } from "../../shared/project/project";
import { jsonInPieces } from "./jsonInPieces";

/** What goes into a project's file, made while the user works on. */
export async function projectText(project: Project): Promise<string> {
  try {
    return await jsonInPieces(project);
  } catch (error) {
    // No text can be longer than half a billion characters.
    if (!(error instanceof RangeError)) throw error;
    throw new Error("Το έργο είναι πολύ μεγάλο για να αποθηκευτεί. Διάγραψε renders ή εικόνες AI που δεν χρειάζεσαι.");
  }
}
