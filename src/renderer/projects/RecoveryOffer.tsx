import { type SnapshotMeta, workOf } from "../../shared/project/snapshot";
import { counted } from "../../shared/text/counted";
import { Button } from "../components/Button";
import { DropDown } from "../components/DropDown";
import { useIsBusy } from "../store/store";
import { recoverProject } from "./projectCommands";
import styles from "./RecoveryOffer.module.css";
import type { Recovery } from "./useRecovery";

interface RecoveryOfferProps extends Recovery {
  onClose(): void;
}

/** Offers in one line what was saved by itself before the project was left; behind it, what was left unsaved before that. */
export function RecoveryOffer({ copies: [newest, ...older], wasLeft, onClose }: RecoveryOfferProps) {
  const isBusy = useIsBusy();
  const recover = (copy: SnapshotMeta) => recoverProject(workOf(copy)).finally(onClose);
  return (
    <section className={styles.offer} aria-label="Επαναφορά αυτόματης αποθήκευσης">
      <p title={contentOf(newest)}>
        🕘 Βρέθηκε αυτόματη αποθήκευση{!wasLeft && " από την προηγούμενη συνεδρία"}: <strong>{newest.name}</strong> (
        {contentOf(newest)})
      </p>
      {older.length > 0 && (
        <DropDown summary={counted(older.length, "παλαιότερη", "παλαιότερες")}>
          <ul className={styles.older}>
            {older.map((copy) => (
              <li key={workOf(copy)}>
                <span>
                  <strong>{copy.name}</strong> ({contentOf(copy)})
                </span>
                <Button small disabled={isBusy} onClick={() => recover(copy)}>
                  Επαναφορά
                </Button>
              </li>
            ))}
          </ul>
        </DropDown>
      )}
      <Button tone="primary" disabled={isBusy} onClick={() => recover(newest)}>
        Επαναφορά
      </Button>
      <Button onClick={onClose}>Όχι</Button>
    </section>
  );
}

function contentOf({ at, counts: { floors, walls, renders, surveys } }: SnapshotMeta): string {
  const parts = [
    counted(floors, "όροφος", "όροφοι"),
    counted(walls, "τοίχος", "τοίχοι"),
    counted(renders, "render", "renders"),
    ...(surveys ? ["τοπογραφικό"] : []),
  ];
  return `${new Date(at).toLocaleString("el-GR")} · ${parts.join(", ")}`;
}
