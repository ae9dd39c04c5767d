import { useRef, useState } from "react";
import type { DxfModel } from "../../../shared/dxf/model";
import type { Interpretation } from "../../../shared/interpretation/record";
import { AiButton } from "../../account/AiButton";
import { estimateAction } from "../../account/estimates";
import { AiNotes } from "../../ai/AiNotes";
import { BriefField } from "../../ai/BriefField";
import { runInterpretation } from "../../ai/interpretDrawing";
import { buildModel } from "../../building/buildModel";
import { useKnownPlans } from "../../building/useKnownPlans";
import { Badge } from "../../components/Badge";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { FloorTabs } from "../../drawings/FloorTabs";
import { PlanCanvas } from "../../plan2d/PlanCanvas";
import { store, useActiveFloor, useIsBusy, useStore } from "../../store/store";
import { StageTitle } from "../StageTitle";
import { BlockRoles } from "./BlockRoles";
import styles from "./InterpretStage.module.css";
import { LayerRoles } from "./LayerRoles";
import { UnitsCard } from "./UnitsCard";
import { useHiddenLayers } from "./useHiddenLayers";

/** What the drawing was taken to mean, beside the drawing itself; every role can be corrected. */
export function InterpretStage() {
  const floor = useActiveFloor();
  const [highlighted, highlight] = useState<string | null>(null);
  const [hints, setHints] = useState("");
  const { hidden, show } = useHiddenLayers(floor);
  const column = useRef<HTMLDivElement>(null);
  const isBusy = useIsBusy();
  useKnownPlans();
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
        text="Το Claude «διαβάζει» το σχέδιο (εικόνα + λίστα layers/blocks/κειμένων) και προτείνει τι είναι τοίχος, πόρτα, παράθυρο κ.λπ. Μπορείς να διορθώσεις κάθε ρόλο χειροκίνητα — κλικ σε γραμμή στην κάτοψη επιλέγει το layer της."
        actions={
          <>
            <AiButton icon="✨" estimate={() => estimateReading(dxf)} action={() => readWithClaude(hints)}>
              Ερμηνεία με Claude
            </AiButton>
            <Button tone="primary" disabled={isBusy} onClick={accept}>
              Αποδοχή ερμηνείας → Παράμετροι
            </Button>
          </>
        }
      >
        Ερμηνεία της κάτοψης
      </StageTitle>
      <div className={styles.floors}>
        <FloorTabs compact />
        <Badge>{sourceText(interpretation)}</Badge>
      </div>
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
          <BriefField
            label="Υποδείξεις προς το Claude (προαιρετικά) — π.χ. «μονάδες cm», «το layer ΚΟΥΦ είναι παράθυρα», «ισόγειο μονοκατοικίας»"
            placeholder="Πληροφορίες που δεν προκύπτουν από το σχέδιο"
            value={hints}
            onChange={setHints}
          />
          {interpretation.notes && <Notes interpretation={interpretation} />}
          <KnownWalls interpretation={interpretation} />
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

/** The roles beside the plan may say otherwise. */
function KnownWalls({ interpretation: { plan, corrected } }: { interpretation: Interpretation }) {
  if (!corrected && !plan?.found) return null;
  return (
    <p className={styles.notes}>
      {corrected
        ? "Οι τοίχοι και τα ανοίγματα είναι όπως διορθώθηκαν στην 3D κάτοψη"
        : "Οι τοίχοι βρέθηκαν από τις γραμμές του σχεδίου"}
      : από αυτούς χτίζεται το κτίριο, όποιον ρόλο κι αν γράφει το layer τους.
    </p>
  );
}

const Notes = ({ interpretation: { notes, source } }: { interpretation: Interpretation }) =>
  source === "claude" ? <AiNotes text={notes} /> : <p className={styles.notes}>{notes}</p>;

function sourceText({ source, model = "" }: Interpretation): string {
  if (source === "claude") return `Claude · ${model}`;
  return source === "user" ? "χειροκίνητη επεξεργασία" : "ευρετική (χωρίς AI)";
}

/** The summary grows with the drawing's layers and texts. */
const estimateReading = ({ layers, texts }: DxfModel) =>
  estimateAction("interpret", { textChars: Math.min(40_000, (layers.length + texts.length) * 60) });

async function readWithClaude(hints: string): Promise<void> {
  await runInterpretation(hints.trim());
  store().completeStage("interpret");
}

async function accept(): Promise<void> {
  const { completeStage, setError, setStage } = useStore.getState();
  setError(null);
  if (!(await buildModel())) return;
  completeStage("interpret");
  setStage("params");
}
