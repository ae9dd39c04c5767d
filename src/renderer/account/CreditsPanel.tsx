/*
 * Draws the credits view: balance, packs to buy, typical costs and past movements. Two sources
 * feed it: a summary that is read from the host on opening and whenever the account's balance
 * changes, and the billing store, which that same read updates and each charge moves on. So the
 * balance stays current between reads, while totals and movements are as old as the last summary.
 * Typical costs are worked out on the spot from the billing store's models and prices.
 */
import { type ReactNode, useCallback, useEffect, useState } from "react";
import { CREDIT_PACKS, VAT_RATE } from "../../shared/billing/creditPacks";
import type { CreditsEntry, CreditsSummary } from "../../shared/channels/records";
import { greekNumber } from "../../shared/text/greekNumber";
import { Wheel } from "../components/Busy";
import { Button } from "../components/Button";
import { classes } from "../components/classes";
import { attempt } from "../store/attempt";
import { reloadAccount, useAccount } from "./account";
import { isLow, readCredits, useBilling } from "./billingStore";
import styles from "./CreditsPanel.module.css";
import { type CostEstimate, estimateAction, estimateGenerate, formatCost } from "./estimates";

/** What the account holds, where more is bought, and what it goes into. All in credits, never in money of the API. */
export function CreditsPanel() {
  const [summary, isLoading, reload] = useSummary();
  return (
    <div className={styles.panel}>
      <header>
        <Balance summary={summary} />
        <Button small tone="quiet" disabled={isLoading} aria-label="Ανανέωση credits" onClick={reload}>
          {isLoading ? <Wheel /> : "Ανανέωση"}
        </Button>
      </header>
      <p className={styles.note}>
        Πακέτα credits — η αγορά ανοίγει στο Trelvix για τον λογαριασμό σου και τα credits πιστώνονται αυτόματα μόλις
        ολοκληρωθεί η πληρωμή (Paddle). Δεν λήγουν· χωρίς συνδρομή:
      </p>
      <div className={styles.packs}>
        {CREDIT_PACKS.map(({ id, eur, credits, key }) => (
          <div key={id}>
            <strong>{greekNumber(credits)} credits</strong>
            <span title={`με ΦΠΑ ${Math.round(VAT_RATE * 100)}%: ${withVat(eur)} €`}>{eur} € + ΦΠΑ</span>
            <Button onClick={() => buy(key)}>Αγορά →</Button>
          </div>
        ))}
      </div>
      <TypicalCosts />
      {summary?.history && summary.history.length > 0 && <Ledger entries={summary.history} />}
    </div>
  );
}

/**
 * Gives text for the tooltip, rounded to at most two decimals: at a rate of 0.24, 10 € would read
 * "12,4".
 */
const withVat = (eur: number) => (eur * (1 + VAT_RATE)).toLocaleString("el-GR", { maximumFractionDigits: 2 });

/**
 * The host's call is awaited inside the callback, so that its failure rejects the promise that
 * `attempt` is given; `void` drops the host's answer.
 */
const buy = (pack: string) =>
  attempt("Η σελίδα αγοράς δεν άνοιξε", async () => void (await window.tirva.account.buy(pack, "settings-credits")));

/** Null without an answer. Read again when the account tells of another balance. */
function useSummary(): [CreditsSummary | null, boolean, () => void] {
  // Undefined until the settings have come. Their arrival with a balance therefore counts as a
  // change, and the summary is read a second time.
  const balance = useAccount(({ settings }) => settings?.account.credits?.balance);
  const [summary, setSummary] = useState<CreditsSummary | null>(null);
  // True from the start, so the button is already disabled in the first drawing, before the effect
  // has run.
  const [isLoading, setLoading] = useState(true);
  // A request that is rejected comes back from `readCredits` as null, so the wheel stops then too.
  // That null also replaces an earlier summary: totals and movements disappear, while the balance
  // from the billing store stays. The empty dependency list keeps the function the same between
  // drawings; otherwise the effect below would run after each one and read without end.
  const read = useCallback(async () => {
    setLoading(true);
    setSummary(await readCredits());
    setLoading(false);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another balance is a reason to read again
  useEffect(() => {
    read();
  }, [read, balance]);
  // The two requests run side by side. If the reloaded account brings another balance, the effect
  // above reads the summary once more. A failed reload is swallowed, and the settings known so far
  // stay.
  const reload = () => {
    read();
    // A pack that was just bought also ends the warnings of an empty account.
    reloadAccount().catch(() => undefined);
  };
  return [summary, isLoading, reload];
}

/**
 * An unknown balance shows as "…" and without the warning colour, since `isLow(null)` is false.
 * Totals that the summary lacks count as 0, whereas held credits of 0 and a missing expiry date
 * are left out.
 */
function Balance({ summary }: { summary: CreditsSummary | null }) {
  // The store has it from the summary, and after each charge from that.
  const balance = useBilling((billing) => billing.balance);
  // Calls and charged credits add up from the start of the page, not from the opening of this
  // panel, and the line stays away until the first charge.
  const calls = useBilling((billing) => billing.sessionCalls);
  const charged = useBilling((billing) => billing.sessionCharged);
  return (
    <div>
      <strong>Υπόλοιπο:</strong>{" "}
      <span className={classes(styles.balance, isLow(balance) && styles.low)}>
        💳 {balance === null ? "…" : `${greekNumber(balance)} credits`}
      </span>{" "}
      {summary && (
        <span className={styles.muted}>
          · αγορές {greekNumber(summary.purchased ?? 0)} · χρεώσεις {greekNumber(summary.charged ?? 0)}
          {!!summary.held && ` · δεσμευμένα ${greekNumber(summary.held)}`}
          {summary.expiresAt && ` · λήξη ${new Date(summary.expiresAt).toLocaleDateString("el-GR")}`}
        </span>
      )}
      {calls > 0 && (
        <p className={styles.note}>
          Σε αυτή τη συνεδρία: {calls} κλήσεις · {greekNumber(charged)} cr.
        </p>
      )}
    </div>
  );
}

function TypicalCosts() {
  // Taken without a selector on purpose: the estimates below read the store through `getState()`,
  // which subscribes to nothing. This line is what draws the table anew when prices or models
  // change; picking single fields here would leave old prices standing after a new price list.
  const { model, interpretModel, imageModel, imageQuality } = useBilling();
  // Functions, so that each estimate is worked out while its row is drawn. "interpret" is priced
  // with the model that reads drawings, the other Claude calls with the general one, which is why
  // the note below names both when they differ.
  const lines: readonly (readonly [label: string, estimate: () => CostEstimate])[] = [
    ["Ερμηνεία κάτοψης (Claude)", () => estimateAction("interpret")],
    ["Έλεγχος BIM με την κάτοψη", () => estimateAction("bimCheck")],
    ["Art direction (υλικά/φωτισμός)", () => estimateAction("artDirect")],
    ["Αξιολόγηση render", () => estimateAction("critiqueRender")],
    ["Prompt εικόνας AI", () => estimateAction("imagePrompt")],
    [`Εικόνα AI (OpenAI ${imageModel}, ${imageQuality})`, () => estimateGenerate()],
    ["Αξιολόγηση εικόνας AI", () => estimateAction("critiqueAi")],
    ["Μήνυμα στη συνομιλία", () => estimateAction("chat")],
  ];
  return (
    <Folded title="Τι κοστίζει κάθε ενέργεια (εκτίμηση)">
      <p className={styles.note}>
        Τυπικές τιμές με τα τρέχοντα μοντέλα ({model}
        {interpretModel !== model && ` / ${interpretModel}`}). Η ακριβής χρέωση κάθε κλήσης εξαρτάται από το μέγεθος του
        σχεδίου, τις εικόνες αναφοράς και την απάντηση του μοντέλου και εμφανίζεται αμέσως μετά (γραμμή κατάστασης 💳
        και μήνυμα «Χρέωση Ν cr.»).
      </p>
      <table>
        <tbody>
          {lines.map(([label, estimate]) => (
            <tr key={label}>
              <td>{label}</td>
              <td className="number">{formatCost(estimate())}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </Folded>
  );
}

/**
 * A type that isn't listed here is shown in the ledger as the host sent it.
 */
const TYPES = new Map([
  ["purchase", "αγορά"],
  ["charge", "χρέωση"],
  ["refund", "επιστροφή"],
  ["bonus", "δώρο"],
]);

/**
 * In the time zone of the user's machine, and without the year.
 */
const when = (at: string) =>
  new Date(at).toLocaleString("el-GR", { day: "2-digit", month: "2-digit", hour: "2-digit", minute: "2-digit" });

/**
 * Amounts carry their own sign: a negative one already brings its minus, so a sign is added just
 * from zero up. For example, 50 reads "+50", and 0 reads "+0" and is styled as a gain.
 */
const Ledger = ({ entries }: { entries: readonly CreditsEntry[] }) => (
  <Folded title={`Κινήσεις (${entries.length} τελευταίες)`}>
    <table>
      <tbody>
        {entries.map(({ at, credits, type, note }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two calls may end in the same moment, at the same price
          <tr key={index}>
            <td>{when(at)}</td>
            <td className={classes("number", credits >= 0 && styles.plus)}>
              {credits >= 0 && "+"}
              {greekNumber(credits)}
            </td>
            <td>
              {TYPES.get(type) ?? type}
              {note && ` · ${note}`}
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  </Folded>
);

/**
 * Closed at first, but its children are drawn all the same: folding hides the table and doesn't
 * save its work.
 */
const Folded = ({ title, children }: { title: string; children: ReactNode }) => (
  <details>
    <summary>{title}</summary>
    {children}
  </details>
);
