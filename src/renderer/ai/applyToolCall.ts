import { dist, type Point } from "../../shared/geometry/vector";
import type { InterpretationOverrides, OpeningKind } from "../../shared/interpretation/record";
import { useStore } from "../store/store";

type Input = Readonly<Record<string, unknown>>;
type Place = Readonly<{ x: number; y: number }>;

const store = () => useStore.getState();

/** Each tool does one thing to the project and says in Greek what it did. None of them rebuilds the model. */
const TOOLS = new Map<string, (input: Input) => string>([
  ["add_opening", addOpening],
  ["remove_opening", removeOpening],
  ["rename_room", renameRoom],
]);

export function applyToolCall(name: string, input: Input): string {
  return TOOLS.get(name)?.(input) ?? `Άγνωστο εργαλείο ${name}`;
}

/** How far a correction reaches on the plan, metres. */
const OPENING_REACH = 0.5;
const ROOM_NAME_REACH = 0.3;

const MIN_WIDTH = 0.4;
const MAX_WIDTH = 6;
const USUAL_WIDTH: Readonly<Record<OpeningKind, number>> = { door: 0.9, window: 1.2 };

function addOpening(input: Input): string {
  const place = placeOf(input);
  const kind = input.kind === "window" ? "window" : "door";
  const width = Math.min(MAX_WIDTH, Math.max(MIN_WIDTH, Number(input.width) || USUAL_WIDTH[kind]));
  store().updateOverrides((old) => ({
    ...withoutKindsNear(old, place),
    extraOpenings: [...old.extraOpenings, { id: `m${Date.now().toString(36)}`, kind, ...place, width }],
  }));
  return `Προστέθηκε ${kind === "window" ? "παράθυρο" : "πόρτα"} ${width} m στο ${placeText(place, 2)}`;
}

function removeOpening(input: Input): string {
  const place = placeOf(input);
  store().updateOverrides((old) => ({
    ...withoutKindsNear(old, place),
    removedOpenings: [...old.removedOpenings, place],
    extraOpenings: old.extraOpenings.filter(isAwayFrom(place, OPENING_REACH)),
  }));
  return `Αφαιρέθηκε άνοιγμα κοντά στο ${placeText(place, 2)}`;
}

/** What the opening that stood there had been turned into doesn't hold for the next one. */
const withoutKindsNear = (overrides: InterpretationOverrides, place: Place): InterpretationOverrides =>
  overrides.openingKinds
    ? { ...overrides, openingKinds: overrides.openingKinds.filter(isAwayFrom(place, OPENING_REACH)) }
    : overrides;

function renameRoom(input: Input): string {
  const place = placeOf(input);
  const name = String(input.name ?? "").trim();
  if (!name) return "Κενό όνομα χώρου";
  const { project, renameSpaceAt, updateOverrides } = store();
  if (project.source !== "dxf" || project.floors.length === 0) {
    const storey = typeof input.storey === "number" ? input.storey : undefined;
    const old = renameSpaceAt([place.x, place.y], name, storey);
    return old === null ? "Δεν βρέθηκε χώρος στο σημείο." : `Χώρος «${old}» → «${name}»`;
  }
  updateOverrides((old) => ({
    ...old,
    roomNames: [...old.roomNames.filter(isAwayFrom(place, ROOM_NAME_REACH)), { ...place, name }],
  }));
  return `Χώρος στο ${placeText(place, 1)} → «${name}»`;
}

const placeOf = ({ x, y }: Input): Place => ({ x: Number(x), y: Number(y) });

const isAwayFrom =
  (place: Place, reach: number) =>
  (other: Place): boolean =>
    dist(pointOf(place), pointOf(other)) > reach;

const pointOf = ({ x, y }: Place): Point => [x, y];

const placeText = ({ x, y }: Place, decimals: number): string => `(${x.toFixed(decimals)}, ${y.toFixed(decimals)})`;
