/*
 * Chooses the one line of help shown for the editor's state. The tool in hand decides first, then
 * whether something is selected, then what lies under the pointer, and last a general line on what
 * can be clicked. Hits come from `hitAt` and are looked up again in the same `ShownSheet`. Nothing
 * is stored, so the text follows from the arguments alone.
 */
import type { Point } from "../../../shared/geometry/vector";
import { FURNITURE_NAMES, pieceTitle } from "../../../shared/reading/furniture/names";
import type { Hit } from "./hits";
import { isOn, type ShownSheet } from "./shownSheet";
import type { Tools } from "./tools";

interface HintState {
  tools: Tools;
  /** Of a wall that is being drawn. */
  firstEnd: Point | null;
  hasSelection: boolean;
  hover: Hit | null;
}

/** What the next gesture does. */
export function hintOf(shown: ShownSheet, { tools, firstEnd, hasSelection, hover }: HintState): string {
  switch (tools.tool) {
    case "wall":
      return firstEnd ? "Κλικ στο άλλο άκρο του τοίχου (Esc: άκυρο)" : "Κλικ στο ένα άκρο του νέου τοίχου";
    case "furniture":
      return `Κλικ εκεί που θα μπει: ${placedName(tools)}`;
    case "opening": {
      const what = tools.openKind === "door" ? "πόρτα / μπαλκονόπορτα" : "παράθυρο";
      return `Κλικ πάνω σε τοίχο: μπαίνει ${what} πλάτους ${tools.openWidth.toFixed(2)} m`;
    }
  }
  // Reached only when no case above has returned, as with "select". A selection outranks the
  // hover, so its handles stay explained while the pointer passes over other things.
  if (hasSelection) {
    return "Σύρσιμο: μετακίνηση · λευκές λαβές: διαστάσεις · κίτρινη λαβή: περιστροφή ανά 15° (με Shift ελεύθερα) · από κάτω: είδος, ακριβείς διαστάσεις, εμφάνιση";
  }
  // Null comes from having no hit, and also from a hovered room whose id is no longer among the
  // shown rooms; both end in the idle text.
  return (hover && hoverHint(shown, hover)) ?? idleHint(shown);
}

/** Walls of good layers stay as they are drawn. */
function idleHint({ numbered, userWalls }: ShownSheet): string {
  const wall = numbered.length + userWalls.length > 0 ? "τοίχο, " : "";
  return `Ροδέλα: ζουμ · σύρσιμο σε κενό: μετακίνηση της κάτοψης · κλικ σε ${wall}άνοιγμα, έπιπλο ή χώρο: αλλαγή`;
}

function placedName({ placeKind, placeLabel }: Tools): string {
  // A label of blanks alone counts as none, so the generic name is shown with the note that it can
  // be written later.
  if (placeKind !== "generic") return pieceTitle({ kind: placeKind });
  return placeLabel.trim()
    ? `«${placeLabel.trim()}»`
    : `${FURNITURE_NAMES.generic} (το όνομά του γράφεται και μετά, στο πλαίσιό του)`;
}

function hoverHint(shown: ShownSheet, hover: Hit): string | null {
  switch (hover.is) {
    case "wall":
      // The hint tells what the click changes to, so a wall that stands in the model is offered
      // for removal.
      return isOn(shown, hover.n) ? "Κλικ: να μην είναι τοίχος" : "Κλικ: να γίνει τοίχος";
    case "object":
      return `Αντικείμενο ${hover.n} του σχεδίου · κλικ: τι έπιπλο είναι`;
    case "piece":
      return `${pieceTitle(shown.pieces.find(({ id }) => id === hover.id))} · σύρσιμο: μετακίνηση · κλικ: επιλογή και αλλαγές`;
    case "opening": {
      const kind = hover.opening.kind === "door" ? "Πόρτα / μπαλκονόπορτα" : "Παράθυρο";
      return `${kind} · κλικ: αλλαγή είδους, πλάτος, αφαίρεση`;
    }
    case "room": {
      const room = shown.rooms.find(({ id }) => id === hover.id);
      return room ? `Χώρος «${room.name}» · κλικ: όνομα χώρου` : null;
    }
  }
}
