import { HELP_ITEMS, HELP_MOUSE, HELP_SHORTCUTS } from "../../shared/guide/helpText";
import { Button } from "../components/Button";
import { Dialog } from "../components/Dialog";
import { Rich } from "../components/Rich";
import { kbd } from "../lib/kbd";
import { store } from "../store/store";
import styles from "./HelpDialog.module.css";

/** How one gets from the account to the exports, on one page. */
export function HelpDialog({ onClose }: { onClose(): void }) {
  const { openGuide, openTerms } = store();
  const leaveFor = (open: (open: boolean) => void) => () => {
    onClose();
    open(true);
  };
  return (
    <Dialog
      title="Tirva — οδηγίες"
      className={styles.dialog}
      onClose={onClose}
      aside={<Button onClick={leaveFor(openGuide)}>📘 Οδηγός πρώτης χρήσης</Button>}
      footer={
        <>
          <Button className={styles.terms} onClick={leaveFor(openTerms)}>
            Όροι χρήσης
          </Button>
          <Button tone="primary" onClick={onClose}>
            Εντάξει
          </Button>
        </>
      }
    >
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll what has the focus */}
      <div className={styles.page} tabIndex={0} data-first>
        <ol>
          {HELP_ITEMS.map(({ lead, text }) => (
            <li key={lead}>
              <strong>{lead}</strong>
              <p>
                <Rich text={kbd(text)} />
              </p>
            </li>
          ))}
        </ol>
        <p className={styles.keys}>
          <Rich text={kbd(HELP_SHORTCUTS)} /> {HELP_MOUSE}
        </p>
      </div>
    </Dialog>
  );
}
