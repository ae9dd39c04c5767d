import { Button } from "../../components/Button";
import { DropArea } from "../../components/DropArea";
import picture from "../../components/planToModel.svg";
import { openPlan } from "../../drawings/drawingCommands";
import { findDropped } from "../../drawings/dropped";
import { isModel, openDroppedModel, openModel } from "../../models/modelCommands";
import { useIsBusy, useStore } from "../../store/store";
import styles from "./DropZone.module.css";
import { PlanButton } from "./PlanButton";

/** The first thing that a new user sees: give it a drawing or a model. */
export function DropZone() {
  const isBusy = useIsBusy();
  return (
    <DropArea label="Σχέδιο ή μοντέλο" className={styles.zone} onDrop={openDropped}>
      <img src={picture} alt="" />
      <div className={styles.words}>
        <h2>Σύρε εδώ ένα μοντέλο .ifc / .obj / .glb</h2>
        <p>
          IFC: IFC2x3 / IFC4 / IFC4x3 (Revit, ArchiCAD, Allplan, SketchUp…): τοίχοι, ανοίγματα, πλάκες, χώροι, όροφοι
          μεταφράζονται σε στοιχεία Tirva. OBJ (+ .mtl δίπλα του) / GLB: ως γεωμετρία με τα υλικά τους. Κάτοψη .dxf /
          .dwg που θα σύρεις εδώ ανοίγει στην ενότητα «3D κάτοψη».
        </p>
        <div className={styles.choose}>
          <Button tone="primary" disabled={isBusy} onClick={() => openModel()}>
            Μοντέλο IFC / OBJ / GLB…
          </Button>
          <PlanButton />
        </div>
      </div>
    </DropArea>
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
