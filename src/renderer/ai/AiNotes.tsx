import { Reminder } from "../terms/Reminder";
import styles from "./AiNotes.module.css";

/** What the assistant had to say of its work. Long notes scroll in their place. */
export const AiNotes = ({ text }: { text: string }) => (
  <div className={styles.notes}>
    <p className="selectable">{text}</p>
    <Reminder kind="ai" />
  </div>
);
