import type { Project } from "../../shared/project/project";
import { jsonInPieces } from "../lib/jsonInPieces";

/** No reader could take back a longer text. */
const LONGEST = 2 ** 29 - 24;

/** What goes into a project's file, made piece by piece while it is sent: the user works on. */
export function* projectText(project: Project): Generator<string> {
  let length = 0;
  for (const piece of jsonInPieces(project)) {
    length += piece.length;
    if (length > LONGEST) {
      throw new Error(
        "Το έργο είναι πολύ μεγάλο για να αποθηκευτεί. Διάγραψε renders ή εικόνες AI που δεν χρειάζεσαι.",
      );
    }
    yield piece;
  }
}
