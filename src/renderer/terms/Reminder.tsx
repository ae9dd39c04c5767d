import type { CSSProperties } from "react";
import { REMINDER_AI, REMINDER_EXPORT } from "../../shared/terms/terms";
import { LinkButton } from "../components/LinkButton";
import { store } from "../store/store";
import styles from "./Reminder.module.css";

const TEXTS = {
  ai: { text: `⚠ ${REMINDER_AI}`, link: "Όροι χρήσης, §4" },
  export: { text: REMINDER_EXPORT, link: "Όροι χρήσης" },
};

/** Stands under what an AI made and over what leaves the application: the user checks it. */
export function Reminder({ kind, style }: { kind: keyof typeof TEXTS; style?: CSSProperties }) {
  const { text, link } = TEXTS[kind];
  return (
    <span className={styles.reminder} data-kind={kind} style={style}>
      {text} <LinkButton onClick={() => store().openTerms(true)}>{link}</LinkButton>
    </span>
  );
}
