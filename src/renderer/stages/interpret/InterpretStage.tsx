import { useCallback, useRef, useState } from "react";
import type { Interpretation } from "../../../shared/interpretation/record";
import { buildModel } from "../../building/buildModel";
import { Badge } from "../../components/Badge";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { FloorTabs } from "../../drawings/FloorTabs";
import { PlanCanvas } from "../../plan2d/PlanCanvas";
import { useActiveFloor, useIsBusy, useStore } from "../../store/store";
import { StageTitle } from "../StageTitle";
import { BlockRoles } from "./BlockRoles";
import styles from "./InterpretStage.module.css";
import { LayerRoles } from "./LayerRoles";
import { UnitsCard } from "./UnitsCard";

/** What the drawing was taken to mean, beside the drawing itself; every role can be corrected. */
export function InterpretStage() {
  const floor = useActiveFloor();
  const [highlighted, highlight] = useState<string | null>(null);
  const [hidden, setHidden] = useState<ReadonlySet<string>>(new Set());
  const column = useRef<HTMLDivElement>(null);
  const isBusy = useIsBusy();
  const show = useCallback(
    (layer: string, shown: boolean) =>
      setHidden((old) => (shown ? new Set([...old].filter((name) => name !== layer)) : new Set([...old, layer]))),
    [],
  );
  if (!floor?.dxf || !floor.interpretation) return <p>Δεν υπάρχει DXF.</p>;

  const { dxf, interpretation } = floor;
  const pick = (layer: string | null) => {
    highlight(layer);
    const rows = [...(column.current?.querySelectorAll<HTMLElement>("[data-layer]") ?? [])];
    rows.find((row) => row.dataset.layer === layer)?.scrollIntoView({ block: "nearest" });
  };
  return (
    <>
      <StageTitle
        stage="interpret"
        text="Μπορείς να διορθώσεις κάθε ρόλο χειροκίνητα — κλικ σε γραμμή στην κάτοψη επιλέγει το layer της."
        actions={
          <>
            <Badge>{sourceText(interpretation)}</Badge>
            <Button tone="primary" disabled={isBusy} onClick={accept}>
              Αποδοχή ερμηνείας → Παράμετροι
            </Button>
          </>
        }
      >
        Ερμηνεία της κάτοψης
      </StageTitle>
      <FloorTabs compact />
      <div className={styles.columns}>
        <div className={styles.plan}>
          <PlanCanvas
            key={floor.id}
            model={dxf}
            interp={interpretation}
            highlightLayer={highlighted}
            hiddenLayers={hidden}
            onPickLayer={pick}
          />
          {interpretation.notes && <p className={styles.notes}>{interpretation.notes}</p>}
        </div>
        <div ref={column} className={styles.roles}>
          <UnitsCard dxf={dxf} interpretation={interpretation} />
          <LayerRoles
            dxf={dxf}
            layers={interpretation.layers}
            hidden={hidden}
            highlighted={highlighted}
            onShow={show}
            onHighlight={highlight}
          />
          {interpretation.blocks.length > 0 && <BlockRoles dxf={dxf} blocks={interpretation.blocks} />}
          {interpretation.rooms.length > 0 && (
            <Card title={`Χώροι από κείμενα (${interpretation.rooms.length})`}>
              <p>{interpretation.rooms.map((room) => room.name).join(" · ")}</p>
            </Card>
          )}
        </div>
      </div>
    </>
  );
}

function sourceText({ source, model = "" }: Interpretation): string {
  if (source === "claude") return `Claude · ${model}`;
  return source === "user" ? "χειροκίνητη επεξεργασία" : "ευρετική (χωρίς AI)";
}

async function accept(): Promise<void> {
  const { completeStage, setError, setStage } = useStore.getState();
  setError(null);
  if (!(await buildModel())) return;
  completeStage("interpret");
  setStage("params");
}
