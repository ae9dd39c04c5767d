/*
 * Puts together the stage where the scene is rendered: tools on top, the live viewport below, and
 * the results beside it. Model, scene and parameters come from the project, while settings,
 * running work and the selected render live in a desk that this stage opens and hands to its
 * children. The children don't talk to each other directly; they read and write the desk, and
 * leaving the stage stops its batch.
 */
import { type CSSProperties, useEffect, useState } from "react";
import { DEFAULT_PARAMS } from "../../../shared/bim/params";
import { useFreshModel } from "../../building/useFreshModel";
import { Button } from "../../components/Button";
import { LinkButton } from "../../components/LinkButton";
import { Viewport3D } from "../../graphics/view/Viewport3D";
import { isAtWork, openDesk, useDesk } from "../../pictures/desk";
import { stopBatch } from "../../pictures/renderActions";
import { RES } from "../../pictures/settings";
import { WalkthroughPanel } from "../../pictures/WalkthroughPanel";
import { useSceneSetup } from "../../scene/useSceneSetup";
import { furnitureLookOf, setFurnitureLook } from "../../store/furnitureLook";
import { useIsBusy, useStore } from "../../store/store";
import { StageTitle } from "../StageTitle";
import { RenderHistory } from "./RenderHistory";
import styles from "./RenderStage.module.css";
import { RenderTools } from "./RenderTools";
import { SelectedRender } from "./SelectedRender";
import { TraceProgress } from "./TraceProgress";

/** Pictures and films of the dressed model, and all that were made before. */
export function RenderStage() {
  const bim = useStore((state) => state.project.bim);
  const setup = useSceneSetup();
  // The fallback is one shared constant, so the viewport isn't given a new object on each render.
  const params = useStore((state) => state.project.params) ?? DEFAULT_PARAMS;
  const isBusy = useIsBusy();
  // openDesk is passed, not called, so React runs it only for the first render and the same desk
  // stays for as long as the stage is mounted.
  const [desk] = useState(openDesk);
  const isWorking = useDesk(desk, isAtWork);
  // The desk says null for no camera of its own; the optional prop wants undefined to count as not
  // given.
  const cameraId = useDesk(desk, (state) => state.cameraId) ?? undefined;
  // The size setting is an index into RES. Its proportions go to the styles as --ratio: 1920 by
  // 1080 would give about 1.78.
  const { width, height } = RES[useDesk(desk, (state) => state.settings.size)];
  useFreshModel();
  // Nothing happens on mount. The inner function is the cleanup, so a batch is told to stop when
  // the user leaves the stage.
  useEffect(() => () => stopBatch(desk), [desk]);
  // This return has to stay below all the hooks, since React needs them called in the same order
  // on every render, also when there is no model.
  if (!bim || !setup) return <p>Δεν υπάρχει σκηνή — πήγαινε στο στάδιο «Σκηνή & υλικά».</p>;

  // The ref is read without subscribing, since the desk keeps the ref and the viewport fills it.
  // The walkthrough panel gets the same ref, and so reaches the same viewport.
  const { view } = desk.getState();
  return (
    <>
      <StageTitle
        stage="render"
        text="Φυσικά ορθό path tracing (GPU, προοδευτικό). Μετά το render, ζήτα από το Claude αξιολόγηση: βλέπει την εικόνα, εντοπίζει προβλήματα (έκθεση, υλικά, κάμερα) και προτείνει διορθώσεις που εφαρμόζονται με ένα κλικ. Επανέλαβε μέχρι να είσαι ικανοποιημένος."
        actions={
          <Button tone="primary" onClick={proceed}>
            AI εικόνα →
          </Button>
        }
      >
        Φωτορεαλισμός
      </StageTitle>
      <RenderTools desk={desk} setup={setup} />
      <div className={styles.columns}>
        <div className={styles.view}>
          <div className={styles.frame}>
            <div className={styles.framed} style={{ "--ratio": width / height } as CSSProperties}>
              <Viewport3D ref={view} bim={bim} setup={setup} params={params} activeCameraId={cameraId} minHeight={0}>
                <TraceProgress desk={desk} />
              </Viewport3D>
            </div>
          </div>
          <p className={styles.tip}>
            Συμβουλή: 150–300 δείγματα αρκούν για προεπισκόπηση, 800–2000 για τελικό. Το παράθυρο πρέπει να μένει ορατό
            όσο τρέχει το render (η GPU δουλεύει μέσα από το WebGL).
            {bim.furniture.length > 0 && furnitureLookOf(setup) === "volumes" && (
              <>
                {" "}
                Τα έπιπλα φαίνονται ως όγκοι· μορφή τους δίνει η AI εικόνα.{" "}
                <LinkButton disabled={isWorking} onClick={() => setFurnitureLook("plain")}>
                  Δείξε τα ως έπιπλα
                </LinkButton>
              </>
            )}
          </p>
        </div>
        <div className={styles.results}>
          <SelectedRender desk={desk} />
          <WalkthroughPanel
            view={view}
            setup={setup}
            bim={bim}
            disabled={isBusy || isWorking}
            onFilming={(isViewTaken) => desk.setState({ isViewTaken })}
          />
          <RenderHistory desk={desk} cameras={setup.cameras} />
        </div>
      </div>
    </>
  );
}

/**
 * Marks this stage as complete, then opens the AI stage. The store is read at the click, so the
 * component needn't subscribe to these actions.
 */
function proceed(): void {
  const { completeStage, setStage } = useStore.getState();
  completeStage("render");
  setStage("ai");
}
