/*
 * Draws the form for a walkthrough film and, below it, what the chosen settings come to in frames,
 * seconds and working time. It keeps no state of its own: values come from `settings`, and a
 * change goes up through `onChange` as a complete new object, which has to come back as a prop
 * before the form shows it. The mode decides between the fields for a camera path and those for an
 * orbit, and the quality decides whether samples are asked for.
 */
import type { Camera } from "../../shared/scene/camera";
import { CAMERA_TYPE_GR } from "../../shared/scene/cameraSemantics";
import { Badge } from "../components/Badge";
import { Button } from "../components/Button";
import { Check, Select } from "../components/controls";
import { Field, FieldGrid } from "../components/Field";
import { NumberField } from "../components/NumberField";
import { supportedVideoMime } from "../graphics/video/encodeFrames";
import {
  chosenCameras,
  estimateText,
  frameCount,
  moveCamera,
  VRES,
  type WalkthroughSettings,
} from "../graphics/video/walkthrough";
import styles from "./WalkthroughPanel.module.css";

interface WalkthroughFieldsProps {
  settings: WalkthroughSettings;
  cameras: readonly Camera[];
  /**
   * Gets the full settings, not just the part that changed.
   */
  onChange(settings: WalkthroughSettings): void;
}

/**
 * `as const` keeps the ids as literal types, so that `change({ mode: id })` fits the settings
 * without a cast.
 */
const MODES = [
  ["cameras", "μέσα από τις κάμερες"],
  ["orbit", "περιστροφή γύρω από το κτίριο"],
] as const;
/**
 * The value is the place in `VRES`, written as text for the select and turned back by `Number` on
 * a change. Reordering `VRES` therefore changes what a stored `resolution` means.
 */
const SIZES = VRES.map(({ label }, index) => [String(index), label] as const);
const RATES = ["24", "30", "60"].map((fps) => [fps, `${fps} fps`] as const);
const QUALITIES = [
  ["realtime", "realtime (γρήγορο)"],
  ["pathtrace", "path tracing (αργό, φωτορεαλιστικό)"],
] as const;

/** The way of the film, its picture, and what that comes to. */
export function WalkthroughFields({ settings, cameras, onChange }: WalkthroughFieldsProps) {
  // Fields that are hidden keep their values: after a switch from orbit to cameras, `orbitSeconds`
  // is still there. Each call starts from the settings of this render, so two calls before the
  // next render would lose the first one's change; put parts that change together into one call.
  const change = (part: Partial<WalkthroughSettings>) => onChange({ ...settings, ...part });
  const { mode, secondsPerLeg, hold, loop, orbitSeconds, resolution, fps, quality, samples } = settings;
  return (
    <>
      <div>
        {MODES.map(([id, label]) => (
          <label key={id} className={styles.mode}>
            <input type="radio" checked={id === mode} onChange={() => change({ mode: id })} />
            {label}
          </label>
        ))}
      </div>
      {mode === "cameras" && (
        <>
          <CameraOrder settings={settings} cameras={cameras} onChange={(selected) => change({ selected })} />
          <FieldGrid columns={2}>
            <Field label="δευτ./διαδρομή">
              <NumberField
                value={secondsPerLeg}
                min={1}
                max={20}
                step={0.5}
                onChange={(seconds) => change({ secondsPerLeg: seconds })}
              />
            </Field>
            <Field label="στάση (s)">
              <NumberField value={hold} min={0} max={5} step={0.2} onChange={(seconds) => change({ hold: seconds })} />
            </Field>
          </FieldGrid>
          <Check checked={loop} onChange={(on) => change({ loop: on })}>
            επιστροφή στην αρχή
          </Check>
        </>
      )}
      {mode === "orbit" && (
        <Field inline label="διάρκεια (s)">
          <NumberField
            digits={4}
            value={orbitSeconds}
            min={4}
            max={60}
            onChange={(seconds) => change({ orbitSeconds: seconds })}
          />
        </Field>
      )}
      <FieldGrid columns={2}>
        <Select
          value={String(resolution)}
          options={SIZES}
          aria-label="Ανάλυση"
          onChange={(index) => change({ resolution: Number(index) })}
        />
        <Select
          value={String(fps)}
          options={RATES}
          aria-label="Καρέ ανά δευτερόλεπτο"
          onChange={(rate) => change({ fps: Number(rate) })}
        />
      </FieldGrid>
      <Select
        value={quality}
        options={QUALITIES}
        title="Realtime: σκιές WebGL, γρήγορο. Path tracing: φωτορεαλιστικό, Ν δείγματα ανά καρέ (αργό)."
        aria-label="Ποιότητα βίντεο"
        onChange={(chosen) => change({ quality: chosen })}
      />
      {quality === "pathtrace" && (
        <Field inline label="δείγματα/καρέ">
          <NumberField
            digits={4}
            value={samples}
            min={4}
            max={512}
            step={4}
            onChange={(count) => change({ samples: count })}
          />
        </Field>
      )}
      <p className={styles.outlook}>{outlook(settings, frameCount(settings, cameras))}</p>
    </>
  );
}

function outlook(settings: WalkthroughSettings, frames: number): string {
  // 100 frames at 24 per second give "4.2". The rates offered above are never zero.
  const seconds = (frames / settings.fps).toFixed(1);
  const time = estimateText(settings, frames);
  return `${frames} καρέ · ${seconds} s · εκτίμηση χρόνου ≈ ${time} · μορφή ${formatText()}. Το WebM παίζει σε Chrome/Edge/VLC/PowerPoint 365· για MP4 μετέτρεψε με HandBrake ή ffmpeg.`;
}

/**
 * Asks what this browser can encode, so the text may differ from one machine to another; no type
 * at all reads as unavailable.
 */
function formatText(): string {
  const mime = supportedVideoMime();
  if (!mime) return "μη διαθέσιμη";
  return mime.includes("mp4") ? "MP4" : "WebM (VP9)";
}

interface CameraOrderProps {
  settings: WalkthroughSettings;
  cameras: readonly Camera[];
  /**
   * Gets the ids in the order of the film, the whole list each time.
   */
  onChange(selected: string[]): void;
}

/**
 * The rows stay in the order of `cameras`, while the badges tell the order of the film. Ticking a
 * camera puts it last, and the arrows, shown for chosen cameras only, move it by one place.
 */
function CameraOrder({ settings, cameras, onChange }: CameraOrderProps) {
  // Edits start from what `chosenCameras` returns rather than from `settings.selected`, so the
  // numbers on the badges and the list sent up agree.
  const selected = chosenCameras(settings, cameras).map(({ id }) => id);
  // Later cameras close the gap: without the second of three, the third gets badge 2.
  const without = (camera: string) => selected.filter((id) => id !== camera);
  return (
    <ul className={styles.cameras}>
      {cameras.map(({ id, name, type }) => {
        // Counted from 1, with 0 for a camera that isn't chosen, since `indexOf` then gives -1.
        // With c and a selected in that order, a has place 2 and b has 0, so b is unticked and has
        // neither badge nor arrows.
        const place = selected.indexOf(id) + 1;
        return (
          <li key={id}>
            <Check checked={place > 0} onChange={(on) => onChange(on ? [...selected, id] : without(id))}>
              {place > 0 && <Badge tone="accent">{place}</Badge>} {name} <small>({CAMERA_TYPE_GR[type]})</small>
            </Check>
            {place > 0 && (
              <span className={styles.moves}>
                <Button small tone="quiet" title="νωρίτερα" onClick={() => onChange(moveCamera(selected, id, -1))}>
                  ↑
                </Button>
                <Button small tone="quiet" title="αργότερα" onClick={() => onChange(moveCamera(selected, id, 1))}>
                  ↓
                </Button>
              </span>
            )}
          </li>
        );
      })}
    </ul>
  );
}
