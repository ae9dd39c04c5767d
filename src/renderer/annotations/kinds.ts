import type { AnnotationKind } from "../../shared/bim/notes/kinds";

/** Greek names of what can be pinned on the model, in the order of the lists that offer them. */
export const KIND_LABEL: Readonly<Record<AnnotationKind, string>> = {
  fireplace: "τζάκι",
  hood: "απορροφητήρας",
  tv: "τηλεόραση",
  lamp: "φωτιστικό",
  plant: "φυτό",
  artwork: "πίνακας/καθρέφτης",
  person: "άνθρωπος (κλίμακα)",
  car: "αυτοκίνητο",
  note: "σημείωση (χωρίς όγκο)",
  bed: "κρεβάτι",
  sofa: "καναπές",
  armchair: "πολυθρόνα",
  table: "τραπέζι",
  desk: "γραφείο",
  chair: "καρέκλα",
  wardrobe: "ντουλάπα",
  kitchen: "κουζίνα",
  fridge: "ψυγείο",
  wc: "λεκάνη",
  basin: "νιπτήρας",
  bath: "μπανιέρα",
  shower: "ντουζιέρα",
  tree: "δέντρο",
  generic: "άλλο (γράφεις τι είναι)…",
};

const LABELS = new Map<string, string>(Object.entries(KIND_LABEL));

export const KIND_OPTIONS: readonly (readonly [kind: string, label: string])[] = [...LABELS];

/** Also with a kind that only the project's file knows. */
export const kindOptionsFor = (kind: string) =>
  LABELS.has(kind) ? KIND_OPTIONS : ([...KIND_OPTIONS, [kind, kind]] as const);

/** A generic object that nobody has named yet. */
export const UNNAMED_OBJECT = "αντικείμενο";

/** The words of an object that is placed by its kind. */
export const OBJECT_TEXT = (kind: string): string => (kind === "generic" ? UNNAMED_OBJECT : (LABELS.get(kind) ?? kind));

const LOOKS = new Map([
  ["volume", "όγκος"],
  ["plain", "απλό σχήμα"],
]);

export const LOOK_LABEL = (look: string | undefined): string => (look ? (LOOKS.get(look) ?? "μοντέλο") : "αυτόματα");
