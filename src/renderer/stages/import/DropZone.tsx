import { useState } from "react";
import { Button } from "../../components/Button";
import { openPlan } from "../../drawings/drawingCommands";
import { findDropped } from "../../drawings/dropped";
import { useStore } from "../../store/store";
import styles from "./DropZone.module.css";
import picture from "./planToModel.svg";

/** The first thing that a new user sees: give it a drawing. */
export function DropZone() {
  const busy = useStore((state) => state.ui.busy);
  const [isOver, setIsOver] = useState(false);
  return (
    <section
      className={styles.zone}
      data-over={isOver}
      aria-label="Κάτοψη DXF / DWG"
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
        <h2>Σύρε εδώ σχέδια .dxf / .dwg ή τον φάκελό τους</h2>
        <p>
          Οι κατόψεις ξεχωρίζουν από όψεις και τομές και γίνονται όροφοι. Έπειτα ελέγχεις τι είναι τοίχος, πόρτα ή
          παράθυρο, ορίζεις ύψη και στέγη, και το μοντέλο χτίζεται.
        </p>
        <Button tone="primary" className={styles.choose} disabled={!!busy} onClick={() => openPlan()}>
          {busy ?? "Επιλογή αρχείου…"}
        </Button>
      </div>
    </section>
  );
}

/** Drawings and folders are read together, as one building. */
function openDropped(transfer: DataTransfer): void {
  if ([...transfer.files].some(({ name }) => /\.json$/i.test(name))) {
    useStore.getState().setError("Ένα αποθηκευμένο έργο ανοίγει με το «Άνοιγμα έργου», πάνω δεξιά.");
    return;
  }
  if (transfer.files.length > 0) openPlan(findDropped(transfer));
}
