/*
 * Computes the quantities of the model and shows them as a list of totals, a table of doors and
 * windows, and a table of outer surfaces by orientation. Everything comes from a single
 * computeQuantities result, so the three parts agree with each other. The tab changes nothing and
 * keeps no state of its own.
 */
import type { BimModel } from "../../../shared/bim/model";
import { DEFAULT_PARAMS } from "../../../shared/bim/params";
import { computeQuantities, type QuantityTakeoff } from "../../../shared/export/quantities";
import { Card } from "../../components/Card";
import { Table } from "../../components/Table";
import { useStore } from "../../store/store";
import styles from "./BimStage.module.css";

/** What there is to build, in numbers. */
export function QuantitiesTab({ bim }: { bim: BimModel }) {
  // A project without parameters uses the default north angle. The angle is passed to the
  // calculation and also printed in the title of the orientation table.
  const northAngleDeg = useStore(({ project }) => (project.params ?? DEFAULT_PARAMS).northAngleDeg);
  // Worked out anew on each render, so the figures follow the model and the angle without any
  // cache to clear.
  const quantities = computeQuantities(bim, { northAngleDeg });
  // Without a storey there is nothing to measure, and a sheet of zeros would say little.
  if (quantities.storeys.length === 0) return null;
  // Schedule rows are keyed by kind, width and height together, so these must differ from row to
  // row. Orientations with neither wall nor glazing are left out; one of the two above zero is
  // enough to keep the row.
  return (
    <div className={styles.sheet}>
      <dl className={styles.figures}>
        {figuresOf(quantities).map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      <Card title="Πίνακας κουφωμάτων">
        <Table columns={["Τύπος", { number: "Πλάτος" }, { number: "Ύψος" }, { number: "Τεμ." }, { number: "Εμβαδόν" }]}>
          {quantities.schedule.map(({ kind, width, height, count, area }) => (
            <tr key={`${kind} ${width} ${height}`}>
              <td>{kind === "door" ? "Πόρτα" : "Παράθυρο"}</td>
              <td className="number">{width.toFixed(2)}</td>
              <td className="number">{height.toFixed(2)}</td>
              <td className="number">{count}</td>
              <td className="number">{area.toFixed(2)} m²</td>
            </tr>
          ))}
        </Table>
      </Card>
      <Card title={`Εξωτερικές επιφάνειες ανά προσανατολισμό (Βορράς ${northAngleDeg}°)`}>
        <Table columns={["Προσ.", { number: "Τοιχοποιία" }, { number: "Υαλοπίνακες" }]}>
          {quantities.orientation
            .filter(({ wallArea, glazingArea }) => wallArea > 0 || glazingArea > 0)
            .map(({ label, wallArea, glazingArea }) => (
              <tr key={label}>
                <td>{label}</td>
                <td className="number">{wallArea.toFixed(2)} m²</td>
                <td className="number">{glazingArea.toFixed(2)} m²</td>
              </tr>
            ))}
        </Table>
      </Card>
      <p className={styles.muted}>Πλήρης εξαγωγή (Markdown / CSV) από το στάδιο «Εξαγωγή».</p>
    </div>
  );
}

/**
 * Values are printed as computeQuantities gives them, with no rounding here. The fence line is
 * spread in only when there are fences, making seven lines instead of six, and satisfies keeps it
 * a pair where it would otherwise widen to string[]. The labels also serve as React keys, so no
 * two may be the same.
 */
const figuresOf = ({ totals, fences }: QuantityTakeoff): [label: string, value: string][] => [
  ["Μικτό εμβαδόν (όλοι οι όροφοι)", `${totals.grossArea} m²`],
  ["Καθαρό εμβαδόν χώρων", `${totals.netArea} m²`],
  ["Εξωτερική τοιχοποιία (καθαρή)", `${totals.extWallAreaNet} m²`],
  ...(fences ? [["Μαντρότοιχοι", `${fences.area} m²`] satisfies [string, string]] : []),
  ["Υαλοπίνακες", `${totals.glazingArea} m² (${totals.windowCount} παράθυρα)`],
  ["Όγκος τοίχων / πλακών", `${totals.wallVolume} / ${totals.slabVolume} m³`],
  ["Στέγη / εξώστες", `${totals.roofArea} / ${totals.balconyArea} m²`],
];
