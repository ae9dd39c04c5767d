import { memo, useMemo } from "react";
import type { DxfModel } from "../../../shared/dxf/model";
import { LAYER_ROLE_LABELS, LAYER_ROLES } from "../../../shared/interpretation/layerRoles";
import type { LayerAssignment } from "../../../shared/interpretation/record";
import { Card } from "../../components/Card";
import { Select } from "../../components/controls";
import { Swatch } from "../../components/Swatch";
import { Table } from "../../components/Table";
import { withLayerRole } from "../../drawings/edits";
import { NameInDrawing } from "../../drawings/NameInDrawing";
import { ROLE_COLORS } from "../../plan2d/roleColors";
import { useStore } from "../../store/store";
import styles from "./InterpretStage.module.css";

interface Pointing {
  /** In the drawing beside the table. */
  onShow(layer: string, shown: boolean): void;
  onHighlight(layer: string | null): void;
}

interface LayerRolesProps extends Pointing {
  dxf: DxfModel;
  layers: readonly LayerAssignment[];
  hidden: ReadonlySet<string>;
  highlighted: string | null;
}

export function LayerRoles({ dxf, layers, hidden, highlighted, ...pointing }: LayerRolesProps) {
  const totals = useMemo(() => new Map(dxf.layers.map(({ name, total }) => [name, total])), [dxf]);
  return (
    <Card title="Ρόλοι layers">
      <small className={styles.footnote}>
        Πόρτες και παράθυρα στο ίδιο layer; Διάλεξε «Παράθυρα»: όσα έχουν τόξο πόρτας γίνονται πόρτες.
      </small>
      <Table
        marks
        columns={["", "Layer", "Ρόλος", { number: "Εμπ.", whole: "Εμπιστοσύνη: πόσο σίγουρος είναι ο ρόλος" }]}
        className={styles.layers}
      >
        {layers.map((layer) => (
          <LayerRow
            key={layer.name}
            layer={layer}
            total={totals.get(layer.name) ?? 0}
            shown={!hidden.has(layer.name)}
            highlighted={highlighted === layer.name}
            {...pointing}
          />
        ))}
      </Table>
    </Card>
  );
}

const ROLES = LAYER_ROLES.map((role) => [role, LAYER_ROLE_LABELS[role]] as const);

interface LayerRowProps extends Pointing {
  layer: LayerAssignment;
  total: number;
  shown: boolean;
  highlighted: boolean;
}

/** Drawn anew only when its own layer changes: a drawing may have hundreds. */
const LayerRow = memo(({ layer, total, shown, highlighted, onShow, onHighlight }: LayerRowProps) => {
  const { name, role, confidence, note } = layer;
  return (
    <tr
      data-layer={name}
      aria-selected={highlighted}
      onMouseEnter={() => onHighlight(name)}
      onMouseLeave={() => onHighlight(null)}
      onFocus={() => onHighlight(name)}
      onBlur={() => onHighlight(null)}
    >
      <td>
        <input
          type="checkbox"
          className={styles.shown}
          checked={shown}
          title="Εμφάνιση στην κάτοψη"
          aria-label={`Εμφάνιση στην κάτοψη: ${name}`}
          onChange={(event) => onShow(name, event.target.checked)}
        />
      </td>
      <td>
        <Swatch color={ROLE_COLORS[role]}>
          <NameInDrawing note={note}>{name}</NameInDrawing>
          <small>({total})</small>
        </Swatch>
      </td>
      <td>
        <Select
          value={role}
          options={ROLES}
          aria-label={`Ρόλος: ${name}`}
          onChange={(chosen) => useStore.getState().updateInterpretation(withLayerRole(name, chosen))}
        />
      </td>
      <td className="number">{Math.round(confidence * 100)}%</td>
    </tr>
  );
});
