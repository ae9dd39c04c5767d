/*
 * Gives the controls for making pictures: one row of settings and one of actions. The settings are
 * kept in the desk, and the render actions are given that desk, so no values are passed from one
 * row to the other. While the desk is at work, the settings are locked and the row of actions
 * changes to what can still be done.
 */
import type { SceneSetup } from "../../../shared/scene/setup";
import { Busy } from "../../components/Busy";
import { Button } from "../../components/Button";
import { Check, Select } from "../../components/controls";
import { Field } from "../../components/Field";
import { NumberField } from "../../components/NumberField";
import { PATH_QUALITY_PRESETS, type PathQuality } from "../../graphics/pathtrace/presets";
import { FitAll } from "../../graphics/view/ViewTools";
import { changeSettings, type Desk, isAtWork, useDesk } from "../../pictures/desk";
import {
  cancelTrace,
  chooseCamera,
  finishTrace,
  renderActiveCamera,
  renderAllCameras,
  stopBatch,
} from "../../pictures/renderActions";
import { presetSettings, RES } from "../../pictures/settings";
import { studySun } from "../../pictures/sunStudy";
import { useIsBusy } from "../../store/store";
import styles from "./RenderStage.module.css";

/**
 * The position in RES is the value of the option, as text. The third size is "2" and is stored as
 * the number 2, so the order of RES gives a stored size its meaning.
 */
const SIZES = RES.map(({ label }, index) => [String(index), label] as const);
/**
 * Object.entries types its keys as plain strings; the cast gives back the preset names, so that
 * the choice can be passed on to presetSettings.
 */
const QUALITIES = Object.entries(PATH_QUALITY_PRESETS).map(
  ([quality, { label, hint }]) => [quality as PathQuality, label, hint] as const,
);

export function RenderTools({ desk, setup }: { desk: Desk; setup: SceneSetup }) {
  return (
    <div className={styles.tools}>
      <Settings desk={desk} setup={setup} />
      <Actions desk={desk} />
    </div>
  );
}

/**
 * The camera is the exception in this row: it is the active camera of the scene, changed through
 * chooseCamera, while the other fields are settings of the desk.
 */
function Settings({ desk, setup }: { desk: Desk; setup: SceneSetup }) {
  const settings = useDesk(desk, (state) => state.settings);
  // One flag locks the whole row, so settings can't be changed from here under a render that is
  // running.
  const disabled = useDesk(desk, isAtWork);
  // Choosing a quality writes all that presetSettings returns for it, not just its name. The
  // f-number can be edited only with depth of field on, but keeps its value while that is off.
  const { size, quality, samples, bounces, softSun, depthOfField, fStop } = settings;
  return (
    <div className={styles.row}>
      <Select
        className={styles.camera}
        value={setup.activeCameraId}
        options={setup.cameras.map(({ id, name }) => [id, name])}
        disabled={disabled}
        aria-label="Κάμερα"
        onChange={chooseCamera}
      />
      <Select
        className={styles.size}
        value={String(size)}
        options={SIZES}
        disabled={disabled}
        aria-label="Μέγεθος"
        onChange={(index) => changeSettings(desk, { size: Number(index) })}
      />
      <Select
        className={styles.quality}
        value={quality}
        options={QUALITIES}
        disabled={disabled}
        title={PATH_QUALITY_PRESETS[quality].hint}
        aria-label="Ποιότητα"
        onChange={(chosen) => changeSettings(desk, presetSettings(chosen))}
      />
      <Field inline label="Δείγματα">
        <NumberField
          digits={4}
          value={samples}
          min={16}
          max={8000}
          step={16}
          disabled={disabled}
          onChange={(count) => changeSettings(desk, { samples: count })}
        />
      </Field>
      <Field inline label="Ανακλάσεις">
        <NumberField
          digits={2}
          value={bounces}
          min={1}
          max={16}
          disabled={disabled}
          onChange={(count) => changeSettings(desk, { bounces: count })}
        />
      </Field>
      <Check
        checked={softSun}
        disabled={disabled}
        title="Ο ήλιος ως δίσκος 0,53° (πραγματικό μέγεθος) → φυσική παρασκιά αντί για σκληρές σκιές"
        onChange={(on) => changeSettings(desk, { softSun: on })}
      >
        φυσικός ήλιος
      </Check>
      <span className={styles.depth} title="Βάθος πεδίου: εστίαση στον στόχο της κάμερας· μικρότερο f = πιο θολό φόντο">
        <Check checked={depthOfField} disabled={disabled} onChange={(on) => changeSettings(desk, { depthOfField: on })}>
          βάθος πεδίου f/
        </Check>
        <NumberField
          digits={3}
          value={fStop}
          min={1.4}
          max={22}
          step={0.1}
          disabled={disabled || !depthOfField}
          aria-label="Αριθμός f"
          onChange={(number) => changeSettings(desk, { fStop: number })}
        />
      </span>
    </div>
  );
}

/**
 * A running trace swaps the start buttons for finishing and cancelling it. The progress of a batch
 * stands outside that switch, so it stays in view, with its stop button, while a single picture of
 * the batch is traced.
 */
function Actions({ desk }: { desk: Desk }) {
  // Narrower than isWorking: it is true only while there is a trace to finish or cancel. Other
  // work leaves the start buttons in place, but disabled.
  const isTracing = useDesk(desk, ({ trace }) => trace !== null);
  const isWorking = useDesk(desk, isAtWork);
  // The app may be busy with something outside this desk. That blocks the sun study and the rounds
  // through all cameras, but not a single render of the active camera.
  const isBusy = useIsBusy();
  return (
    <div className={styles.row}>
      {isTracing ? (
        <>
          <Button onClick={() => finishTrace(desk)}>✓ Ολοκλήρωση τώρα</Button>
          <Button tone="danger" onClick={() => cancelTrace(desk)}>
            ✕ Ακύρωση
          </Button>
        </>
      ) : (
        <>
          <Button tone="primary" disabled={isWorking} onClick={() => renderActiveCamera(desk, "pathtrace")}>
            ● Render (path tracing)
          </Button>
          <Button
            title="Στιγμιότυπο της προεπισκόπησης (WebGL, σκιές) — χωρίς path tracing"
            disabled={isWorking}
            onClick={() => renderActiveCamera(desk, "fast")}
          >
            ⚡ Γρήγορη λήψη
          </Button>
          <Button
            title="4 λήψεις στις 09:00 / 12:00 / 15:00 / 18:00 της επιλεγμένης ημερομηνίας"
            disabled={isBusy || isWorking}
            onClick={() => studySun(desk)}
          >
            ☀ Ηλιακή μελέτη
          </Button>
          <Button
            title="Path tracing για κάθε κάμερα (εκτός αεροφωτογραφίας) με τις τρέχουσες ρυθμίσεις"
            disabled={isBusy || isWorking}
            onClick={() => renderAllCameras(desk, "pathtrace")}
          >
            ▶ Όλες οι κάμερες
          </Button>
          <Button
            title="Γρήγορη λήψη για κάθε κάμερα"
            disabled={isBusy || isWorking}
            onClick={() => renderAllCameras(desk, "fast")}
          >
            ▶⚡ Όλες (γρήγορα)
          </Button>
          <FitAll view={desk.getState().view} disabled={isWorking} />
        </>
      )}
      <BatchProgress desk={desk} />
    </div>
  );
}

/**
 * Shows how far a batch has come, as "2/5 · " and the name of the current picture, and nothing
 * when there is no batch.
 */
function BatchProgress({ desk }: { desk: Desk }) {
  const batch = useDesk(desk, (state) => state.batch);
  // Asking to stop doesn't clear the batch at once. Until it is gone, the button stays visible but
  // disabled, so the request is made once.
  const isStopped = useDesk(desk, (state) => state.isBatchStopped);
  if (!batch) return null;
  return (
    <>
      <Busy>
        {batch.position}/{batch.count} · {batch.name}
      </Busy>
      <Button disabled={isStopped} onClick={() => stopBatch(desk)}>
        Διακοπή
      </Button>
    </>
  );
}
