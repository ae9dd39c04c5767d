/*
 * Adds and removes the project's notes for the assistant and answers with what became of them. A
 * new note is reported under its place in the current list, while a removal reads its number
 * against the ids kept from the time of asking. Removals earlier in the same answer therefore do
 * not shift the numbers.
 */
import { dist } from "../../../shared/geometry/vector";
import { store } from "../../store/store";
import { isPlace, missingStorey, placeOf, type Tool } from "./asked";

export const NOTE_TOOLS: Readonly<Record<string, Tool>> = {
  add_annotation(input) {
    const { x, y } = placeOf(input);
    const text = String(input.text ?? "").trim();
    if (!isPlace({ x, y }) || !text) return "Μη έγκυρη σημείωση.";
    const { bim } = store().project;
    const storey = typeof input.storey === "number" ? input.storey : 0;
    const missing = bim && missingStorey(bim, storey);
    if (missing) return `Δεν προστέθηκε: ${missing}.`;
    const note = store().addAnnotation(storey, [x, y], text);
    if (!note) return "Δεν προστέθηκε (χρειάζεται μοντέλο BIM).";
    const number = store().project.annotations.length;
    const room = note.room ? ` — ${note.room}` : "";
    const kind = ` (${note.kind}${note.placeholder ? ", με όγκο 3D" : ""})`;
    return `Σημείωση #${number} «${text}» στο (${x.toFixed(2)}, ${y.toFixed(2)})${room}${kind}`;
  },

  remove_annotation(input, { notes }) {
    const { annotations } = store().project;
    const { x, y } = placeOf(input);
    // With notes a, b, c at the time of asking, n = 2 means b, even if a has gone since.
    const numbered =
      typeof input.n === "number" ? annotations.find(({ id }) => id === notes[Number(input.n) - 1]) : null;
    const nearest = () => annotations.toSorted((a, b) => dist(a.position, [x, y]) - dist(b.position, [x, y]))[0];
    // A number that leads to no note falls back on the note nearest to the place, if a valid one
    // was given.
    const note = numbered ?? (isPlace({ x, y }) ? nearest() : undefined);
    if (!note) return "Δεν βρέθηκε σημείωση.";
    store().removeAnnotation(note.id);
    return `Αφαιρέθηκε η σημείωση «${note.text}».`;
  },
};
