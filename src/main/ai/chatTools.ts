/*
 * Lists the tools that a chat model may call, each with a name, a Greek description and a schema
 * for its input. Nothing is carried out here: the entries only tell the model what it can ask for
 * and in what shape. The descriptions carry what the schemas can't, such as units, what a number
 * counts from and what happens when a field is left out, so the two have to change together. A key
 * that ends in "?" marks a field that the model may omit.
 */
import { BLOCK_ROLES, LAYER_ROLES } from "../../shared/interpretation/layerRoles";
import type { Tool } from "./messages";
import { SCENE_PATCH_SCHEMA } from "./scenePatch";
import { choice, flag, listOf, number, orNull, record, type Schema, text } from "./schema";
import { SURROUNDING_ITEM } from "./siteAnalysis";

/**
 * The values that set_site_layer_roles offers for a layer of the site drawing, a separate set from
 * LAYER_ROLES, which serves set_layer_roles. The tool's description names the same eight in Greek
 * and in this order, so a new role needs a word there too.
 */
const SITE_LAYER_ROLES = ["contour", "spot", "boundary", "building", "road", "tree", "text", "ignore"];

/**
 * Wraps the fields in one record, so a tool's input is an object even when it has a single field.
 * A field may also be a bare schema: the patch of update_params is just an object, and the names
 * that it may hold stand only in the description.
 */
const tool = (name: string, description: string, fields: Readonly<Record<string, Schema>>): Tool => ({
  name,
  description,
  input_schema: record(fields),
});

/**
 * A point of the model, spread into the tools where both coordinates are needed. remove_annotation
 * writes its own optional x and y instead, because there the note's number can take their place.
 * The spread copies references, so those tools share the same two schema objects.
 */
const PLACE = { x: number(), y: number() };

/** What the assistant can do to the project. The page applies the calls. */
export const CHAT_TOOLS: readonly Tool[] = [
  tool("set_layer_roles", "Αλλάζει τον ρόλο ενός ή περισσότερων layers του σχεδίου.", {
    layers: listOf(record({ name: text(), role: choice(LAYER_ROLES) })),
  }),
  tool("set_block_roles", "Αλλάζει τον ρόλο blocks του σχεδίου.", {
    blocks: listOf(record({ name: text(), role: choice(BLOCK_ROLES) })),
  }),
  tool(
    "update_params",
    "Αλλάζει παραμέτρους κατασκευής: μόνο τα πεδία που αλλάζουν. Πεδία: storeys, storeyHeight, slabThickness, doorHeight, windowSill, windowHeight, roof{type,pitchDeg,overhang,parapet}, northAngleDeg, location{lat,lon,name}, includeFurniture, includeColumns.",
    { patch: { type: "object" } },
  ),
  tool("update_scene", "Αλλάζει ρυθμίσεις σκηνής (υλικά, ήλιος, έκθεση, κάμερες): μόνο τα πεδία που αλλάζουν.", {
    patch: SCENE_PATCH_SCHEMA,
  }),
  tool(
    "set_floor_alignment",
    "Μετακινεί ή στρέφει την κάτοψη ενός ορόφου (με το id ή το όνομά του), ώστε να πέφτει πάνω στο ισόγειο. Μετατόπιση σε μέτρα, στροφή σε μοίρες.",
    { floorId: text(), "offset?": listOf(number()), "rotationDeg?": number() },
  ),
  tool(
    "set_surroundings",
    "Ορίζει τι υπάρχει γύρω από το οικόπεδο ανά σημείο του ορίζοντα, κοινό για όλες τις εξωτερικές εικόνες AI. neighbourhood: ο χαρακτήρας της περιοχής. replace true: αντικαθιστά όλα τα στοιχεία· αλλιώς προστίθενται ή ενημερώνονται ανά κατεύθυνση και είδος.",
    {
      "neighbourhood?": text(),
      "replace?": flag(),
      "items?": listOf(SURROUNDING_ITEM),
    },
  ),
  tool(
    "add_annotation",
    "Καρφιτσώνει σημείωση στο μοντέλο (υποχρεωτική οδηγία για τις εικόνες AI) σε συντεταγμένες μοντέλου σε μέτρα· storey 0 = ισόγειο. Το αντικείμενο που ονομάζουν οι λέξεις αναγνωρίζεται και παίρνει όγκο στο 3D.",
    { ...PLACE, "storey?": number(), text: text() },
  ),
  tool("remove_annotation", "Αφαιρεί σημείωση με τον αριθμό της στο context (#n) ή αυτήν που είναι κοντά στο x, y.", {
    "n?": number(),
    "x?": number(),
    "y?": number(),
  }),
  tool(
    "set_site_layer_roles",
    "Ορίζει τους ρόλους των layers του τοπογραφικού: ισοϋψείς, υψόμετρα, όριο οικοπέδου, περιγράμματα κτιρίων, δρόμος, δέντρα, κείμενα, αγνόηση.",
    { roles: listOf(record({ layer: text(), role: choice(SITE_LAYER_ROLES) })) },
  ),
  tool(
    "set_site_alignment",
    "Τοποθετεί το κτίριο στο τοπογραφικό. anchor: συντεταγμένες τοπογραφικού (m) της αρχής της κάτοψης· rotationDeg: στροφή· groundLevel: απόλυτο υψόμετρο του ±0.00 (null = αυτόματα)· flattenMargin: περιθώριο διαμόρφωσης σε μέτρα· terrainMethod: τρόπος παρεμβολής του εδάφους· auto true: κουμπώνει στο περίγραμμα κτιρίου του τοπογραφικού.",
    {
      "anchor?": listOf(number()),
      "rotationDeg?": number(),
      "groundLevel?": orNull(number()),
      "flattenMargin?": number(),
      "terrainMethod?": choice(["tin", "idw"]),
      "auto?": flag(),
    },
  ),
  tool(
    "add_opening",
    "Προσθέτει πόρτα ή παράθυρο που λείπει, σε συντεταγμένες μοντέλου σε μέτρα (όπως στον κάναβο της εικόνας), πάνω ή δίπλα στον τοίχο του. Πλάτος σε μέτρα· storey: ο όροφος όπως στο πλαίσιο, αλλιώς αυτός που φαίνεται.",
    { kind: choice(["door", "window"]), ...PLACE, "storey?": number(), width: number() },
  ),
  tool("remove_opening", "Αφαιρεί λανθασμένο άνοιγμα: το πλησιέστερο στο x, y, έως 0,5 m.", {
    ...PLACE,
    "storey?": number(),
  }),
  tool("rename_room", "Μετονομάζει τον χώρο που περιέχει το σημείο x, y (μέτρα) στον όροφο storey.", {
    ...PLACE,
    "storey?": number(),
    name: text(),
  }),
  tool("set_wall_thickness", "Ορίζει τα πάχη τοίχων σε μέτρα, για σχέδια όπου οι τοίχοι είναι μονές γραμμές.", {
    exterior: number(),
    interior: number(),
  }),
];
