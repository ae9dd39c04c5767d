/*
 * Holds the table of looks as plain data: seven presets, three-dimensional materials on one side
 * and prompt text on the other. The same look is told twice, once as slots with colours and
 * patterns and once as words in `brief`, `negative` and `description`, and nothing derives one
 * from the other. A change of look therefore has to be made in both: the neoclassical preset has a
 * tiled roof material, asks for a tiled roof in its brief and bans "flat roof" in its negative.
 * Sun, context and exposure complete the scene around the materials.
 */
import type { MaterialDef, MaterialSlot } from "./material";
import type { ContextSetup, SunSetup } from "./setup";

/** A look that dresses the scene in one step. */
export interface StylePreset {
  /**
   * A plain string, so the compiler catches neither a mistyped id nor two presets with the same
   * one. The seven ids are distinct lower-case words joined by hyphens; keep new ones distinct
   * too.
   */
  id: string;
  /**
   * Greek text for people. Unlike `id` it may be reworded without changing the preset's key.
   */
  name: string;
  /**
   * A Greek summary, written by hand. It repeats facts from `materials`, such as the blue frames
   * of the Cycladic look (#1f4e9a), so a new colour or pattern there can make this sentence untrue
   * without any type error.
   */
  description: string;
  /**
   * Partial twice over: a preset may leave out a whole slot, and a slot may leave out fields. The
   * two interior looks say nothing about `exteriorWall` or `roof`, for instance. In the table each
   * slot that is present gives name, colour, pattern and roughness, while `patternScale`,
   * `metalness` and `accentColor` appear only where they matter: metalness on three aluminium or
   * metal frames (0.4 to 0.7), an accent on the mountain stone alone. A reader must therefore
   * expect `undefined` at both levels.
   */
  materials: Partial<Record<MaterialSlot, Partial<MaterialDef>>>;
  /** Greek; AI requests carry it as the scene's style. */
  brief: string;
  /** What AI images of this style must avoid. */
  negative: string;
  /**
   * Holds the moment but not the angles, because azimuth and elevation depend on the project's
   * place; `recomputeSun` works them out from `dateTime` and the location. The string has no zone,
   * so JavaScript reads it as the machine's local time, and a "Z" at its end would move the sun.
   * For a far place the hour is kept: with a machine at UTC+3 and a longitude of -87.64, 13:00 is
   * shifted by 9 hours and is again 13:00 at UTC-6. Turbidity runs from 2 to 4 in the table.
   */
  sun: Pick<SunSetup, "dateTime" | "turbidity">;
  /**
   * A `false` here differs from a missing key: the Cycladic look states `trees: false`, whereas
   * the neoclassical one doesn't mention trees. Code that only tests for truth would lose that
   * difference. `people` is a number, not a switch, and the two interior looks have no context at
   * all.
   */
  context?: Partial<ContextSetup>;
  /**
   * Set by the Cycladic look alone, at 1.05; in the other six it is `undefined`, which must not
   * reach arithmetic as a number.
   */
  exposure?: number;
}

/**
 * `readonly` guards the array but not what is in it: the compiler would still accept an assignment
 * to `STYLE_PRESETS[0].exposure`, and since every importer shares these objects, such a write
 * would alter the preset for the rest of the session. Copy an entry before changing it. Surfaces
 * that should match are written out separately, as with the Cycladic frames and door leaf (both
 * #1f4e9a) or the minimal look's columns and slab edges (both #9a9893), so a new tone has to be
 * entered in each slot.
 */
export const STYLE_PRESETS: readonly StylePreset[] = [
  {
    id: "cycladic",
    name: "Κυκλαδίτικο",
    description: "Λευκός ασβέστης, μπλε κουφώματα, πέτρινα δάπεδα, δώμα, έντονο μεσημεριανό φως.",
    materials: {
      exteriorWall: {
        name: "Ασβέστης λευκός",
        baseColor: "#f4f1ea",
        pattern: "plaster",
        roughness: 0.95,
        patternScale: 1.2,
      },
      interiorWall: { name: "Ασβέστης", baseColor: "#f7f5ef", pattern: "plaster", roughness: 0.95 },
      columns: { name: "Ασβέστης", baseColor: "#f7f5ef", pattern: "plaster", roughness: 0.95 },
      frames: { name: "Ξύλο μπλε", baseColor: "#1f4e9a", pattern: "none", roughness: 0.5 },
      doorLeaf: { name: "Ξύλινη πόρτα μπλε", baseColor: "#1f4e9a", pattern: "wood", roughness: 0.55 },
      floor: { name: "Πλάκες Τήνου", baseColor: "#b8b2a6", pattern: "stone", roughness: 0.8, patternScale: 0.9 },
      roof: { name: "Δώμα λευκό", baseColor: "#efece4", pattern: "plaster", roughness: 0.9 },
      ground: { name: "Ξερό χώμα/βράχος", baseColor: "#a99a7f", pattern: "stone", roughness: 1, patternScale: 2 },
    },
    brief:
      "Κυκλαδίτικη κατοικία: λευκός ασβέστης, μπλε ξύλινα κουφώματα, πέτρινες πλάκες, δώμα, βουκαμβίλια, ξερό τοπίο με θέα στο Αιγαίο, καθαρό μεσημεριανό φως.",
    negative: "pitched tile roof, lush lawn, northern european sky",
    sun: { dateTime: "2026-07-15T13:00", turbidity: 2 },
    context: { trees: false, planters: true },
    exposure: 1.05,
  },
  {
    id: "neoclassical",
    name: "Νεοκλασικό",
    description: "Ώχρα/ροζ σοβάς, γείσα, ξύλινα παράθυρα με παντζούρια, κεραμοσκεπή.",
    materials: {
      exteriorWall: { name: "Σοβάς ώχρα", baseColor: "#d9b878", pattern: "plaster", roughness: 0.9 },
      frames: { name: "Ξύλο πράσινο σκούρο", baseColor: "#2f4a3a", pattern: "none", roughness: 0.5 },
      doorLeaf: { name: "Πόρτα ξύλινη ταμπλαδωτή", baseColor: "#3b2a1d", pattern: "wood", roughness: 0.5 },
      roof: { name: "Βυζαντινό κεραμίδι", baseColor: "#a2553a", pattern: "tiles", roughness: 0.85, patternScale: 0.35 },
      floor: { name: "Μάρμαρο με ένθετα", baseColor: "#e8e4dc", pattern: "marble", roughness: 0.3 },
      slabEdge: { name: "Μαρμάρινο γείσο", baseColor: "#e3ded4", pattern: "none", roughness: 0.6 },
      columns: { name: "Λευκές παραστάδες", baseColor: "#f3f1ec", pattern: "plaster", roughness: 0.9 },
    },
    brief:
      "Νεοκλασικό αστικό σπίτι: σοβάς ώχρας με λευκά γείσα και παραστάδες, ψηλά ξύλινα παράθυρα με παντζούρια, κεραμοσκεπή, μαρμάρινα σκαλοπάτια, σιδερένιο κιγκλίδωμα, απογευματινό φως.",
    negative: "modern glass facade, flat roof, aluminium frames",
    sun: { dateTime: "2026-05-20T17:30", turbidity: 3 },
    context: { planters: true },
  },
  {
    id: "minimal",
    name: "Σύγχρονο μινιμάλ",
    description: "Εμφανές σκυρόδεμα και λευκός σοβάς, μεγάλα υαλοστάσια αλουμινίου ανθρακί, δώμα.",
    materials: {
      exteriorWall: {
        name: "Λευκός σοβάς λείος",
        baseColor: "#ebebe6",
        pattern: "plaster",
        roughness: 0.85,
        patternScale: 2,
      },
      frames: { name: "Αλουμίνιο ανθρακί", baseColor: "#2a2d31", pattern: "none", roughness: 0.35, metalness: 0.6 },
      doorLeaf: { name: "Πόρτα ανθρακί", baseColor: "#2a2d31", pattern: "none", roughness: 0.4 },
      columns: { name: "Εμφανές σκυρόδεμα", baseColor: "#9a9893", pattern: "concrete", roughness: 0.9 },
      slabEdge: { name: "Εμφανές σκυρόδεμα", baseColor: "#9a9893", pattern: "concrete", roughness: 0.9 },
      floor: {
        name: "Μεγάλο πλακάκι γκρι",
        baseColor: "#b9b7b2",
        pattern: "tiles",
        roughness: 0.45,
        patternScale: 1.2,
      },
      roof: { name: "Δώμα", baseColor: "#8d8c88", pattern: "concrete", roughness: 0.9 },
    },
    brief:
      "Σύγχρονη μινιμαλιστική κατοικία: καθαροί όγκοι, λευκός σοβάς και εμφανές σκυρόδεμα, μεγάλα συρόμενα υαλοστάσια ανθρακί, δώμα, περγκολα, πισίνα ή κήπος με γρασίδι και ελιές, απαλό απογευματινό φως.",
    negative: "ornament, tile roof, shutters, rustic",
    sun: { dateTime: "2026-06-10T18:00", turbidity: 2.5 },
    context: { trees: true, planters: true, car: true },
  },
  {
    id: "stone-mountain",
    name: "Πέτρινο ορεινό",
    description: "Εμφανής πέτρα, ξύλινα κουφώματα, σχιστόπλακες, δίρριχτη στέγη.",
    materials: {
      exteriorWall: {
        name: "Πέτρα Ηπείρου",
        baseColor: "#8f8477",
        pattern: "stone",
        roughness: 0.95,
        patternScale: 0.7,
        accentColor: "#5e564d",
      },
      frames: { name: "Καστανιά", baseColor: "#6b4a2b", pattern: "wood", roughness: 0.6 },
      doorLeaf: { name: "Μασίφ ξύλινη πόρτα", baseColor: "#5a3d22", pattern: "wood", roughness: 0.6 },
      roof: { name: "Σχιστόπλακες", baseColor: "#5a5b5e", pattern: "stone", roughness: 0.9, patternScale: 0.5 },
      floor: { name: "Ξύλινο δάπεδο", baseColor: "#9a6f45", pattern: "wood", roughness: 0.6 },
      interiorWall: { name: "Σοβάς κρεμ", baseColor: "#efe6d8", pattern: "plaster", roughness: 0.9 },
      columns: { name: "Σοβάς κρεμ", baseColor: "#efe6d8", pattern: "plaster", roughness: 0.9 },
    },
    brief:
      "Πέτρινη ορεινή κατοικία (Ζαγόρι/Πήλιο): εμφανής λιθοδομή, ξύλινα κουφώματα καστανιάς, στέγη από σχιστόπλακες, πλακόστρωτη αυλή, πλατάνια και έλατα, καθαρό φθινοπωρινό φως.",
    negative: "white plaster, flat roof, palm trees, beach",
    sun: { dateTime: "2026-10-05T16:00", turbidity: 2 },
    context: { trees: true },
  },
  {
    id: "athens-apartment",
    name: "Αθηναϊκή πολυκατοικία",
    description: "Σοβάς, μπαλκόνια με στηθαία, μάρμαρο, κουφώματα αλουμινίου, αστικό περιβάλλον.",
    materials: {
      exteriorWall: { name: "Σοβάς μπεζ", baseColor: "#d8cfbf", pattern: "plaster", roughness: 0.9 },
      frames: { name: "Αλουμίνιο λευκό", baseColor: "#e9e9e6", pattern: "none", roughness: 0.4, metalness: 0.4 },
      slabEdge: { name: "Μάρμαρο μετώπης", baseColor: "#dedad2", pattern: "marble", roughness: 0.4 },
      columns: { name: "Σοβάς λευκός", baseColor: "#f3f1ec", pattern: "plaster", roughness: 0.9 },
      floor: { name: "Μάρμαρο Διονύσου", baseColor: "#e6e3dd", pattern: "marble", roughness: 0.3 },
      ground: { name: "Πεζοδρόμιο", baseColor: "#9d9a93", pattern: "tiles", roughness: 0.9, patternScale: 0.4 },
    },
    brief:
      "Αθηναϊκή πολυκατοικία: σοβάς, προεξέχοντα μπαλκόνια με στηθαία και τέντες, μαρμάρινες μετώπες, αλουμινένια κουφώματα, πεζοδρόμιο με νεραντζιές, παρκαρισμένα αυτοκίνητα, αστικό φως απογεύματος.",
    negative: "rural, forest, detached villa, lawn",
    sun: { dateTime: "2026-09-15T17:00", turbidity: 4 },
    context: { trees: true, car: true, people: 2 },
  },
  {
    id: "scandi-interior",
    name: "Σκανδιναβικό εσωτερικό",
    description: "Λευκοί τοίχοι, ανοιχτό ξύλο, λινά υφάσματα, φυσικό φως.",
    materials: {
      interiorWall: { name: "Λευκό ματ", baseColor: "#f6f5f1", pattern: "plaster", roughness: 0.95, patternScale: 3 },
      columns: { name: "Λευκό ματ", baseColor: "#f6f5f1", pattern: "plaster", roughness: 0.95, patternScale: 3 },
      floor: { name: "Δρυς ανοιχτή", baseColor: "#c9ab80", pattern: "wood", roughness: 0.55, patternScale: 0.6 },
      ceiling: { name: "Λευκή οροφή", baseColor: "#fbfaf7", pattern: "none", roughness: 0.95 },
      furniture: { name: "Δρυς", baseColor: "#c9ab80", pattern: "wood", roughness: 0.6 },
      doorLeaf: { name: "Λευκή πόρτα", baseColor: "#f1efe9", pattern: "none", roughness: 0.6 },
    },
    brief:
      "Σκανδιναβικό εσωτερικό: λευκοί τοίχοι, δάπεδο ανοιχτής δρυός, λινά και μάλλινα υφάσματα σε μπεζ/γκρι, λίγα έπιπλα με καθαρές γραμμές, φυτά, άφθονο διάχυτο φυσικό φως.",
    negative: "dark wood, clutter, ornate, neon",
    sun: { dateTime: "2026-04-20T11:00", turbidity: 3 },
  },
  {
    id: "industrial-loft",
    name: "Βιομηχανικό loft",
    description: "Εμφανές τούβλο, σκυρόδεμα, μαύρο μέταλλο, μεγάλα βιομηχανικά παράθυρα.",
    materials: {
      interiorWall: {
        name: "Εμφανές τούβλο",
        baseColor: "#9b5c43",
        pattern: "brick",
        roughness: 0.95,
        patternScale: 0.5,
      },
      floor: { name: "Βιομηχανικό δάπεδο", baseColor: "#8a8784", pattern: "concrete", roughness: 0.7 },
      ceiling: { name: "Σκυρόδεμα", baseColor: "#9d9b97", pattern: "concrete", roughness: 0.9 },
      frames: { name: "Μαύρο μέταλλο", baseColor: "#1e1f22", pattern: "none", roughness: 0.45, metalness: 0.7 },
      furniture: { name: "Σκούρο ξύλο & μέταλλο", baseColor: "#5a4030", pattern: "wood", roughness: 0.6 },
    },
    brief:
      "Βιομηχανικό loft: τοίχοι εμφανούς τούβλου, βιομηχανικό δάπεδο, μαύρα μεταλλικά κουφώματα με καΐτια, κρεμαστά φωτιστικά Edison, δερμάτινος καναπές, μεταλλικές ράγες, θερμό φως.",
    negative: "pastel, cottage, floral wallpaper",
    sun: { dateTime: "2026-03-10T16:30", turbidity: 3 },
  },
];
