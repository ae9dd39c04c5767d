/*
 * Shows an imported model: its storeys, counts, size and warnings in one card, its meshes grouped
 * in a table in another. The project's source decides the title and whether meshes are grouped by
 * IFC class or by name. The reading options only pass through here: they come from the stage, are
 * edited in ModelOptions, and are used again when another file is opened.
 */
import { useMemo } from "react";
import type { BimModel } from "../../../shared/bim/model";
import { bboxSize } from "../../../shared/geometry/box";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { Facts } from "../../components/Facts";
import { Table } from "../../components/Table";
import { openModel } from "../../models/modelCommands";
import type { ModelImportOptions } from "../../models/modelImport";
import { useIsBusy, useStore } from "../../store/store";
import { geometryGroups } from "./geometryGroups";
import styles from "./ImportStage.module.css";
import { ModelOptions } from "./ModelOptions";

interface ModelCardsProps {
  bim: BimModel;
  options: ModelImportOptions;
  /**
   * Gets only the options that changed; whoever holds them merges them into the rest.
   */
  onChange(patch: ModelImportOptions): void;
}

/** What is known of an imported model, and how its file could be read otherwise. */
export function ModelCards({ bim, ...reading }: ModelCardsProps) {
  // An IFC file gives each mesh a class worth grouping by. Other sources are grouped by the names
  // of their meshes.
  const source = useStore((state) => state.project.source);
  return (
    <div className={styles.cards}>
      <ModelCard bim={bim} title={source === "ifc" ? "Μοντέλο (IFC)" : "Μοντέλο (meshes)"} {...reading} />
      <div className={styles.list}>
        <GeometryCard bim={bim} by={source === "ifc" ? "ifcType" : "name"} />
      </div>
    </div>
  );
}

/**
 * Counted after repeated warnings are dropped: ten warnings of three kinds give three lines. The
 * first of each kind keeps its place, and as the text is also the key of its line, it has to be
 * unique.
 */
const MAX_WARNINGS = 8;

/**
 * The rest of the props, options and onChange, goes on to ModelOptions unchanged. The button for
 * another file passes the same options, so a choice made here also holds for the next file without
 * importing this one again.
 */
function ModelCard({ bim, title, ...reading }: ModelCardsProps & { title: string }) {
  const isBusy = useIsBusy();
  const { storeys, stats, bbox, bbox3, warnings } = bim;
  // Both counts can be absent from the stats, and then read as 0.
  const { importedMeshes = 0, importedTriangles = 0 } = stats;
  // Width and depth come from the box of the plan; the third number is the highest point, measured
  // from zero. One decimal each: 12.34 reads "12.3".
  const size = [...bboxSize(bbox), bbox3.max[2]].map((length) => length.toFixed(1));
  return (
    <Card title={title}>
      <Facts
        lines={[
          ["Όροφοι", storeys.map(({ name, elevation }) => `${name} (+${elevation.toFixed(2)})`).join(", ")],
          ["Τοίχοι / ανοίγματα", `${stats.walls} / ${stats.doors + stats.windows}`],
          ["Πλάκες / χώροι / υποστυλώματα", `${stats.slabs} / ${stats.spaces} / ${stats.columns}`],
          ["Γεωμετρία (meshes)", `${importedMeshes} (${importedTriangles.toLocaleString("el-GR")} τρίγωνα)`],
          ["Διαστάσεις", `${size.join(" × ")} m`],
        ]}
      />
      <ModelOptions {...reading} />
      {warnings.length > 0 && (
        <ul className={styles.warnings}>
          {[...new Set(warnings)].slice(0, MAX_WARNINGS).map((warning) => (
            <li key={warning}>⚠ {warning}</li>
          ))}
        </ul>
      )}
      <div className={styles.actions}>
        <Button tone="primary" onClick={() => useStore.getState().setStage("bim")}>
          Συνέχεια στο BIM →
        </Button>
        <Button disabled={isBusy} onClick={() => openModel(reading.options)}>
          Άλλο αρχείο…
        </Button>
      </div>
    </Card>
  );
}

/**
 * Lists whole groups, not single meshes, each with its count, triangles and one material.
 */
function GeometryCard({ bim, by }: { bim: BimModel; by: "ifcType" | "name" }) {
  // Grouping is repeated only when the meshes or the way of grouping change. The empty list is
  // made inside, since a new one among the dependencies would differ at every render and undo the
  // memo.
  const groups = useMemo(() => geometryGroups(bim.imported ?? [], by), [bim.imported, by]);
  return (
    <Card title="Στοιχεία γεωμετρίας">
      <Table columns={["Κλάση / όνομα", { number: "Τρίγωνα" }, "Υλικό"]}>
        {groups.map(({ key, count, triangles, material }) => (
          <tr key={key}>
            <td>
              {key} <small className={styles.count}>×{count}</small>
            </td>
            <td className="number">{triangles.toLocaleString("el-GR")}</td>
            <td>{material}</td>
          </tr>
        ))}
      </Table>
    </Card>
  );
}
