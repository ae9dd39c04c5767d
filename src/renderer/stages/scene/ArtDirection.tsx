import { useState } from "react";
import type { SceneSetup } from "../../../shared/scene/setup";
import { AiButton } from "../../account/AiButton";
import { estimateAction } from "../../account/estimates";
import { AiNotes } from "../../ai/AiNotes";
import { BriefField } from "../../ai/BriefField";
import { runArtDirection } from "../../ai/directScene";
import { StylePicker } from "./StylePicker";

/** What the scene is to feel like: a ready style, or the user's words for the assistant. */
export function ArtDirection({ setup }: { setup: SceneSetup }) {
  const [style, setStyle] = useState(setup.style);
  return (
    <>
      <BriefField
        label="Ύφος / brief για το Claude (π.χ. «σύγχρονη μονοκατοικία, λευκός σοβάς με πέτρινη βάση, ξύλινα κουφώματα, καλοκαιρινό απόγευμα»)"
        placeholder="Περίγραψε το επιθυμητό αποτέλεσμα"
        value={style}
        onChange={setStyle}
        before={<StylePicker setup={setup} onChoose={({ brief }) => setStyle(brief)} />}
      >
        <AiButton icon="✨" estimate={() => estimateAction("artDirect")} action={() => runArtDirection(style)}>
          Art direction
        </AiButton>
      </BriefField>
      {setup.notes && <AiNotes text={setup.notes} />}
    </>
  );
}
