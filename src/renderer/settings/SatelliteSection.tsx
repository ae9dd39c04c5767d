/*
 * Explains how the satellite picture of the plot is obtained and adds a badge that tells whether
 * it is available now.
 */
import { Badge } from "../components/Badge";
import { useSatelliteAvailable } from "../site/useSatelliteAvailable";
import styles from "./Settings.module.css";

/** Whether pictures of the plot can be had depends on the login. */
export function SatelliteSection() {
  // Without a status no badge is drawn. One that isn't ok gets the plain tone, not that of a
  // warning.
  const status = useSatelliteAvailable();
  return (
    <p className={styles.muted}>
      Για τον πραγματικό περιβάλλοντα χώρο (Σκηνή → 🧭): η Tirva κατεβάζει δορυφορική εικόνα του οικοπέδου μέσω του
      trelvix (2 credits ανά εικόνα) — δεν χρειάζεται δικό σου Google Maps key. Εναλλακτικά, εισαγωγή screenshot από το
      Google Maps / Κτηματολόγιο με ευθυγράμμιση.{" "}
      {status && <Badge tone={status.ok ? "good" : "plain"}>{status.message}</Badge>}
    </p>
  );
}
