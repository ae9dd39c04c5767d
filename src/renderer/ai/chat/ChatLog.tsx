import { memo, useEffect, useRef } from "react";
import { perRecord } from "../../../shared/perRecord";
import type { ChatMessage } from "../../../shared/project/project";
import { useAccountTrouble, useHasKey } from "../../account/account";
import { Busy } from "../../components/Busy";
import { classes } from "../../components/classes";
import { LinkButton } from "../../components/LinkButton";
import { store, useStore } from "../../store/store";
import styles from "./ChatPanel.module.css";

interface ChatLogProps {
  /** Asks anew what got no answer. */
  onAskAgain(question: string): void;
}

/** What was said, and what the window waits for. Its end stays in sight. */
export function ChatLog({ onAskAgain }: ChatLogProps) {
  const chat = useStore(({ project }) => project.chat);
  const busy = useStore(({ ui }) => ui.busy);
  const hasKey = useHasKey();
  const trouble = useAccountTrouble();
  const last = chat.at(-1);
  const unanswered = hasKey && !busy && last?.role === "user" ? last.text : null;
  const log = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new line is the reason
  useEffect(() => {
    log.current?.scrollTo({ top: log.current.scrollHeight, behavior: "smooth" });
  }, [chat.length, busy]);
  return (
    <div ref={log} className={styles.log} role="log">
      {!hasKey && (
        <p className={styles.system}>
          {trouble ?? "Δεν έχει συνδεθεί λογαριασμός Claude"}.{" "}
          <LinkButton onClick={() => store().openSettings(true)}>Ρυθμίσεις</LinkButton>
        </p>
      )}
      {hasKey && chat.length === 0 && (
        <p className={styles.system}>
          Ρώτα οτιδήποτε για την κάτοψη, το μοντέλο ή το render, ή ζήτα αλλαγές («βάλε πέτρα στην όψη», «απογευματινός
          ήλιος»).
        </p>
      )}
      {chat.map((message) => (
        <Message key={keyOf(message)} message={message} />
      ))}
      {unanswered !== null && (
        <p className={styles.system}>
          Δεν ήρθε απάντηση.{" "}
          {!WITH_PICTURES.test(unanswered) && <LinkButton onClick={() => onAskAgain(unanswered)}>Ξανά</LinkButton>}
        </p>
      )}
      {busy && (
        <p className={styles.system}>
          <Busy>{busy}</Busy>
        </p>
      )}
    </div>
  );
}

/** What went along with a question isn't in the log. */
const WITH_PICTURES = / (🖼|📎\d+)$/u;

/** Lines have no ids; two may have the same time, and the oldest ones go. */
let shown = 0;
const keyOf = perRecord((_: ChatMessage) => ++shown);

const Message = memo(({ message: { role, text, toolCalls = [] } }: { message: ChatMessage }) => (
  <p className={classes(styles[role], "selectable")}>
    {text}
    {toolCalls.length > 0 && <small>⚙ {toolCalls.map(({ input }) => String(input)).join(" · ")}</small>}
  </p>
));
