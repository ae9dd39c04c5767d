/*
 * Tool bar of the review drawing: select, draw a wall, place a piece, place an opening. It keeps
 * no state; what is active comes in through tools, and each control sends back a patch with only
 * the fields it changes. Picking a kind of piece or opening also switches to its tool, so the next
 * click on the drawing places it. Taking back the last drawn wall is the exception: it acts on the
 * sheet directly.
 */
import type { OpeningKind } from "../../../shared/interpretation/record";
import type { Plan3DSheet } from "../../../shared/plan3d/types";
import { choiceOf } from "../../../shared/reading/furniture/names";
import { OTHER_LABEL } from "../../../shared/reading/furniture/vocabulary";
import { Button } from "../../components/Button";
import { Select, TextField } from "../../components/controls";
import { NumberField } from "../../components/NumberField";
import { PIECE_CHOICES } from "../../plan3d/editor/choices";
import type { Tool, Tools } from "../../plan3d/editor/tools";
import { removeLastWall } from "../../plan3d/sheetActions";
import styles from "./ReviewCard.module.css";

interface ReviewToolsProps {
  sheet: Plan3DSheet;
  tools: Tools;
  /**
   * Fields missing from the patch must keep their value: typing a width, for one, sends no tool
   * and relies on the current one staying.
   */
  onChange(patch: Partial<Tools>): void;
}

/**
 * In the order the select shows them. Picking one also resets the width to the usual one of that
 * kind: a door widened to 2 m and then changed to a window becomes 1.2.
 */
const OPENINGS: readonly (readonly [OpeningKind, string])[] = [
  ["door", "πόρτα / μπαλκονόπορτα"],
  ["window", "παράθυρο"],
];
/** Metres. */
const USUAL_WIDTH: Readonly<Record<OpeningKind, number>> = { door: 1.4, window: 1.2 };
/**
 * Metres, like the widths above. The bounds are given to the field and also applied when its value
 * comes back, so 0.3 is stored as 0.5.
 */
const NARROWEST = 0.5;
/**
 * The upper end of the same range: a typed 8 is stored as 6.
 */
const WIDEST = 6;

/** Walls of layers stay as they are drawn. */
const ON_WALL = "Κλικ σε τοίχο: μπαίνει ή βγαίνει από το μοντέλο.";
/**
 * Stands alone in the tooltip of select for walls from layers; with walls read by Claude the line
 * about clicking walls goes before it.
 */
const ON_OTHERS =
  "Κλικ σε άνοιγμα: παράθυρο ή μπαλκονόπορτα, πλάτος. Έπιπλο: σύρσιμο, λαβές για διαστάσεις και περιστροφή, κλικ για τα υπόλοιπα. Κλικ σε χώρο: όνομα.";

/** A tool and what it places are one control. */
export function ReviewTools({ sheet, tools, onChange }: ReviewToolsProps) {
  // A placeKind of generic stands for the choice of something not in the list: it opens the text
  // field for a label, and focusing that field picks the furniture tool again.
  const { tool, placeKind, placeLabel, openKind, openWidth } = tools;
  // Pressing the active tool goes back to select: with wall active, wall gives select, and
  // furniture gives furniture.
  const toggle = (one: Tool) => onChange({ tool: tool === one ? "select" : one });
  // Good layers need no walls drawn by hand.
  const canDrawWalls = sheet.mode === "claude" || sheet.weakLayers;
  // Walls drawn earlier can still be taken back when drawing is no longer offered. Where drawing
  // is offered, the button stays in place and is merely disabled at zero walls.
  const hasDrawn = sheet.extraWalls.length > 0;
  return (
    <div className={styles.tools}>
      <Button
        small
        on={tool === "select"}
        title={sheet.mode === "claude" ? `${ON_WALL} ${ON_OTHERS}` : ON_OTHERS}
        onClick={() => onChange({ tool: "select" })}
      >
        Επιλογή
      </Button>
      {canDrawWalls && (
        <Button
          small
          on={tool === "wall"}
          title="Δύο κλικ: τα άκρα ενός τοίχου που λείπει. Κουμπώνει στις γραμμές του σχεδίου όπου υπάρχουν."
          onClick={() => toggle("wall")}
        >
          + Τοίχος
        </Button>
      )}
      {(canDrawWalls || hasDrawn) && (
        <Button
          small
          // Never gone: its room would move the plan.
          disabled={!hasDrawn}
          title="Αφαιρεί τον τελευταίο τοίχο που σχεδίασες"
          onClick={() => removeLastWall(sheet.id)}
        >
          ↶ τοίχος
        </Button>
      )}
      <div className={styles.tool}>
        <Button
          small
          on={tool === "furniture"}
          title="Κλικ εκεί που θα μπει το έπιπλο"
          onClick={() => toggle("furniture")}
        >
          + Έπιπλο
        </Button>
        <Select
          aria-label="Έπιπλο"
          title="Τι έπιπλο βάζει το «+ Έπιπλο». «Άλλο»: ό,τι δεν είναι στη λίστα, με δικό σου όνομα (π.χ. νησίδα κουζίνας)"
          value={choiceOf(placeKind)}
          options={PIECE_CHOICES}
          onChange={(choice) => onChange({ placeKind: choice === OTHER_LABEL ? "generic" : choice, tool: "furniture" })}
        />
        {placeKind === "generic" && (
          <TextField
            aria-label="Τι είναι"
            title="Τι είναι αυτό που βάζεις, με δικά σου λόγια. Φαίνεται πάνω στην κάτοψη και πηγαίνει στο prompt της εικόνας AI"
            placeholder="τι είναι; π.χ. νησίδα κουζίνας"
            maxLength={80}
            value={placeLabel}
            onFocus={() => onChange({ tool: "furniture" })}
            onChange={(event) => onChange({ placeLabel: event.target.value })}
          />
        )}
      </div>
      <div className={styles.tool}>
        <Button
          small
          on={tool === "opening"}
          title="Κλικ πάνω σε τοίχο: μπαίνει άνοιγμα στο σημείο αυτό"
          onClick={() => toggle("opening")}
        >
          + Άνοιγμα
        </Button>
        <Select
          aria-label="Είδος ανοίγματος"
          title="Τι βάζει το «+ Άνοιγμα»"
          value={openKind}
          options={OPENINGS}
          onChange={(kind) => onChange({ openKind: kind, openWidth: USUAL_WIDTH[kind], tool: "opening" })}
        />
        <NumberField
          store="leaving"
          digits={3}
          aria-label="Πλάτος του ανοίγματος (m)"
          title="Πλάτος του ανοίγματος (m)"
          value={openWidth}
          min={NARROWEST}
          max={WIDEST}
          step={0.1}
          empty={() => onChange({ openWidth: USUAL_WIDTH.window })}
          onChange={(width) =>
            onChange({ openWidth: width ? Math.min(WIDEST, Math.max(NARROWEST, width)) : USUAL_WIDTH.window })
          }
        />
      </div>
    </div>
  );
}
