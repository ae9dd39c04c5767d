import { addDrawnOpening, nameRoom, removeDrawnOpening } from "../building/drawnCorrections";

type Input = Readonly<Record<string, unknown>>;

/** Each tool does one thing to the project and says in Greek what it did. None of them rebuilds the model. */
const TOOLS = new Map<string, (input: Input) => string>([
  [
    "add_opening",
    (input) => addDrawnOpening(input.kind === "window" ? "window" : "door", placeOf(input), Number(input.width)),
  ],
  ["remove_opening", (input) => removeDrawnOpening(placeOf(input))],
  [
    "rename_room",
    (input) =>
      nameRoom(
        placeOf(input),
        String(input.name ?? "").trim(),
        typeof input.storey === "number" ? input.storey : undefined,
      ),
  ],
]);

export function applyToolCall(name: string, input: Input): string {
  return TOOLS.get(name)?.(input) ?? `Άγνωστο εργαλείο ${name}`;
}

const placeOf = ({ x, y }: Input) => ({ x: Number(x), y: Number(y) });
