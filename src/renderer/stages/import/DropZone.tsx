import { useState } from "react";
import { Button } from "../../components/Button";
import picture from "../../components/planToModel.svg";
import { openPlan } from "../../drawings/drawingCommands";
import { findDropped } from "../../drawings/dropped";
import { isModel, openDroppedModel, openModel } from "../../models/modelCommands";
import { useIsBusy, useStore } from "../../store/store";
import styles from "./DropZone.module.css";

/** The first thing that a new user sees: give it a drawing or a model. */
export function DropZone() {
  const isBusy = useIsBusy();
  const [isOver, setIsOver] = useState(false);
  return (
    <section
      className={styles.zone}
      data-over={isOver}
      aria-label="Σχέδιο ή μοντέλο"
      onDragOver={(event) => {
        event.preventDefault();
        setIsOver(true);
      }}
      onDragLeave={(event) => {
        // Going over to something inside is no leaving.
        if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setIsOver(false);
      }}
      onDrop={(event) => {
        event.preventDefault();
        setIsOver(false);
        openDropped(event.dataTransfer);
      }}
    >
      <img src={picture} alt="" />
      <div className={styles.words}>
        <h2>Σύρε εδώ σχέδια, τον φάκελό τους ή ένα μοντέλο</h2>
        <p>
          <strong>Σχέδια .dxf / .dwg:</strong> οι κατόψεις ξεχωρίζουν από όψεις και τομές και γίνονται όροφοι. Έπειτα
          ελέγχεις τι είναι τοίχος, πόρτα ή παράθυρο, ορίζεις ύψη και στέγη, και το μοντέλο χτίζεται.
        </p>
        <p>
          <strong>Μοντέλο .ifc / .obj / .glb:</strong> τοίχοι, ανοίγματα, πλάκες, χώροι και όροφοι ενός IFC γίνονται
          στοιχεία Tirva. OBJ και GLB μένουν γεωμετρία, με τα υλικά τους.
        </p>
        <div className={styles.choose}>
          <Button tone="primary" disabled={isBusy} onClick={() => openPlan()}>
            Κάτοψη DXF / DWG…
          </Button>
          <Button disabled={isBusy} onClick={() => openModel()}>
            Μοντέλο IFC / OBJ / GLB…
          </Button>
        </div>
      </div>
    </section>
  );
}

/** A model alone is the building; drawings and folders are read together, as one. */
function openDropped(transfer: DataTransfer): void {
  const files = [...transfer.files];
  const { ui, setError } = useStore.getState();
  if (ui.busy || files.length === 0) return;
  if (files.some(({ name }) => /\.json$/i.test(name))) {
    setError("Ένα αποθηκευμένο έργο ανοίγει με το «Άνοιγμα έργου», πάνω δεξιά.");
    return;
  }
  const hasFolder = [...transfer.items].some((item) => item.webkitGetAsEntry()?.isDirectory);
  const hasDrawing = hasFolder || files.some(({ name }) => /\.(dxf|dwg)$/i.test(name));
  const model = hasDrawing ? undefined : files.find(isModel);
  if (model) openDroppedModel(model);
  else openPlan(findDropped(transfer));
}
