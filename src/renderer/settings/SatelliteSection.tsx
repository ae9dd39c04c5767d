import { useEffect, useState } from "react";
import { Badge } from "../components/Badge";
import styles from "./Settings.module.css";

/** Whether pictures of the plot can be had depends on the login. */
export function SatelliteSection({ connected }: { connected: boolean }) {
  const [status, setStatus] = useState<{ ok: boolean; message: string } | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each login and logout is a reason to ask again
  useEffect(() => {
    let isLast = true;
    window.tirva.site
      .satelliteAvailable()
      .then((answer) => isLast && setStatus(answer))
      .catch(() => undefined);
    return () => {
      isLast = false;
    };
  }, [connected]);
  return (
    <p className={styles.muted}>
      Για τον πραγματικό περιβάλλοντα χώρο (Σκηνή → 🧭): η Tirva κατεβάζει δορυφορική εικόνα του οικοπέδου μέσω του
      trelvix (2 credits ανά εικόνα) — δεν χρειάζεται δικό σου Google Maps key. Εναλλακτικά, εισαγωγή screenshot από το
      Google Maps / Κτηματολόγιο με ευθυγράμμιση.{" "}
      {status && <Badge tone={status.ok ? "good" : "plain"}>{status.message}</Badge>}
    </p>
  );
}
