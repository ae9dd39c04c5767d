/*
 * Leads through five steps from a base capture to an improved image and marks the first one not
 * yet done. Progress isn't stored: it is worked out at each render from the capture, the prompt of
 * the active camera and the image being looked at. The text fields write to the studio or the
 * project, and as the buttons hand over little more than the studio or the image, the flows have
 * to find the wishes and the prompt there.
 */
import type { ReactNode } from "react";
import type { AiImage } from "../../../shared/project/project";
import type { SceneSetup } from "../../../shared/scene/setup";
import { AiButton } from "../../account/AiButton";
import { pressAi } from "../../account/runAiAction";
import { runAiCritique } from "../../ai/images/critiqueImage";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { classes } from "../../components/classes";
import { TextArea } from "../../components/controls";
import { Field } from "../../components/Field";
import { store, useIsBusy, useStore } from "../../store/store";
import styles from "./AiStage.module.css";
import { critiqueCost, imageCost, improvementCost, promptCost } from "./costs";
import { askForPrompt, improveImage, makeImage, takeBase } from "./imageFlow";
import { keepPrompt, promptFor, type Studio, useStudio, type ViewPrompt } from "./studio";
import { useAsked } from "./useAsked";

interface StepsProps {
  studio: Studio;
  /** The one that is looked at can be judged and improved. */
  image: AiImage | undefined;
  setup: SceneSetup;
}

/** The way from a view to its photograph; the one blue button is the next step. */
export function Steps({ studio, image, setup }: StepsProps) {
  const { activeCameraId } = setup;
  const isBusy = useIsBusy();
  const asked = useAsked(activeCameraId);
  // Read for the active camera, so switching cameras switches the prompt and with it the progress
  // shown.
  const { prompt } = useStudio(studio, (state) => promptFor(activeCameraId, state));
  // A capture of another camera doesn't count, so after a switch the first step is open again
  // unless an image is shown.
  const isCaptured = useStudio(studio, ({ capture }) => capture?.render.cameraId === activeCameraId);
  // An image at hand settles the first three steps, even if its capture or prompt is gone. The
  // last entry stays false because improving can be repeated without end.
  const done = [isCaptured || !!image, !!prompt.trim() || !!image, !!image, !!image?.critique, false];
  // Finds an index in each case, thanks to that last false. A written prompt without a capture
  // gives [false, true, false, false, false] and so 0; an image without a critique gives 3. Steps
  // 3 and 4 can only be next when the image or critique that they are drawn for exists.
  const next = done.indexOf(false);
  // Indexes count from 0, while the labels on the buttons count from 1.
  const step = (index: number) => ({
    className: styles.go,
    tone: index === next ? ("primary" as const) : ("plain" as const),
  });
  // Done and next never meet in one step, since `next` is the index of an entry that is false.
  const place = (index: number) => ({ isDone: done[index], isNext: index === next });
  return (
    <Card>
      <ol className={styles.steps}>
        <Step {...place(0)} isShort>
          <Button {...step(0)} disabled={isBusy} onClick={() => pressAi(() => takeBase(studio))}>
            <span>📷 1. Λήψη βάσης & χαρτών</span>
          </Button>
        </Step>
        <Step {...place(1)}>
          <Wishes studio={studio} cameraId={activeCameraId} />
          <AiButton {...step(1)} icon="✨" estimate={() => promptCost(asked)} action={() => askForPrompt(studio)}>
            2. Prompt από Claude
          </AiButton>
        </Step>
        <Step {...place(2)}>
          <Prompt studio={studio} cameraId={activeCameraId} />
          <AiButton
            {...step(2)}
            disabled={!prompt.trim()}
            withoutAccount="Συνδέσου με τον λογαριασμό Trelvix (Ρυθμίσεις)"
            estimate={() => imageCost(asked)}
            action={() => makeImage(studio)}
          >
            🎨 3. Δημιουργία εικόνας
          </AiButton>
        </Step>
        {image && (
          <Step {...place(3)} isShort>
            <AiButton {...step(3)} estimate={critiqueCost} action={() => runAiCritique(image)}>
              👁 4. Αξιολόγηση από Claude
            </AiButton>
          </Step>
        )}
        {image?.critique && (
          <Step {...place(4)} isShort>
            <AiButton {...step(4)} estimate={() => improvementCost(asked)} action={() => improveImage(studio, image)}>
              ↻ 5. Βελτίωση prompt & νέα εικόνα
            </AiButton>
          </Step>
        )}
      </ol>
    </Card>
  );
}

interface StepProps {
  isDone: boolean;
  isNext: boolean;
  /** A button alone. */
  isShort?: boolean;
  children: ReactNode;
}

const Step = ({ isDone, isNext, isShort, children }: StepProps) => (
  <li className={classes(isDone && styles.done, isNext && styles.next, isShort && styles.short)}>{children}</li>
);

/** What the user wants, in all images and in this view alone. */
function Wishes({ studio, cameraId }: { studio: Studio; cameraId: string }) {
  // One text for all cameras, held in the studio, whereas the briefs below belong to the project
  // and are kept by camera id.
  const style = useStudio(studio, (state) => state.style);
  // A project without briefs gives an empty object, which can be looked up and spread alike. An
  // edit copies it and replaces the entry of this camera alone, so the wishes for other views
  // survive.
  const briefs = useStore(({ project }) => project.ai.viewBriefs) ?? {};
  // Undefined if the scene or the camera is missing.
  const name = useStore(({ project }) => project.scene?.cameras.find(({ id }) => id === cameraId)?.name);
  return (
    <>
      <Field label="Ύφος / οδηγίες">
        <TextArea
          value={style}
          rows={3}
          placeholder={STYLE_HINT}
          aria-label={`Ύφος / οδηγίες ${STYLE_HINT}`}
          onChange={({ target }) => studio.setState({ style: target.value })}
        />
      </Field>
      <Field label={`Οδηγίες μόνο για τη θέα «${name}»`}>
        <TextArea
          value={Object.hasOwn(briefs, cameraId) ? briefs[cameraId] : ""}
          rows={2}
          placeholder={VIEW_HINT}
          aria-label={`Οδηγίες μόνο για τη θέα «${name}» ${VIEW_HINT}`}
          onChange={({ target }) => store().setAi({ viewBriefs: { ...briefs, [cameraId]: target.value } })}
        />
      </Field>
    </>
  );
}

/**
 * Serves as placeholder and as part of the accessible label, so the examples are still announced
 * once the field has text.
 */
const STYLE_HINT =
  "(ελληνικά — π.χ. «μεσογειακή κατοικία, καλοκαιρινό απόγευμα, ελιές» ή για εσωτερικό «σκανδιναβικό σαλόνι, ξύλο & λευκό, ζεστός φωτισμός»)";
const VIEW_HINT = "(τι θέλεις να φαίνεται εδώ, πέρα από το γενικό ύφος)";

/**
 * Edits the same entry that `Steps` reads through `promptFor`: typing here enables the third
 * button, and clearing the prompt disables it.
 */
function Prompt({ studio, cameraId }: { studio: Studio; cameraId: string }) {
  const { prompt, negative, remarks } = useStudio(studio, (state) => promptFor(cameraId, state));
  // Passes on just the field that was edited, so a change of the prompt doesn't carry an old
  // negative prompt along.
  const change = (patch: Partial<ViewPrompt>) => keepPrompt(studio, cameraId, patch);
  return (
    <>
      {remarks && <p className={styles.remarks}>{remarks}</p>}
      <Field label="Prompt (επεξεργάσιμο)">
        <TextArea value={prompt} rows={4} onChange={({ target }) => change({ prompt: target.value })} />
      </Field>
      <Field label="Negative prompt">
        <TextArea value={negative} rows={1} onChange={({ target }) => change({ negative: target.value })} />
      </Field>
    </>
  );
}
