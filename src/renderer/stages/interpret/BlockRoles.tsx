import { memo } from "react";
import { blockOf, type DxfModel } from "../../../shared/dxf/model";
import type { BlockRole } from "../../../shared/interpretation/layerRoles";
import type { BlockAssignment } from "../../../shared/interpretation/record";
import { Card } from "../../components/Card";
import { Select } from "../../components/controls";
import { Table } from "../../components/Table";
import { withBlockRole } from "../../drawings/edits";
import { NameInDrawing } from "../../drawings/NameInDrawing";
import { useStore } from "../../store/store";
import styles from "./InterpretStage.module.css";

const BLOCK_ROLES: readonly (readonly [role: BlockRole, label: string])[] = [
  ["door", "Πόρτα"],
  ["window", "Παράθυρο"],
  ["furniture", "Έπιπλο"],
  ["fixture", "Είδος υγιεινής"],
  ["column", "Υποστύλωμα"],
  ["tree", "Δέντρο"],
  ["other", "Άλλο / ανά layer"],
];

export function BlockRoles({ dxf, blocks }: { dxf: DxfModel; blocks: readonly BlockAssignment[] }) {
  return (
    <Card title="Blocks">
      <Table columns={["Block", { number: "Χρήσεις" }, "Ρόλος"]} className={styles.blocks}>
        {blocks.map((block) => (
          <BlockRow key={block.name} block={block} uses={blockOf(dxf.blocks, block.name)?.insertCount ?? 0} />
        ))}
      </Table>
    </Card>
  );
}

const BlockRow = memo(({ block: { name, role, note }, uses }: { block: BlockAssignment; uses: number }) => (
  <tr>
    <td>
      <NameInDrawing note={note}>{name}</NameInDrawing>
    </td>
    <td className="number">{uses}</td>
    <td>
      <Select
        value={role}
        options={BLOCK_ROLES}
        aria-label={`Ρόλος: ${name}`}
        onChange={(chosen) => useStore.getState().updateInterpretation(withBlockRole(name, chosen))}
      />
    </td>
  </tr>
));
