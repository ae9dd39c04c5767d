import { DEFAULT_PARAMS } from "../../../shared/bim/params";
import { buildModel } from "../../building/buildModel";
import { Button } from "../../components/Button";
import { useIsBusy, useStore } from "../../store/store";
import { StageTitle } from "../StageTitle";
import { BuildingCard } from "./BuildingCard";
import styles from "./ParamsStage.module.css";
import { PlaceCard } from "./PlaceCard";
import { QuestionsCard } from "./QuestionsCard";
import { questionsOf } from "./questions";

/** What a plan doesn't tell: heights, storeys, roof, and where the building stands. */
export function ParamsStage() {
  const source = useStore((state) => state.project.source);
  const floors = useStore((state) => state.project.floors);
  const params = useStore((state) => state.project.params) ?? DEFAULT_PARAMS;
  const questions = questionsOf(floors);
  const isBusy = useIsBusy();
  return (
    <>
      <StageTitle
        stage="params"
        text={source === "dxf" ? FROM_DRAWINGS : <FromModel kind={source === "ifc" ? "IFC" : "OBJ/GLB"} />}
        actions={
          <Button tone="primary" disabled={isBusy} onClick={proceed}>
            {source === "dxf" ? "Δημιουργία BIM →" : "Στο BIM →"}
          </Button>
        }
      >
        Παράμετροι κατασκευής
      </StageTitle>
      <div className={styles.columns}>
        <BuildingCard params={params} floors={floors} />
        <div className={styles.column}>
          <PlaceCard params={params} />
          {questions.length > 0 && <QuestionsCard questions={questions} answers={params.extra} />}
        </div>
      </div>
    </>
  );
}

const FROM_DRAWINGS =
  "Ό,τι δεν προκύπτει από τη δισδιάστατη κάτοψη: ύψη, όροφοι, στέγη, προσανατολισμός και τοποθεσία (για τον ήλιο). Οι αλλαγές ξαναχτίζουν αυτόματα το μοντέλο BIM.";

const FromModel = ({ kind }: { kind: string }) => (
  <>
    Το μοντέλο προήλθε από εισαγωγή ({kind}): όροφοι, ύψη και γεωμετρία είναι όπως στο αρχείο και δεν
    ανακατασκευάζονται. Εδώ ρυθμίζεις μόνο <strong>προσανατολισμό (Βορράς)</strong> και <strong>τοποθεσία</strong> για
    τον ήλιο — τα υπόλοιπα πεδία δεν επηρεάζουν το εισαγόμενο μοντέλο.
  </>
);

async function proceed(): Promise<void> {
  const { completeStage, setError, setStage } = useStore.getState();
  setError(null);
  if (!(await buildModel())) return;
  completeStage("params");
  setStage("bim");
}
