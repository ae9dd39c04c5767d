/*
 * Draws the conversation beside the stages: the log, suggestions for the current stage,
 * photographs, and the box with a send button that carries its estimated cost. Typed text and
 * suggestions pass through `send`, which trims, refuses while something is running and empties the
 * box before `ask`; the log calls `ask` directly. `ask` runs `sendChat` under `pressAi`, and the
 * answer arrives through the store's chat. The draft and the references tick are local state, so
 * they last as long as the panel stays mounted.
 */
import { type KeyboardEvent, useState } from "react";
import { messageOf } from "../../../shared/text/messageOf";
import { useAccountTrouble, useHasKey } from "../../account/account";
import { Cost } from "../../account/Cost";
import { estimateAction, useEstimate } from "../../account/estimates";
import { pressAi } from "../../account/runAiAction";
import { Badge } from "../../components/Badge";
import { Button } from "../../components/Button";
import { Check, TextArea } from "../../components/controls";
import { store, useIsBusy, useStore } from "../../store/store";
import { Reminder } from "../../terms/Reminder";
import { addPhotographs } from "../references/addPhotographs";
import { ChatLog } from "./ChatLog";
import styles from "./ChatPanel.module.css";
import { sendChat } from "./sendChat";
import { SUGGESTIONS } from "./suggestions";

/** The conversation with the assistant, beside every stage. What is typed outlives stages and projects. */
export function ClaudePanel() {
  const stage = useStore(({ ui }) => ui.stage);
  const hasTalked = useStore(({ project }) => project.chat.length > 0);
  const referenceCount = useStore(({ project }) => project.references.length);
  // Counted apart from `referenceCount`: one reference is enough to show the tick box, but the
  // enabled ones are what it counts. With 3 references of which 2 are enabled it says (2).
  const enabledCount = useStore(({ project }) => project.references.filter(({ enabled }) => enabled).length);
  const hasKey = useHasKey();
  const trouble = useAccountTrouble();
  const isBusy = useIsBusy();
  const [text, setText] = useState("");
  const [withReferences, setWithReferences] = useState(false);
  // Governs the sending buttons. The text area looks at the key alone, so the next question can be
  // typed while an answer is on its way.
  const canSend = hasKey && !isBusy;

  // `undefined` holds the place of `images`. A tick that is left on with nothing enabled sends
  // `false`.
  const ask = (question: string) =>
    pressAi(() => sendChat(question, stage, undefined, withReferences && enabledCount > 0));
  const send = (message: string) => {
    const question = message.trim();
    // Enter gets here without passing a disabled button, so the store is asked afresh. Returning
    // before `setText` keeps the draft.
    if (!question || store().ui.busy !== null) return;
    setText("");
    ask(question);
  };
  const sendOnEnter = (event: KeyboardEvent) => {
    // Enter during composition confirms a character of the input method, and Shift+Enter is left
    // to the text area for its new line.
    if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    send(text);
  };
  const attachPhotos = async () => {
    try {
      // Adding none leaves the tick as the user had it.
      if ((await addPhotographs()) > 0) setWithReferences(true);
    } catch (error) {
      store().setError(messageOf(error));
    }
  };
  return (
    <>
      <header className={styles.head}>
        <h2>Claude</h2>
        <Badge>{stage}</Badge>
        {/* Without the word it would pass for the way to close the panel. */}
        {hasTalked && (
          <Button small tone="quiet" title="Καθαρισμός συνομιλίας" onClick={() => store().clearChat()}>
            ✕ καθαρισμός
          </Button>
        )}
      </header>
      <ChatLog onAskAgain={ask} />
      <div className={styles.suggestions}>
        {SUGGESTIONS[stage]?.map((suggestion) => (
          <button key={suggestion} type="button" disabled={!canSend} onClick={() => send(suggestion)}>
            {suggestion}
          </button>
        ))}
      </div>
      <div className={styles.attachments}>
        <Button
          small
          tone="quiet"
          title="Επισύναψη φωτογραφιών (υλικά, έπιπλα) — προστίθενται στις Αναφορές του έργου"
          onClick={attachPhotos}
        >
          📎 Φωτογραφία
        </Button>
        {referenceCount > 0 && (
          <Check checked={withReferences} onChange={setWithReferences}>
            με αναφορές ({enabledCount})
          </Check>
        )}
      </div>
      {hasTalked && <Reminder kind="ai" />}
      <div className={styles.ask}>
        <TextArea
          value={text}
          disabled={!hasKey}
          aria-label="Μήνυμα προς το Claude"
          placeholder={
            hasKey
              ? "Γράψε στο Claude… (Enter για αποστολή, Shift+Enter νέα γραμμή)"
              : (trouble ?? "Σύνδεσε λογαριασμό Claude από τις Ρυθμίσεις")
          }
          onChange={(event) => setText(event.target.value)}
          onKeyDown={sendOnEnter}
        />
        <Button disabled={!canSend || !text.trim()} onClick={() => send(text)}>
          <span>Αποστολή</span>
          <ChatCost typed={text.length} pictures={withReferences ? Math.min(4, enabledCount) : 0} />
        </Button>
      </div>
    </>
  );
}

/** Of the message and of what was said last. */
function ChatCost({ typed, pictures }: { typed: number; pictures: number }) {
  // The last 8 lines count whatever their role. With 30 characters typed and two earlier lines of
  // 120 and 300, `textChars` becomes 450. `pictures` arrives capped: 6 enabled references count as
  // 4, an unticked box as 0.
  const said = useStore(({ project }) => project.chat.slice(-8).reduce((sum, { text }) => sum + text.length, 0));
  const estimate = useEstimate(() => estimateAction("chat", { textChars: typed + said, images: pictures }));
  return <Cost estimate={estimate} title="Μήνυμα + πλαίσιο σταδίου + πρόσφατο ιστορικό" />;
}
