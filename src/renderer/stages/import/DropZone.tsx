/*
 * Fills the import stage while there is neither a drawing nor a model to show. A dropped file goes
 * to openDropped, the main button opens a model, and PlanButton leads to the stage for drawings.
 */
import { Button } from "../../components/Button";
import { DropArea } from "../../components/DropArea";
import picture from "../../components/planToModel.svg";
import { openModel } from "../../models/modelCommands";
import { useIsBusy } from "../../store/store";
import styles from "./DropZone.module.css";
import { openDropped } from "./openDropped";
import { PlanButton } from "./PlanButton";

/** The first thing that a new user sees: give it a drawing or a model. */
export function DropZone() {
  // Turns the model button off while other work runs. That button passes no reading options, and
  // neither does the drop: the choices kept by ImportStage belong to a model that is already
  // there.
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
