/*
 * Shows one of three things below the title: the cards of a drawing, the cards of an imported
 * model, or the empty drop zone with a guide. Which one follows from the project in the store, so
 * opening a file changes the view without any state of its own. Only the reading options are kept
 * here, because the title's button, the drop area and the model's cards all use them.
 */
import { useState } from "react";
import { activeFloorOf } from "../../../shared/project/projectRecord";
import { Button } from "../../components/Button";
import { DropArea } from "../../components/DropArea";
import { openDrawing } from "../../drawings/drawingCommands";
import { FloorTabs } from "../../drawings/FloorTabs";
import { replacedLine } from "../../drawings/replacedLine";
import { TrelvixCards } from "../../guide/TrelvixCard";
import { CLAUDE_NOTE } from "../../models/claudeNote";
import { openModel } from "../../models/modelCommands";
import type { ModelImportOptions } from "../../models/modelImport";
import { SitePanel } from "../../site/SitePanel";
import { useIsBusy, useStore } from "../../store/store";
import { StageTitle } from "../StageTitle";
import { DrawingCards } from "./DrawingCards";
import { DropZone } from "./DropZone";
import styles from "./ImportStage.module.css";
import { ModelCards } from "./ModelCards";
import { openDropped } from "./openDropped";
import { PlanButton } from "./PlanButton";

/**
 * Follows the line on what would be replaced in the button's tooltip, to say when that is kept
 * after all.
 */
const KEPT_BY_SAME = "Ένα μοντέλο του ίδιου κτιρίου τα κρατά.";

/** Where a project begins, and later what is known of the files that it was made from. */
export function ImportStage() {
  // Only a project made from drawings, and without a plan3d, has a floor to show here. Whatever
  // else there is answers undefined, which also hides the button that adds a floor.
  const floor = useStore(({ project }) =>
    project.source === "dxf" && !project.plan3d ? activeFloorOf(project) : undefined,
  );
  // A project from drawings can have a bim too, but that wasn't imported, so it doesn't count
  // here. Floor and model therefore never appear together. A project from drawings with a plan3d
  // has neither and gets the drop zone.
  const model = useStore(({ project }) => (project.source === "dxf" ? null : project.bim));
  const replaced = useStore(({ project }) => replacedLine(project));
  const isBusy = useIsBusy();
  // Empty means that every choice is left to its default. The cards send only what changed, and it
  // is merged over the old: csg false, then upAxis "y", leaves both set. The merge starts from the
  // state's latest value, so two changes in quick succession don't lose one another. The options
  // last as long as this stage is mounted.
  const [options, setOptions] = useState<ModelImportOptions>({});
  return (
    <>
      <StageTitle
        text={
          <>
            Η Tirva ξεκινά από <strong>έτοιμο μοντέλο τριών διαστάσεων</strong>: <strong>IFC</strong> (Revit, ArchiCAD,
            Allplan…), <strong>OBJ</strong> ή <strong>GLB / glTF</strong>. Το μοντέλο περνά στη Σκηνή, στον
            Φωτορεαλισμό, στην AI εικόνα και στις Εξαγωγές.
          </>
        }
        note={
          <>
            Για κάτοψη δύο διαστάσεων (DXF / DWG) υπάρχει η ενότητα <strong>3D κάτοψη</strong>. Από εκεί γίνεται και
            ολόκληρο κτίριο.
          </>
        }
        actions={
          <>
            {floor && (
              <Button
                disabled={isBusy}
                title="Το έργο αυτό έγινε με την παλιά μετατροπή κατόψεων σε BIM: μπορείς ακόμη να του προσθέσεις όροφο"
                onClick={() => openDrawing("add")}
              >
                + Όροφος (DXF/DWG)…
              </Button>
            )}
            {(floor || model) && (
              <>
                <PlanButton />
                <Button disabled={isBusy} title={`${replaced} ${KEPT_BY_SAME}`} onClick={() => openModel(options)}>
                  Μοντέλο IFC / OBJ / GLB…
                </Button>
              </>
            )}
          </>
        }
      >
        Εισαγωγή μοντέλου
      </StageTitle>
      {(floor || model) && (
        <DropArea
          label="Σχέδιο ή μοντέλο"
          className={styles.files}
          onDrop={(transfer) => openDropped(transfer, options)}
        >
          {floor && <FloorTabs />}
          {floor && <DrawingCards floor={floor} />}
          {model && (
            <ModelCards
              bim={model}
              options={options}
              onChange={(patch) => setOptions((old) => ({ ...old, ...patch }))}
            />
          )}
        </DropArea>
      )}
      {!floor && !model && <DropZone />}
      {!floor && !model && <TrelvixCards stage="import" />}
      <SitePanel />
      <p className={styles.note}>
        Από σχέδια DXF / DWG η Tirva φτιάχνει και η ίδια ολόκληρο το κτίριο: «3D κάτοψη από DXF / DWG →», και εκεί
        «Ολόκληρο κτίριο με ορόφους και στέγη…». {CLAUDE_NOTE} Έπειτα ανοίξτε εδώ το αρχείο GLB με το «Μοντέλο IFC / OBJ
        / GLB…».
      </p>
    </>
  );
}
