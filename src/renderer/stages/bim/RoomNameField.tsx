import { TextField } from "../../components/controls";
import styles from "./BimStage.module.css";

/** The name that the next click gives a room. */
export const RoomNameField = ({ value, onChange }: { value: string; onChange(name: string): void }) => (
  <TextField
    className={styles.roomName}
    autoFocus
    value={value}
    placeholder="Όνομα χώρου"
    aria-label="Όνομα χώρου"
    onChange={(event) => onChange(event.target.value)}
  />
);
