import { useState } from "react";
import { Button } from "../../components/Button";
import { openPlan } from "../../drawings/drawingCommands";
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
        <h2>Σύρε εδώ μια κάτοψη .dxf / .dwg</h2>
        <p>
          Διαβάζονται τα layers, τα blocks και τα κείμενά της. Έπειτα ελέγχεις τι είναι τοίχος, πόρτα ή παράθυρο,
          ορίζεις ύψη και στέγη, και το μοντέλο χτίζεται.
        </p>
        <Button tone="primary" className={styles.choose} disabled={!!busy} onClick={() => openPlan()}>
          {busy ?? "Επιλογή αρχείου…"}
        </Button>
      </div>
    </section>
  );
}

/** One drawing at a time: the first among the dropped files. */
async function openDropped({ items, files }: DataTransfer): Promise<void> {
  const { setError, toast } = useStore.getState();
  if (items[0]?.webkitGetAsEntry()?.isDirectory) {
    setError("Οι φάκελοι δεν ανοίγουν εδώ: σύρε το ίδιο το αρχείο .dxf ή .dwg.");
    return;
  }
  const drawings = [...files].filter(({ name }) => /\.(dxf|dwg)$/i.test(name));
  const file = drawings[0] ?? files[0];
  if (!file) return;
  if (/\.json$/i.test(file.name)) {
    setError("Ένα αποθηκευμένο έργο ανοίγει με το «Άνοιγμα έργου», πάνω δεξιά.");
    return;
  }
  await openPlan(file);
  if (drawings.length > 1 && !useStore.getState().ui.error) {
    toast(`Άνοιξε το «${file.name}». Πρόσθεσε τις άλλες κατόψεις μία μία, με το «+ Όροφος (DXF)».`);
  }
}
