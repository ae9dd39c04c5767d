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

/** By the first field of a scene element's name; the others follow it. */
const LABELS = new Map<string, (second: string, third: string) => string>([
  ["", () => "στοιχείο"],
  ["wall", (id, kind) => `Τοίχος ${id} (${WALL_KIND.get(kind) ?? "εσωτερικός"})`],
  ["opening", frame],
  ...FRAME_PARTS.map((part) => [part, frame] as const),
  ["glass", (id) => `Υαλοπίνακας ${id}`],
  ["door", (id) => `Πόρτα ${id}`],
  ["slab", (kind) => `Πλάκα (${SLAB_KIND.get(kind) ?? "δάπεδο"})`],
  ["roof", () => "Στέγη"],
  ["column", (id) => `Υποστύλωμα ${id}`],
  ["imported", (type, name) => `${type} ${name}`.trim()],
  ["annotation", () => "Σημείωση"],
  ["terrain", () => "Έδαφος"],
  ["ground", () => "Έδαφος"],
]);

/** What the user has clicked in 3D. */
export function describePick(name: string): string {
  const [first, second = "", third = ""] = name.split(":");
  const label = LABELS.get(first);
  if (label) return label(second, third);
  if (name.startsWith("floor-")) return "Δάπεδο χώρου";
  if (name.startsWith("ceiling-")) return "Οροφή χώρου";
  return name;
}
