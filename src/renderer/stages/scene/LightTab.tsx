/*
 * Gathers the settings for sun, exposure, preview quality and surroundings, and puts the detail
 * and sky sections among them. The fields hold no state: they show what the setup has and send
 * small nested patches to the store, which come back as a new setup. Night is the exception, since
 * it goes through `setNight` and not through a plain patch.
 */
import type { ScenePatch, SceneSetup, SunSetup, ToneMapping } from "../../../shared/scene/setup";
import { Button } from "../../components/Button";
import { Check, Select, TextField } from "../../components/controls";
import { Field } from "../../components/Field";
import { Slider } from "../../components/Slider";
import { setNight } from "../../scene/lightActions";
import { useStore } from "../../store/store";
import { DetailFields } from "./DetailFields";
import styles from "./LightTab.module.css";
import { SkyFields } from "./SkyFields";

/**
 * Gets the store at the moment of the change, so it needs no hook and can serve all the components
 * below. Callers name only what they change and count on the rest being kept: `{ sun: { intensity:
 * 3 } }` must leave the date alone.
 */
const patch = (change: ScenePatch) => useStore.getState().patchScene(change);

/** All that lights and surrounds the model. */
export function LightTab({ setup }: { setup: SceneSetup }) {
  return (
    <>
      <div className={styles.grid}>
        <SunFields sun={setup.sun} />
        <PictureFields setup={setup} />
      </div>
      <DetailFields setup={setup} />
      <ContextFields setup={setup} />
      <SkyFields environment={setup.environment} />
    </>
  );
}

/**
 * Date, intensities and turbidity can be set here, while the sun's azimuth and elevation are only
 * shown.
 */
function SunFields({ sun }: { sun: SunSetup }) {
  // Emptying the date field gives an empty string, which is not stored, so the scene keeps its
  // last full date. The night note goes by the unrounded elevation: 0.4 is shown as 0 without the
  // note, and -0.4 has it although it rounds to zero as well.
  const { dateTime, azimuthDeg, elevationDeg, intensity, skyIntensity, turbidity } = sun;
  return (
    <>
      <Field label="Ημερομηνία & ώρα (τοπική)">
        <TextField
          type="datetime-local"
          value={dateTime}
          onChange={({ target }) => target.value && patch({ sun: { dateTime: target.value } })}
        />
      </Field>
      <Field label="Θέση ήλιου">
        <output className={styles.shown}>
          <span>
            αζ. {azimuthDeg.toFixed()}° · ύψος {elevationDeg.toFixed()}°
          </span>
          {elevationDeg < 0 && <span> (νύχτα)</span>}
        </output>
      </Field>
      <Field label={`Ένταση ήλιου (${intensity.toFixed(1)})`}>
        <Slider
          value={intensity}
          min={0}
          max={8}
          step={0.1}
          onChange={(value) => patch({ sun: { intensity: value } })}
        />
      </Field>
      <Field label={`Ένταση ουρανού (${skyIntensity.toFixed(2)})`}>
        <Slider
          value={skyIntensity}
          min={0}
          max={3}
          step={0.05}
          onChange={(value) => patch({ sun: { skyIntensity: value } })}
        />
      </Field>
      <Field label={`Θολότητα (${turbidity.toFixed(1)})`}>
        <Slider
          value={turbidity}
          min={1}
          max={10}
          step={0.5}
          onChange={(value) => patch({ sun: { turbidity: value } })}
        />
      </Field>
    </>
  );
}

/**
 * One name serves as both the stored value and the label. The declared return type ties the names
 * to `ToneMapping`, so one that the type doesn't know fails to compile.
 */
const TONE_MAPPINGS = (["ACES", "AgX", "Neutral", "Reinhard"] as const).map((name): readonly [ToneMapping, string] => [
  name,
  name,
]);

const QUALITIES = [
  ["fast", "Γρήγορη"],
  ["quality", "Ποιοτική (AO + SMAA)"],
  ["ultra", "Ultra (AO 24 δείγματα, σκιές 4K, bloom νύχτας)"],
] as const;

/**
 * A scene may have no `realtime` settings. The list then shows `quality`, and nothing is stored
 * until the user chooses.
 */
function PictureFields({ setup: { exposure, toneMapping, realtime } }: { setup: SceneSetup }) {
  return (
    <>
      <Field label={`Έκθεση (${exposure.toFixed(2)})`}>
        <Slider value={exposure} min={0.2} max={3} step={0.05} onChange={(value) => patch({ exposure: value })} />
      </Field>
      <Field label="Tone mapping">
        <Select value={toneMapping} options={TONE_MAPPINGS} onChange={(chosen) => patch({ toneMapping: chosen })} />
      </Field>
      <Field
        label="Ποιότητα προεπισκόπησης / περιήγησης"
        title="Γρήγορη: απλή απόδοση. Ποιοτική: ambient occlusion (GTAO) + anti-aliasing (SMAA). Ultra: περισσότερα δείγματα AO, σκιές 4K, bloom τη νύχτα — για τη βάση των AI εικόνων και το βίντεο περιήγησης."
      >
        <Select
          value={realtime?.quality ?? "quality"}
          options={QUALITIES}
          onChange={(quality) => patch({ realtime: { quality } })}
        />
      </Field>
    </>
  );
}

/**
 * The options are text while the scene keeps a number, so `ContextFields` converts both ways: a
 * stored 2 is matched as "2", and a chosen "2" is stored as 2.
 */
const PEOPLE = ["0", "1", "2", "3"].map((count) => [count, count] as const);

/**
 * `night`, `people`, `car` and `planters` may be absent from a scene and then show as off or 0.
 * The lamps' slider patches the intensity alone, so moving it doesn't switch the lamps on.
 */
function ContextFields({ setup: { interiorLights, context, night = false } }: { setup: SceneSetup }) {
  // Ticking the trees turns the ground on in the same patch, so they don't stand on nothing.
  // Unticking them names the trees alone: from both off, one tick gives both on, and a second
  // leaves the ground on.
  return (
    <section className={styles.section}>
      <div className={styles.lamps}>
        <Check checked={interiorLights.enabled} onChange={(enabled) => patch({ interiorLights: { enabled } })}>
          Εσωτερικά φώτα ({interiorLights.intensity.toFixed(1)})
        </Check>
        <Slider
          value={interiorLights.intensity}
          min={0}
          max={3}
          step={0.1}
          aria-label="Ένταση εσωτερικών φώτων"
          onChange={(intensity) => patch({ interiorLights: { intensity } })}
        />
      </div>
      <div className={styles.checks}>
        <Check checked={context.ground} onChange={(ground) => patch({ context: { ground } })}>
          Έδαφος
        </Check>
        <Check
          checked={context.trees}
          onChange={(trees) => patch({ context: trees ? { trees, ground: true } : { trees } })}
        >
          Δέντρα
        </Check>
        <Field
          inline
          label="Άνθρωποι"
          title="Σιλουέτες ανθρώπων στην είσοδο/κήπο — δίνουν κλίμακα· το μοντέλο εικόνας τις «ντύνει»"
        >
          <Select
            value={String(context.people ?? 0)}
            options={PEOPLE}
            onChange={(count) => patch({ context: { people: Number(count) } })}
          />
        </Field>
        <Check checked={!!context.car} onChange={(car) => patch({ context: { car } })}>
          Αυτοκίνητο
        </Check>
        <Check checked={!!context.planters} onChange={(planters) => patch({ context: { planters } })}>
          Ζαρντινιέρες
        </Check>
      </div>
      <Button
        on={night}
        title="Ήλιος κάτω από τον ορίζοντα, εσωτερικά φώτα αναμμένα, θερμά παράθυρα"
        onClick={() => setNight(!night)}
      >
        {night ? "🌙 Νύχτα (ενεργή)" : "🌙 Νυχτερινή λήψη"}
      </Button>
    </section>
  );
}
