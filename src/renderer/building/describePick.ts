import { readName } from "../graphics/kit/names";

const WALL_KIND = new Map([
  ["ext", "εξωτερικός"],
  ["partition", "χώρισμα"],
]);
const SLAB_KIND = new Map([
  ["roof", "δώμα"],
  ["balcony", "εξώστης"],
]);

const FRAME_PARTS = "frame sill board shutter shutterbox guide handle threshold lintel surround".split(" ");
const frame = (id: string) => `Κούφωμα ${id}`;

const LABELS = new Map<string, (id: string, detail: string) => string>([
  ["", () => "στοιχείο"],
  ["wall", (id, kind) => `Τοίχος ${id} (${WALL_KIND.get(kind) ?? "εσωτερικός"})`],
  ["opening", frame],
  ...FRAME_PARTS.map((part) => [part, frame] as const),
  ["glass", (id) => `Υαλοπίνακας ${id}`],
  ["door", (id) => `Πόρτα ${id}`],
  ["slab", (_, kind) => `Πλάκα (${SLAB_KIND.get(kind) ?? "δάπεδο"})`],
  ["floor", () => "Δάπεδο χώρου"],
  ["ceiling", () => "Οροφή χώρου"],
  ["roof", () => "Στέγη"],
  ["column", (id) => `Υποστύλωμα ${id}`],
  ["step", (id) => `Σκάλα ${id}`],
  ["beam", (id) => `Δοκάρι ${id}`],
  ["railing", () => "Κιγκλίδωμα"],
  ["baseboard", () => "Σοβατεπί"],
  ["gutter", () => "Υδρορροή"],
  ["downpipe", () => "Υδρορροή"],
  ["cornice", () => "Γείσο"],
  ["plinth", () => "Βάση τοίχου"],
  ["coping", () => "Κάλυψη τοίχου"],
  ["casework", () => "Εντοιχισμένο έπιπλο"],
  ["furniture", () => "Έπιπλο"],
  ["site", () => "Στοιχείο του κήπου ή της στέγης"],
  ["trees", () => "Δέντρο"],
  ["road", () => "Δρόμος"],
  ["fence", () => "Περίφραξη"],
  ["plotwall", () => "Μαντρότοιχος"],
  ["neighbour", () => "Γειτονικό κτίριο"],
  ["imported", (type, name) => `${type} ${name}`.trim()],
  ["annotation", () => "Σημείωση"],
  ["terrain", () => "Έδαφος"],
  ["ground", () => "Έδαφος"],
]);

/** What the user has clicked in 3D. */
export function describePick(name: string): string {
  const { kind, id, detail } = readName(name);
  return LABELS.get(kind)?.(id, detail) ?? name;
}
