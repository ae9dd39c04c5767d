import type { SnapshotMeta } from "../../shared/project/snapshot";
import { Button } from "../components/Button";
import { useIsBusy } from "../store/store";
import { recoverProject } from "./projectCommands";
import styles from "./RecoveryOffer.module.css";
import type { Recovery } from "./useRecovery";

interface RecoveryOfferProps extends Recovery {
  onClose(): void;
}

/** Offers what was saved by itself before the project was left, and what was left unsaved before that. */
export function RecoveryOffer({ copy, wasLeft, onClose }: RecoveryOfferProps) {
  const isBusy = useIsBusy();
  const recover = (file?: string) => recoverProject(file).finally(onClose);
  return (
    <section className={styles.offer} aria-label="Επαναφορά αυτόματης αποθήκευσης">
      <p>
        🕘 Βρέθηκε αυτόματη αποθήκευση{!wasLeft && " από την προηγούμενη συνεδρία"}: <strong>{copy.name}</strong> (
        {contentOf(copy)}). Να επαναφερθεί;
      </p>
      <Button tone="primary" disabled={isBusy} onClick={() => recover(wasLeft ? copy.file : undefined)}>
        Επαναφορά
      </Button>
      <Button onClick={onClose}>Όχι</Button>
      {copy.older?.map((older) => (
        <div key={older.file} className={styles.older}>
          <p>
            Παλαιότερη: <strong>{older.name}</strong> ({contentOf(older)})
          </p>
          <Button small disabled={isBusy} onClick={() => recover(older.file)}>
            Επαναφορά
          </Button>
        </div>
      ))}
    </section>
  );
}

const contentOf = ({ at, counts: { floors, walls, renders } }: SnapshotMeta) =>
  `${new Date(at).toLocaleString("el-GR")} · ${floors} όροφοι, ${walls} τοίχοι, ${renders} renders`;
