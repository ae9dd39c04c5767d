import { activeFloorOf } from "../../../shared/project/projectRecord";
import { Button } from "../../components/Button";
import { openDrawing } from "../../drawings/drawingCommands";
import { FloorTabs } from "../../drawings/FloorTabs";
import { useIsBusy, useStore } from "../../store/store";
import { StageTitle } from "../StageTitle";
import { DrawingCards } from "./DrawingCards";
import { DropZone } from "./DropZone";
import { ModelCards } from "./ModelCards";

/** Where a project begins, and later what is known of the files that it was made from. */
export function ImportStage() {
  const floor = useStore(({ project }) =>
    project.source === "dxf" && !project.plan3d ? activeFloorOf(project) : undefined,
  );
  const model = useStore(({ project }) => (project.source === "dxf" ? null : project.bim));
  const isBusy = useIsBusy();
  return (
    <>
      <StageTitle
        text={
          <>
            Η Tirva ξεκινά από <strong>κάτοψη δύο διαστάσεων</strong> (DXF ή DWG) και φτιάχνει από αυτήν το μοντέλο του
            κτιρίου: τοίχους, ανοίγματα, χώρους, σκάλες και στέγη.
          </>
        }
        actions={
          floor && (
            <Button disabled={isBusy} onClick={() => openDrawing("add")}>
              + Όροφος (DXF/DWG)…
            </Button>
          )
        }
      >
        Εισαγωγή μοντέλου
      </StageTitle>
      {floor && <FloorTabs />}
      {floor && <DrawingCards floor={floor} />}
      {model && <ModelCards bim={model} />}
      {!floor && !model && <DropZone />}
    </>
  );
}
