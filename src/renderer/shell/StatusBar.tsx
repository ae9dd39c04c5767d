/*
 * Draws the line at the window's foot: account, credits, what the project came from, its size, the
 * last autosave, the terms and the version. Each piece reads its own store, so a new balance
 * redraws the chip and not the whole bar. `sourceText` and `sizeText` turn a project into plain
 * strings and touch no store. The buttons only set flags in the store, which open the dialogs
 * elsewhere.
 */
import type { Project } from "../../shared/project/project";
import { counted } from "../../shared/text/counted";
import { greekNumber } from "../../shared/text/greekNumber";
import { useAccount } from "../account/account";
import { isLow, useBilling } from "../account/billingStore";
import { StatusDot } from "../components/Badge";
import { classes } from "../components/classes";
import { kbd } from "../lib/kbd";
import { useAutosave } from "../projects/autosave";
import { store, useStore } from "../store/store";
import styles from "./StatusBar.module.css";

export function StatusBar({ version }: { version: string }) {
  // The selectors return finished strings, which compare by value: a change of the project that
  // leaves the text alike draws nothing anew.
  const source = useStore((state) => sourceText(state.project));
  const size = useStore((state) => sizeText(state.project));
  // The autosave button is there once something waits or was saved. While a save is pending it
  // shows "…" even if an earlier time is known.
  const pending = useAutosave((state) => state.pending);
  const lastAt = useAutosave((state) => state.lastAt);
  const { openHistory, openTerms } = store();
  return (
    <footer className={styles.bar}>
      <AccountLine />
      <CreditsChip />
      <span className={styles.source}>{source}</span>
      <span>{size}</span>
      {(pending || lastAt !== null) && (
        <button
          type="button"
          title={kbd("Αυτόματη αποθήκευση (Ctrl+H: ιστορικό εκδόσεων)")}
          onClick={() => openHistory(true)}
        >
          💾 {pending || !lastAt ? "…" : clock(lastAt)}
        </button>
      )}
      <button
        type="button"
        className={styles.terms}
        title="Ειδικοί όροι χρήσης της Tirva"
        onClick={() => openTerms(true)}
      >
        Όροι χρήσης
      </button>
      <span>Tirva {version}</span>
    </footer>
  );
}

function AccountLine() {
  const { settings, claudeOk } = useAccount();
  return (
    <span className={styles.account}>
      <StatusDot ok={claudeOk} />
      Claude:{" "}
      {settings?.account.connected
        ? `${settings.model} · Trelvix ${settings.account.email}`
        : "μη συνδεδεμένο (Ρυθμίσεις → λογαριασμός Trelvix)"}
    </span>
  );
}

/** The balance, and what the last call took of it. */
function CreditsChip() {
  const { mode, balance, lastCharge, sessionCalls, sessionCharged } = useBilling();
  // Credits count only in this mode; in another one the chip is left out.
  if (mode !== "trelvix") return null;
  // This is `false` before the first call of the session, so the tooltip puts "" in its place.
  const session =
    sessionCalls > 0 && ` · σε αυτή τη συνεδρία: ${sessionCalls} κλήσεις, ${greekNumber(sessionCharged)} cr.`;
  return (
    <button
      type="button"
      className={classes(isLow(balance) && styles.low)}
      title={`Υπόλοιπο credits Trelvix${session || ""}\nΚλικ: Ρυθμίσεις → Credits`}
      onClick={() => store().openSettings(true)}
    >
      💳 {balance === null ? "…" : `${greekNumber(balance)} cr.`}
      {lastCharge && <small> −{greekNumber(lastCharge.charged)}</small>}
    </button>
  );
}

const clock = (time: string) => new Date(time).toLocaleTimeString("el-GR", { hour: "2-digit", minute: "2-digit" });

/** What the project was made from. */
export function sourceText({ plan3d, floors, bim }: Project): string {
  // The order decides: a 3D plan names its sheets even if the project has floors too. Without one,
  // floors from a.dxf and b.dxf give "a.dxf + b.dxf", and a model is named only when there are no
  // floors.
  if (plan3d) return `3D κάτοψη: ${plan3d.sheets.map((sheet) => sheet.title).join(" · ")}`;
  if (floors.length > 0) return floors.map((floor) => floor.dxf.fileName).join(" + ");
  return bim ? "μοντέλο" : "χωρίς αρχείο";
}

export function sizeText({ plan3d, bim }: Project): string {
  if (!bim) return "";
  const furniture = plan3d ? `, ${counted(bim.furniture.length, "έπιπλο", "έπιπλα")}` : "";
  // The count in `stats` wins, even when it is 0; the length of the list serves only where `stats`
  // has none. With 12 in `stats` and 10 in the list, 12 is shown.
  return `${counted(bim.stats.walls ?? bim.walls.length, "τοίχος", "τοίχοι")}, ${counted(bim.spaces.length, "χώρος", "χώροι")}${furniture}`;
}
