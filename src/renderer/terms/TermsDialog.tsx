/*
 * Shows the terms of use for reading: closing the dialog accepts nothing and changes no status.
 * The status that is passed in decides the line in the footer and nothing else, so the text can be
 * read before it has arrived.
 */
import type { TermsStatus } from "../../shared/channels/records";
import { GENERAL_TERMS_URL, TERMS_TITLE, TERMS_VERSION } from "../../shared/terms/terms";
import { Button } from "../components/Button";
import { Dialog } from "../components/Dialog";
import { openLink } from "../store/openLink";
import { dateEl } from "./dateEl";
import styles from "./Terms.module.css";
import { TermsText } from "./TermsText";

interface TermsDialogProps {
  /** Null while it hasn't been read. */
  status: TermsStatus | null;
  onClose(): void;
}

export function TermsDialog({ status, onClose }: TermsDialogProps) {
  return (
    <Dialog
      title={TERMS_TITLE}
      className={styles.dialog}
      onClose={onClose}
      aside={
        <Button small title={GENERAL_TERMS_URL} onClick={openGeneral}>
          Γενικοί Όροι Χρήσης ↗
        </Button>
      }
      footer={
        <>
          <small className={styles.status}>{statusText(status)}</small>
          <Button tone="primary" onClick={onClose}>
            Κλείσιμο
          </Button>
        </>
      }
    >
      <TermsText />
    </Dialog>
  );
}

const openGeneral = () => openLink(GENERAL_TERMS_URL);

/**
 * `accepted` is asked first, because a version alone means consent to earlier terms: with 1
 * accepted and 2 current, the second text names both.
 */
function statusText(status: TermsStatus | null): string {
  if (status?.accepted) return `Αποδεχθήκατε την έκδοση ${status.acceptedVersion} (${dateEl(status.acceptedAt)})`;
  if (status?.acceptedVersion) {
    return `Είχατε αποδεχθεί την έκδοση ${status.acceptedVersion}. Η τρέχουσα είναι η ${TERMS_VERSION}.`;
  }
  // Reached while the status is null and also when no version was ever accepted.
  return `Έκδοση ${TERMS_VERSION}.`;
}
