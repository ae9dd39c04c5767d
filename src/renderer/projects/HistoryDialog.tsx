import { useCallback, useEffect, useState } from "react";
import type { SnapshotMeta } from "../../shared/project/snapshot";
import type { StageId } from "../../shared/project/stages";
import { counted } from "../../shared/text/counted";
import { messageOf } from "../../shared/text/messageOf";
import { Button } from "../components/Button";
import { classes } from "../components/classes";
import { TextField } from "../components/controls";
import { Dialog } from "../components/Dialog";
import { Table } from "../components/Table";
import { store, useStore } from "../store/store";
import { autosaveNow, STAGE_LABEL, takeSnapshot, useAutosave } from "./autosave";
import styles from "./HistoryDialog.module.css";
import { fmtSize, fmtTime } from "./historyFormat";
import { restoreSnapshot } from "./restoreSnapshot";

/** The kept copies of the project: take one, go back to one, clear them away. */
export function HistoryDialog({ onClose }: { onClose(): void }) {
  const projectId = useStore((state) => state.project.id);
  const projectName = useStore((state) => state.project.name);
  const [snapshots, reload] = useSnapshots(projectId);
  const [label, setLabel] = useState("");
  const [busy, setBusy] = useState(false);

  const run = async (failure: string, work: () => Promise<void>) => {
    setBusy(true);
    try {
      await work();
    } catch (error) {
      sayFailure(failure, error);
    }
    setBusy(false);
  };
  const take = () =>
    run("Στιγμιότυπο", async () => {
      const written = await takeSnapshot(label.trim() || "Χειροκίνητο στιγμιότυπο", store().ui.stage, true);
      if (written) store().toast("Το στιγμιότυπο αποθηκεύτηκε.");
      setLabel("");
      await reload();
    });
  const restore = (snapshot: SnapshotMeta) =>
    run("Επαναφορά", async () => {
      await restoreSnapshot(snapshot.file);
      store().toast(`Επαναφορά: ${snapshot.label} (${fmtTime(snapshot.at)})`);
      onClose();
    });
  const remove = (snapshot: SnapshotMeta) =>
    run("Διαγραφή", async () => {
      await window.tirva.snapshots.remove(snapshot.file);
      await reload();
    });
  const clear = () =>
    run("Καθαρισμός", async () => {
      await window.tirva.snapshots.clear(projectId);
      await reload();
      store().toast("Το ιστορικό καθαρίστηκε.");
    });

  return (
    <Dialog
      wide
      title={`🕘 Ιστορικό εκδόσεων — ${projectName}`}
      onClose={onClose}
      footer={
        <>
          <Button tone="danger" disabled={busy || !snapshots?.length} onClick={clear}>
            Καθαρισμός ιστορικού
          </Button>
          <Button onClick={onClose}>Κλείσιμο</Button>
        </>
      }
    >
      <AutosaveLine />
      <div className={styles.take}>
        <TextField
          value={label}
          placeholder="Ετικέτα (π.χ. «πριν αλλάξω τη στέγη»)"
          onChange={(event) => setLabel(event.target.value)}
          onKeyDown={(event) => event.key === "Enter" && !busy && take()}
        />
        <Button disabled={busy} onClick={take}>
          📸 Στιγμιότυπο τώρα
        </Button>
        <Button disabled={busy} onClick={autosaveNow}>
          Αυτόματη αποθήκευση τώρα
        </Button>
      </div>
      {snapshots?.length ? (
        <SnapshotTable snapshots={snapshots} busy={busy} onRestore={restore} onRemove={remove} />
      ) : (
        <p className={styles.empty}>{snapshots ? "Δεν υπάρχουν στιγμιότυπα για αυτό το έργο ακόμη." : "Φόρτωση…"}</p>
      )}
    </Dialog>
  );
}

function AutosaveLine() {
  const { lastAt, lastSize, pending, error } = useAutosave();
  return (
    <p className={styles.status}>
      Αυτόματη αποθήκευση: {lastAt ? `${fmtTime(lastAt)} (${fmtSize(lastSize)})` : "καμία ακόμη"}
      {pending && " · εκκρεμεί…"}
      {error && ` · ⚠ ${error}`}. Στιγμιότυπο δημιουργείται αυτόματα κάθε φορά που προχωράς σε επόμενο στάδιο·
      κρατούνται τα 40 πιο πρόσφατα ανά έργο (φάκελος δεδομένων της εφαρμογής). Η επαναφορά αντικαθιστά το τρέχον έργο —
      πρώτα αποθηκεύεται ένα στιγμιότυπο «Πριν την επαναφορά».
    </p>
  );
}

const COLUMNS = ["Πότε", "Ετικέτα", "Στάδιο", "Περιεχόμενο", { number: "Μέγεθος" }, ""];

interface SnapshotTableProps {
  snapshots: readonly SnapshotMeta[];
  busy: boolean;
  onRestore(snapshot: SnapshotMeta): void;
  onRemove(snapshot: SnapshotMeta): void;
}

function SnapshotTable({ snapshots, busy, onRestore, onRemove }: SnapshotTableProps) {
  const [asking, setAsking] = useState<string | null>(null);
  return (
    <Table marks columns={COLUMNS} className={styles.list}>
      {snapshots.map((snapshot) => (
        <tr key={snapshot.file}>
          <td className={styles.detail}>{fmtTime(snapshot.at)}</td>
          <td className={styles.label}>{snapshot.label}</td>
          <td>{STAGE_LABEL[snapshot.stage as StageId] ?? "—"}</td>
          <td className={classes(styles.detail, styles.content)}>
            <Content {...snapshot.counts} />
          </td>
          <td className={classes(styles.detail, "number")}>{fmtSize(snapshot.size)}</td>
          <td>
            <div className={styles.actions}>
              {asking === snapshot.file ? (
                <>
                  <Button small tone="primary" disabled={busy} onClick={() => onRestore(snapshot)}>
                    Ναι, επαναφορά
                  </Button>
                  <Button small onClick={() => setAsking(null)}>
                    Άκυρο
                  </Button>
                </>
              ) : (
                <Button small disabled={busy} onClick={() => setAsking(snapshot.file)}>
                  Επαναφορά
                </Button>
              )}
              <Button
                small
                tone="quiet"
                title="Διαγραφή στιγμιότυπου"
                disabled={busy}
                onClick={() => onRemove(snapshot)}
              >
                ✕
              </Button>
            </div>
          </td>
        </tr>
      ))}
    </Table>
  );
}

function Content({ floors, walls, renders, aiImages, annotations }: SnapshotMeta["counts"]) {
  return (
    <>
      <span>{counted(floors, "όροφος", "όροφοι")}</span> · <span>{counted(walls, "τοίχος", "τοίχοι")}</span> ·{" "}
      <span>{counted(renders, "render", "renders")}</span> · <span>{aiImages} AI</span> ·{" "}
      <span>{annotations} σημ.</span>
    </>
  );
}

/** Null until the first answer. Read again whenever one was taken, also by the stages. */
function useSnapshots(projectId: string): [SnapshotMeta[] | null, () => Promise<void>] {
  const taken = useAutosave((state) => state.snapshotsTaken);
  const [snapshots, setSnapshots] = useState<SnapshotMeta[] | null>(null);
  const reload = useCallback(async () => {
    try {
      setSnapshots(await window.tirva.snapshots.list(projectId));
    } catch (error) {
      sayFailure("Ιστορικό", error);
      setSnapshots([]);
    }
  }, [projectId]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new snapshot is the reason to read again
  useEffect(() => {
    reload();
  }, [reload, taken]);
  return [snapshots, reload];
}

const sayFailure = (what: string, error: unknown) => store().setError(`${what}: ${messageOf(error)}`);
