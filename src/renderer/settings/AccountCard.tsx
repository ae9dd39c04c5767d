/*
 * Shows a connected account with its state, its credits and three actions: test the connection,
 * reload, log out. All three go through `run`, which blocks the buttons meanwhile and hands
 * failures to attempt. The card keeps only that busy state; the account and the last test result
 * come from the parent, which is told of a new result or a logout through the callbacks.
 */
import { useState } from "react";
import type { AccountStatus, TestResult } from "../../shared/channels/records";
import { reloadAccount } from "../account/account";
import { Cost } from "../account/Cost";
import { CreditsPanel } from "../account/CreditsPanel";
import { estimateAction, useEstimate } from "../account/estimates";
import { testClaude } from "../account/testClaude";
import { Badge } from "../components/Badge";
import { Button } from "../components/Button";
import { classes } from "../components/classes";
import { attempt } from "../store/attempt";
import { Lines } from "./Lines";
import styles from "./Settings.module.css";

interface AccountCardProps {
  account: AccountStatus;
  /** The last one of Claude's connection. */
  test: TestResult | null;
  /**
   * Called only when the test has come back with a result, which may itself say that the
   * connection failed.
   */
  onTested(result: TestResult): void;
  /** The host has forgotten the login, and what belonged to it. */
  onLoggedOut(): Promise<void>;
}

/** A connected account with its credits. */
export function AccountCard({ account, test, onTested, onLoggedOut }: AccountCardProps) {
  // Shared by the three buttons, so that no logout starts while a test or a reload is running.
  const [busy, setBusy] = useState(false);
  const run = async (failure: string, work: () => Promise<unknown>) => {
    setBusy(true);
    // The result of the work is dropped here; whoever needs it takes it inside `work`, as the
    // connection test does.
    await attempt(failure, async () => void (await work()));
    // Reached after a failure too, since attempt reports the error and doesn't pass it on;
    // otherwise the buttons would stay disabled.
    setBusy(false);
  };
  const logOut = () =>
    run("Αποσύνδεση", async () => {
      // Must succeed first: if the host can't log out, onLoggedOut isn't called and the parent
      // still has the account.
      await window.tirva.account.logout();
      await onLoggedOut();
    });
  const testCost = useEstimate(() => estimateAction("test"));
  // `active` is compared with false below, so an account for which it is undefined gets no warning
  // about credits.
  const { email, message, active, offline } = account;
  return (
    <>
      <Lines>
        <div className={classes(styles.line, styles.account)}>
          <span>
            Λογαριασμός:{" "}
            <Badge tone={active === false || offline ? "warn" : "good"}>
              {email} · {message}
            </Badge>
          </span>
          <span className={styles.row}>
            <Button
              small
              title="Μικρή δοκιμαστική κλήση στο Claude"
              disabled={busy}
              onClick={() => run("Έλεγχος σύνδεσης", async () => onTested(await testClaude()))}
            >
              Έλεγχος σύνδεσης <Cost estimate={testCost} />
            </Button>
            <Button small disabled={busy} onClick={() => run("Ανανέωση", reloadAccount)}>
              Ανανέωση
            </Button>
            <Button small tone="danger" disabled={busy} onClick={logOut}>
              Αποσύνδεση
            </Button>
          </span>
        </div>
      </Lines>
      {test && <p className={test.ok ? styles.good : styles.failed}>{test.message}</p>}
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
