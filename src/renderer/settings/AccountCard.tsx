import { useState } from "react";
import type { AccountStatus } from "../../shared/channels/records";
import { reloadAccount } from "../account/account";
import { CreditsPanel } from "../account/CreditsPanel";
import { Badge } from "../components/Badge";
import { Button } from "../components/Button";
import { attempt } from "../store/attempt";
import { Lines } from "./Lines";
import styles from "./Settings.module.css";

interface AccountCardProps {
  account: AccountStatus;
  /** The host has forgotten the login, and what belonged to it. */
  onLoggedOut(): Promise<void>;
}

/** A connected account with its credits. */
export function AccountCard({ account, onLoggedOut }: AccountCardProps) {
  const [busy, setBusy] = useState(false);
  const run = async (failure: string, work: () => Promise<unknown>) => {
    setBusy(true);
    await attempt(failure, async () => void (await work()));
    setBusy(false);
  };
  const logOut = () =>
    run("Αποσύνδεση", async () => {
      await window.tirva.account.logout();
      await onLoggedOut();
    });
  const { email, message, active, offline } = account;
  return (
    <>
      <Lines>
        <div className={styles.line}>
          <span>
            Λογαριασμός:{" "}
            <Badge tone={active === false ? "warn" : "good"}>
              {email} · {message}
            </Badge>
          </span>
          <span className={styles.row}>
            <Button small disabled={busy} onClick={() => run("Ανανέωση", reloadAccount)}>
              Ανανέωση
            </Button>
            <Button small tone="danger" disabled={busy} onClick={logOut}>
              Αποσύνδεση
            </Button>
          </span>
        </div>
      </Lines>
      {offline && <p className={styles.warn}>⚠ {message}</p>}
      {active === false && (
        <p className={styles.warn}>
          Δεν υπάρχουν διαθέσιμα credits — οι κλήσεις AI θα απορρίπτονται μέχρι να αγοράσεις πακέτο.
        </p>
      )}
      <div className={styles.block}>
        <h3>Credits</h3>
        <CreditsPanel />
      </div>
    </>
  );
}
