/*
 * Shows the name, time and counts of an autosaved copy, with one button that restores it and one
 * that only closes the offer.
 */
import type { SnapshotMeta } from "../../shared/project/snapshot";
import { Button } from "../components/Button";
import { recoverProject } from "./projectCommands";
import styles from "./RecoveryOffer.module.css";

/** Offers the copy that was saved by itself before the last run ended. */
export function RecoveryOffer({ copy, onClose }: { copy: SnapshotMeta; onClose(): void }) {
  // The offer stays until `recoverProject` settles. That never rejects: a failure goes to the
  // error line, and then the offer closes too.
  const { floors, walls, renders } = copy.counts;
  return (
    <div className={styles.offer}>
      <p>
        🕘 Βρέθηκε αυτόματη αποθήκευση από την προηγούμενη συνεδρία: <strong>{copy.name}</strong> (
        {new Date(copy.at).toLocaleString("el-GR")} · {floors} όροφοι, {walls} τοίχοι, {renders} renders). Να
        επαναφερθεί;
      </p>
      <Button tone="primary" onClick={() => recoverProject().finally(onClose)}>
        Επαναφορά
      </Button>
      <Button onClick={onClose}>Όχι</Button>
    </div>
  );
}
