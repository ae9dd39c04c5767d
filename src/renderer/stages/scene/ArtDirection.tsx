import { useId, useState } from "react";
import type { SceneSetup } from "../../../shared/scene/setup";
import { AiButton } from "../../account/AiButton";
import { estimateAction } from "../../account/estimates";
import { runArtDirection } from "../../ai/directScene";
import { TextField } from "../../components/controls";
import { Reminder } from "../../terms/Reminder";
import styles from "./ArtDirection.module.css";
import { StylePicker } from "./StylePicker";

/** What the scene is to feel like: a ready style, or the user's words for the assistant. */
export function ArtDirection({ setup }: { setup: SceneSetup }) {
  const [style, setStyle] = useState(setup.style);
  const id = useId();
  return (
    <section className={styles.card}>
      <label htmlFor={id}>
        Ύφος / brief για το Claude (π.χ. «σύγχρονη μονοκατοικία, λευκός σοβάς με πέτρινη βάση, ξύλινα κουφώματα,
        καλοκαιρινό απόγευμα»)
      </label>
      <div className={styles.row}>
        <StylePicker setup={setup} onChoose={({ brief }) => setStyle(brief)} />
        <TextField
          id={id}
          value={style}
          placeholder="Περίγραψε το επιθυμητό αποτέλεσμα"
          onChange={(event) => setStyle(event.target.value)}
        />
        <AiButton icon="✨" estimate={() => estimateAction("artDirect")} action={() => runArtDirection(style)}>
          Art direction
        </AiButton>
      </div>
      {setup.notes && (
        <>
          <p className={styles.notes}>{setup.notes}</p>
          <Reminder kind="ai" />
        </>
      )}
    </section>
  );
}
