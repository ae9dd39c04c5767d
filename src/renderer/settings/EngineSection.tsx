/*
 * Shows the rendering engines as radio buttons and reports the chosen one to its owner; it keeps
 * no state and stores nothing itself.
 */
import type { Engine } from "../../shared/channels/records";
import { Lines, Note } from "./Lines";
import styles from "./Settings.module.css";

/**
 * The ids are handed to `onChange` as they stand, so each must be an `Engine`.
 */
const ENGINES = [
  ["webgl", "WebGL (σταθερό, path tracing + smart denoise)"],
  ["webgpu", "WebGPU (πειραματικό, ταχύτερο path tracing + νευρωνικός AI denoiser)"],
] as const;

/**
 * `engine` alone decides which button is checked, so a click takes effect only once the owner
 * passes the new value back.
 */
interface EngineSectionProps {
  engine: Engine;
  disabled: boolean;
  onChange(engine: Engine): void;
}

export const EngineSection = ({ engine, disabled, onChange }: EngineSectionProps) => (
  <>
    <Lines>
      {ENGINES.map(([id, label]) => (
        <label key={id} className={styles.option}>
          <input type="radio" name="engine" checked={engine === id} disabled={disabled} onChange={() => onChange(id)} />
          {label}
        </label>
      ))}
    </Lines>
    <Note>
      Η αλλαγή μηχανής εφαρμόζεται στο επόμενο άνοιγμα 3D θέας. Αν το WebGPU δεν είναι διαθέσιμο στην κάρτα γραφικών,
      γίνεται αυτόματα επιστροφή σε WebGL.
    </Note>
  </>
);
