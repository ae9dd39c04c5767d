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
  // The user's own words, until the scene gets another style, also by a step back.
  const [draft, setDraft] = useState({ over: setup.style, words: setup.style });
  const style = draft.over === setup.style ? draft.words : setup.style;
  return (
    <>
      <BriefField
        label="Ύφος / brief για το Claude (π.χ. «σύγχρονη μονοκατοικία, λευκός σοβάς με πέτρινη βάση, ξύλινα κουφώματα, καλοκαιρινό απόγευμα»)"
        placeholder="Περίγραψε το επιθυμητό αποτέλεσμα"
        value={style}
        onChange={(words) => setDraft({ over: setup.style, words })}
        before={<StylePicker setup={setup} onChoose={({ brief }) => setDraft({ over: brief, words: brief })} />}
      >
        <AiButton icon="✨" estimate={() => estimateAction("artDirect")} action={() => runArtDirection(style)}>
          Art direction
        </AiButton>
      </BriefField>
      {setup.notes && <AiNotes text={setup.notes} />}
    </>
  );
}
