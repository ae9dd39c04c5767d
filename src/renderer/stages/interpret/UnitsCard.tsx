import { unitEvidence } from "../../../shared/bim/doubts";
import type { DxfModel } from "../../../shared/dxf/model";
import { bboxSize } from "../../../shared/geometry/box";
import type { DrawingUnit, Interpretation } from "../../../shared/interpretation/record";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { Select } from "../../components/controls";
import { Field, FieldGrid } from "../../components/Field";
import { NumberField } from "../../components/NumberField";
import { withSureUnit, withThickness } from "../../drawings/edits";
import { useStore } from "../../store/store";
import styles from "./InterpretStage.module.css";

const UNITS: readonly DrawingUnit[] = ["mm", "cm", "m", "in", "ft"];

export function UnitsCard({ dxf, interpretation }: { dxf: DxfModel; interpretation: Interpretation }) {
  const { setUnit, updateInterpretation } = useStore.getState();
  const { units, wallThicknessHints } = interpretation;
  const offered = UNITS.includes(units.unit) ? UNITS : [units.unit, ...UNITS];
  const thickness = (side: keyof typeof wallThicknessHints) => ({
    value: wallThicknessHints[side],
    min: 0.01,
    step: 0.01,
    onChange: (metres: number) => updateInterpretation(withThickness(side, metres)),
    empty: () => updateInterpretation(withThickness(side, 0)),
  });
  return (
    <Card title="Μονάδες & πάχη">
      <FieldGrid columns={3}>
        <Field label="Μονάδα σχεδίου">
          <Select value={units.unit} options={offered.map((unit) => [unit, unit])} onChange={setUnit} />
        </Field>
        <Field label="Εξωτ. τοίχος (m)*">
          <NumberField {...thickness("exterior")} />
        </Field>
        <Field label="Εσωτ. τοίχος (m)*">
          <NumberField {...thickness("interior")} />
        </Field>
      </FieldGrid>
      <UnitQuestion dxf={dxf} units={units} />
      {dxf.bbox && (
        <p>
          Με αυτή τη μονάδα το σχέδιο έχει έκταση{" "}
          <strong className={styles.size}>
            {bboxSize(dxf.bbox)
              .map((length) => (length * units.toMeters).toFixed(1))
              .join(" × ")}{" "}
            m
          </strong>
          .
        </p>
      )}
      <small className={styles.footnote}>
        * Χρησιμοποιούνται μόνο όταν οι τοίχοι είναι σχεδιασμένοι με μονή γραμμή· αλλιώς το πάχος μετριέται από τις
        διπλές γραμμές.
      </small>
    </Card>
  );
}

/** Asked once, where another unit would fit as well; said as long as the unit makes doors that nobody can use. */
function UnitQuestion({ dxf, units }: { dxf: DxfModel; units: Interpretation["units"] }) {
  const evidence = unitEvidence(dxf, units);
  if (!evidence || (!units.unsure && evidence.isPossible)) return null;
  const keep = () => useStore.getState().updateInterpretation(withSureUnit);
  return (
    <div role="note" className={styles.question}>
      <p>
        Με αυτή τη μονάδα <strong>{evidence.words}</strong>.{" "}
        {evidence.isPossible ? "Αν δεν είναι έτσι, διάλεξε άλλη." : "Διάλεξε τη σωστή."}
      </p>
      {units.unsure && evidence.isPossible && <Button onClick={keep}>Σωστά</Button>}
    </div>
  );
}
