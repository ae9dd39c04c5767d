/*
 * Asks for consent to the terms and hands the answer on. The tick enables the accept button, whose
 * call goes through `window.tirva`; the status that comes back goes to `onAccepted`. The gate
 * never hides itself: whoever renders it has to take it away. A failure shows as a message and
 * leaves the tick, so the user can try again at once.
 */
import { useState } from "react";
import type { TermsStatus } from "../../shared/channels/records";
import { ACCEPT_CHECK, ACCEPT_LINE, ACCEPT_POINTS } from "../../shared/terms/terms";
import { messageOf } from "../../shared/text/messageOf";
import { Button } from "../components/Button";
import { Check } from "../components/controls";
import { LinkButton } from "../components/LinkButton";
import { Modal } from "../components/Modal";
import icon from "../icon.svg";
import styles from "./Terms.module.css";
import { TermsDialog } from "./TermsDialog";

interface TermsGateProps {
  status: TermsStatus;
  onAccepted(status: TermsStatus): void;
}

/** Stands before the application until the terms are accepted. Nothing but its own buttons leads out. */
export function TermsGate({ status, onAccepted }: TermsGateProps) {
  const [checked, setChecked] = useState(false);
  const [busy, setBusy] = useState(false);
  const [message, setMessage] = useState("");
  // The terms open over the gate, which stays mounted, so a tick already set survives the reading.
  const [reading, setReading] = useState(false);
  // The note on changed terms needs an accepted version that differs from this one; a first
  // acceptance has none and shows no note.
  const { version, acceptedVersion } = status;

  const accept = async () => {
    setBusy(true);
    setMessage("");
    try {
      // `onAccepted` runs inside the try as well, so an error that it throws appears in the gate
      // like a failed call.
      onAccepted(await window.tirva.terms.accept());
    } catch (error) {
      setMessage(messageOf(error));
    }
    // Reached after success and failure alike; otherwise the button would stay disabled after an
    // error.
    setBusy(false);
  };
  // The message waits a second, so it is seen only where the window is still open by then.
  const leave = () => {
    window.close();
    // A browser closes no tab that the user opened.
    setTimeout(() => setMessage("Η εφαρμογή δεν μπορεί να κλείσει αυτή την καρτέλα: κλείστε την εσείς."), 1000);
  };

  return (
    <Modal label="Αποδοχή των όρων χρήσης" className={styles.gate}>
      <div className={styles.gateBody}>
        <img src={icon} alt="" width={44} height={44} />
        <h1>Όροι χρήσης της Tirva</h1>
        {acceptedVersion && acceptedVersion !== version && (
          <small className={styles.changed}>
            Οι όροι άλλαξαν (έκδοση {version}· είχατε αποδεχθεί την {acceptedVersion}). Χρειάζεται νέα αποδοχή.
          </small>
        )}
        <p>
          {ACCEPT_LINE} Διαβάστε τους <LinkButton onClick={() => setReading(true)}>Όρους χρήσης</LinkButton>.
        </p>
        <ul>
          {ACCEPT_POINTS.map((point) => (
            <li key={point}>{point}</li>
          ))}
        </ul>
        <div data-first>
          <Check checked={checked} onChange={setChecked}>
            {ACCEPT_CHECK}
          </Check>
        </div>
        {message && (
          <p role="alert" className={styles.failed}>
            {message}
          </p>
        )}
        <footer>
          <Button tone="quiet" title="Κλείσιμο της εφαρμογής χωρίς αποδοχή" onClick={leave}>
            Έξοδος
          </Button>
          <Button tone="primary" disabled={!checked || busy} onClick={accept}>
            Συνέχεια
          </Button>
        </footer>
      </div>
      {reading && <TermsDialog status={status} onClose={() => setReading(false)} />}
    </Modal>
  );
}
