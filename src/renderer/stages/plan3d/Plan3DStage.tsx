/*
 * Switches between choosing drawings and working on the plan made of them. The project says
 * whether a plan exists and the picker store whether the user asked for another, so a plan stays
 * in the project while the picker covers it. Files closes the picker when it has made a plan,
 * which brings the workspace back.
 */
import { useEffect } from "react";
import { Busy } from "../../components/Busy";
import { Button } from "../../components/Button";
import { LinkButton } from "../../components/LinkButton";
import { closePicker, openPicker, usePlanPicker } from "../../drawings/planPicker";
import { replacedLine } from "../../drawings/replacedLine";
import { usePlan3D } from "../../plan3d/progress";
import { makeBuildingOfPlan } from "../../plan3d/wholeBuilding";
import { store, useIsBusy, useStore } from "../../store/store";
import { StageTitle } from "../StageTitle";
import { Files } from "./Files";
import { StageButtons } from "./StageButtons";
import { Workspace } from "./Workspace";
import styles from "./Workspace.module.css";

/** The quick road: from a drawn plan to a furnished one in 3D, cut low and seen from above. */
export function Plan3DStage() {
  const hasPlan = useStore(({ project }) => project.plan3d !== undefined);
  const isChosen = usePlanPicker(({ isOpen }) => isOpen);
  // Told beside the title only while the window itself is not busy.
  const busy = usePlan3D((state) => state.busy);
  const isWindowBusy = useIsBusy();
  // Whoever comes back finds the plan.
  useEffect(
    () => () => {
      // Runs on unmounting and reads the stage at that moment, not the one of the first render. If
      // the stage is still plan3d, the picker is left as it is.
      if (store().ui.stage !== "plan3d") closePicker();
    },
    [],
  );
  // Without a plan the files show whatever the picker says; with one, they show only while the
  // picker is open.
  const showsPlan = hasPlan && !isChosen;
  return (
    <>
      <StageTitle
        stage="plan3d"
        text={
          !showsPlan &&
          "Από κάτοψη DXF / DWG σε επιπλωμένη κάτοψη τριών διαστάσεων: τοίχοι κομμένοι χαμηλά, όλα τα έπιπλα στη θέση τους, θέα από ψηλά με ελαφριά προοπτική. Εξαγωγή ως εικόνα, PDF, GLB ή OBJ."
        }
        note={showsPlan && <WayToBuilding />}
        beside={
          <>
            {hasPlan && (
              <Button small onClick={() => (isChosen ? closePicker() : openPicker())}>
                {isChosen ? "Πίσω στην κάτοψη" : "Άλλη κάτοψη…"}
              </Button>
            )}
            {busy && !isWindowBusy && <Busy>{busy}</Busy>}
          </>
        }
        actions={showsPlan && <StageButtons />}
      >
        3D κάτοψη
      </StageTitle>
      {showsPlan ? <Workspace /> : <Files onDone={closePicker} />}
    </>
  );
}

/** Whoever wants the house from outside finds the way here, too. */
function WayToBuilding() {
  // What would be replaced in the project is told before the click, right after the link that does
  // it.
  const replaced = useStore(({ project }) => replacedLine(project));
  const isBusy = useIsBusy();
  return (
    <small className={styles.way}>
      Και το σπίτι απ' έξω:{" "}
      <LinkButton disabled={isBusy} onClick={makeBuildingOfPlan}>
        Ολόκληρο κτίριο με ορόφους και στέγη…
      </LinkButton>{" "}
      {replaced}
    </small>
  );
}
