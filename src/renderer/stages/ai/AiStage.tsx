/*
 * Lays out the screen on which a view of the model becomes an AI image. One studio object, made
 * when the screen opens, is handed to most of the cards and holds what they share, such as the
 * image being shown. That image decides the left column: with one, its head and results appear;
 * without one, the model tools and the capture do. The project itself comes from the global store,
 * and the engine's settings are copied into the billing store when the screen opens.
 */
import { type ReactNode, useEffect, useState } from "react";
import { DEFAULT_PARAMS } from "../../../shared/bim/params";
import type { AiImage } from "../../../shared/project/project";
import { useHasKey } from "../../account/account";
import { setImageBilling, useBilling } from "../../account/billingStore";
import { ConsistencyPanel } from "../../ai/consistency/ConsistencyPanel";
import { ReferencesPanel } from "../../ai/references/ReferencesPanel";
import { useFreshModel } from "../../building/useFreshModel";
import { Badge } from "../../components/Badge";
import { Button } from "../../components/Button";
import { stopBatch } from "../../pictures/renderActions";
import { store, useStore } from "../../store/store";
import { StageTitle } from "../StageTitle";
import styles from "./AiStage.module.css";
import { BatchCard } from "./BatchCard";
import { CaptureCard } from "./CaptureCard";
import { Gallery } from "./Gallery";
import { ImageHead } from "./ImageHead";
import { ImageResults } from "./ImageResults";
import { ModelTools } from "./ModelTools";
import { PictureFrame } from "./PictureFrame";
import { Steps } from "./Steps";
import { openStudio, type Studio, useStudio } from "./studio";

/** A view of the model becomes a photograph. */
export function AiStage() {
  const bim = useStore(({ project }) => project.bim);
  const setup = useStore(({ project }) => project.scene);
  const params = useStore(({ project }) => project.params) ?? DEFAULT_PARAMS;
  // The function is passed, not called, so React runs it once and the same studio lasts as long as
  // the screen is mounted.
  const [studio] = useState(openStudio);
  const image = useShownImage(studio);
  useFreshModel();
  // The effect does nothing but return its cleanup, so a running batch is stopped when the screen
  // is left. The desk is read at that moment, not when the effect is set up.
  useEffect(() => () => stopBatch(studio.getState().desk), [studio]);
  useEffect(readImageSettings, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another model may make a room's view one from outside
  useEffect(correctCameraTypes, [bim]);
  // This exit has to stay below the hooks, since React needs the same hooks in the same order on
  // each render.
  if (!bim || !setup) return <p>Χρειάζεται μοντέλο και σκηνή (στάδιο «Σκηνή & Υλικά»).</p>;
  return (
    <>
      <StageTitle
        stage="ai"
        text={
          <Intro>
            <Engine />
          </Intro>
        }
        actions={
          <>
            <Button tone="quiet" onClick={() => store().openSettings(true)}>
              Ρυθμίσεις μηχανής εικόνας
            </Button>
            <Button onClick={proceed}>Εξαγωγή →</Button>
          </>
        }
      >
        AI εικόνα — Claude + μοντέλο εικόνας
      </StageTitle>
      <div className={styles.columns}>
        <div className={styles.column}>
          {image ? <ImageHead studio={studio} image={image} /> : <ModelTools studio={studio} setup={setup} />}
          <PictureFrame studio={studio} image={image} bim={bim} setup={setup} params={params} />
          <Gallery studio={studio} shown={image} cameras={setup.cameras} />
          {image ? <ImageResults studio={studio} image={image} /> : <CaptureCard studio={studio} />}
        </div>
        <div className={styles.column}>
          <Steps studio={studio} image={image} setup={setup} />
          <BatchCard studio={studio} setup={setup} />
          <ReferencesPanel />
          <ConsistencyPanel cameraId={setup.activeCameraId} compact />
        </div>
      </div>
    </>
  );
}

const Intro = ({ children }: { children: ReactNode }) => (
  <span className={styles.intro}>Η θέα του μοντέλου γίνεται φωτογραφία. {children}</span>
);

/**
 * Names the image engine with its model and quality, and warns while there is no key. An empty
 * quality is shown as "medium".
 */
function Engine() {
  const isReady = useHasKey();
  const model = useBilling(({ imageModel }) => imageModel);
  const quality = useBilling(({ imageQuality }) => imageQuality);
  return (
    <Badge tone={isReady ? "good" : "warn"}>
      μηχανή: OpenAI {model} ({quality || "medium"}) μέσω Trelvix{!isReady && " — χρειάζεται σύνδεση"}
    </Badge>
  );
}

/** The chosen one; when it is gone, the newest. */
function useShownImage(studio: Studio): AiImage | undefined {
  // Null means that no image is chosen, and the model is shown instead. An id that is no longer in
  // the list falls back to the first image, which relies on the list starting with the newest. If
  // the list is empty, the result is undefined, as if nothing were chosen.
  const shownId = useStudio(studio, (state) => state.shownId);
  return useStore(({ project: { aiImages } }) =>
    shownId === null ? undefined : (aiImages.find(({ id }) => id === shownId) ?? aiImages[0]),
  );
}

/**
 * Fills the billing store, from which the engine's badge takes model and quality. A failed request
 * is swallowed, so the values already there remain.
 */
function readImageSettings(): void {
  window.tirva.image.getSettings().then(
    ({ openaiModel, openaiQuality }) => setImageBilling(openaiModel, openaiQuality),
    // The estimates go on with the usual ones.
    () => {},
  );
}

function correctCameraTypes(): void {
  // The call corrects the cameras in the store and returns a text for each change. Nothing is
  // announced when the list is empty, which matters because this runs again with each new model.
  const changes = store().normalizeSceneCameras();
  if (changes.length === 0) return;
  store().toast(`Διορθώθηκε ο τύπος ${changes.length} καμερών από τη γεωμετρία: ${changes.join(" · ")}`);
}

/**
 * The stage is marked as completed before the screen moves on to the export.
 */
function proceed(): void {
  store().completeStage("ai");
  store().setStage("export");
}
