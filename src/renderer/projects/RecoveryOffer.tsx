import type { AutosaveInfo, SnapshotMeta } from "../../shared/project/snapshot";
import { Button } from "../components/Button";
import { recoverProject } from "./projectCommands";
import styles from "./RecoveryOffer.module.css";

interface RecoveryOfferProps {
  copy: AutosaveInfo;
  onClose(): void;
}

/** Offers what was saved by itself before the last run ended, and what was left unsaved before that. */
export function RecoveryOffer({ copy, onClose }: RecoveryOfferProps) {
  const recover = (file?: string) => recoverProject(file).finally(onClose);
  return (
    <section className={styles.offer} aria-label="Επαναφορά αυτόματης αποθήκευσης">
      <p>
        🕘 Βρέθηκε αυτόματη αποθήκευση από την προηγούμενη συνεδρία: <strong>{copy.name}</strong> ({contentOf(copy)}).
        Να επαναφερθεί;
      </p>
      <Button tone="primary" onClick={() => recover()}>
        Επαναφορά
      </Button>
      <Button onClick={onClose}>Όχι</Button>
      {copy.older?.map((older) => (
        <div key={older.file} className={styles.older}>
          <p>
            Παλαιότερη: <strong>{older.name}</strong> ({contentOf(older)})
          </p>
          <Button small onClick={() => recover(older.file)}>
            Επαναφορά
          </Button>
        </div>
      ))}
    </section>
  );
}

const contentOf = ({ at, counts: { floors, walls, renders } }: SnapshotMeta) =>
  `${new Date(at).toLocaleString("el-GR")} · ${floors} όροφοι, ${walls} τοίχοι, ${renders} renders`;
