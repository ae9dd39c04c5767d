import type { Plan3DSheet } from "../../../shared/plan3d/types";
import { Card } from "../../components/Card";

/** The floor's drawing with what was read of it, corrected by click. */
export function ReviewCard({ sheet }: { sheet: Plan3DSheet }) {
  return <Card title="Έλεγχος με κλικ">{sheet.title}</Card>;
}
