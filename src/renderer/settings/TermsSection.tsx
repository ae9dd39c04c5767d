/*
 * Shows the version of the terms of use and when they were accepted, with a button that opens
 * them.
 */
import { TERMS_VERSION } from "../../shared/terms/terms";
import { useAccount } from "../account/account";
import { Button } from "../components/Button";
import { store } from "../store/store";
import { dateEl } from "../terms/dateEl";
import { Lines } from "./Lines";
import styles from "./Settings.module.css";

export function TermsSection() {
  // Terms that are absent read as not accepted. The version in the text comes from the shared
  // constant and not from here, so it shows either way.
  const terms = useAccount((account) => account.terms);
  return (
    <Lines>
      <div className={styles.line}>
        <span>
          Ειδικοί όροι χρήσης της Tirva, έκδοση {TERMS_VERSION}.{" "}
          <span className={styles.muted}>
            {terms?.accepted ? `Αποδοχή: ${dateEl(terms.acceptedAt)}` : "Δεν έχει γίνει ακόμη αποδοχή."}
          </span>
        </span>
        <Button onClick={() => store().openTerms(true)}>Όροι χρήσης</Button>
      </div>
    </Lines>
  );
}
