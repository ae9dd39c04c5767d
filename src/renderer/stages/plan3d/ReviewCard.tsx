/*
 * Joins the tool bar, the clickable drawing and its notes for one floor, and holds the state of
 * the tools they share. The bar sends patches, the drawing receives the merged tools, and when a
 * tool is done the drawing asks for select again. The drawing is keyed by the sheet, so another
 * floor starts it afresh.
 */
import { useCallback, useMemo, useState } from "react";
import type { Plan3DSheet } from "../../../shared/plan3d/types";
import { Card } from "../../components/Card";
import { Plan3DReview } from "../../plan3d/editor/Plan3DReview";
import type { Tools } from "../../plan3d/editor/tools";
import { assemblyOf } from "../../plan3d/sheetCache";
import { forgetRefusal } from "../../store/refusal";
import styles from "./ReviewCard.module.css";
import { ReviewNotes } from "./ReviewNotes";
import { ReviewTools } from "./ReviewTools";

const FIRST_TOOLS: Omit<Tools, "wallThickness"> = {
  tool: "select",
  placeKind: "bed",
  placeLabel: "",
  openKind: "door",
  openWidth: 1.4,
};

/** The floor's drawing with what was read of it, corrected by click. */
export function ReviewCard({ sheet, onEmptyRooms }: { sheet: Plan3DSheet; onEmptyRooms(): void }) {
  const [chosen, setChosen] = useState(FIRST_TOOLS);
  const change = useCallback((patch: Partial<Tools>) => {
    // Only a patch that names a tool clears the last refusal; typing a label or a width leaves it.
    if (patch.tool) forgetRefusal();
    setChosen((old) => ({ ...old, ...patch }));
  }, []);
  // Derived on each render and not kept in state, so it follows the walls of the sheet.
  const wallThickness = thinnestWall(sheet);
  const tools = useMemo(() => ({ ...chosen, wallThickness }), [chosen, wallThickness]);
  return (
    <Card title="Έλεγχος με κλικ" className={styles.card}>
      <ReviewTools sheet={sheet} tools={tools} onChange={change} />
      <Plan3DReview key={sheet.id} sheet={sheet} tools={tools} onToolDone={() => change({ tool: "select" })}>
        <ReviewNotes sheet={sheet} onEmptyRooms={onEmptyRooms} />
      </Plan3DReview>
    </Card>
  );
}

/** Metres: of walls that the user draws. */
function thinnestWall(sheet: Plan3DSheet): number {
  const thicknesses = assemblyOf(sheet).stats?.thicknesses ?? [];
  // With walls of 0.25 and 0.1 the result is 0.1. The fallback is needed because Math.min of
  // nothing is Infinity.
  return thicknesses.length > 0 ? Math.min(...thicknesses) : 0.1;
}
