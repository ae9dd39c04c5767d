/*
 * Shows what of the library is on this machine, where it lies, and how a download stands. Summary
 * and download status both come from useLibraryState, and the panel keeps no state besides whether
 * the download dialog is open. While a download runs, its progress and a stop control take the
 * place of the button that opens the dialog. Once it has stopped, the button returns, with the
 * last message, the failures and the error beneath it. The folder buttons call their actions
 * directly and get nothing back here.
 */
import { useState } from "react";
import type { FetchProgress, FetchStatus, LibraryRoot, LibrarySummary } from "../../shared/channels/library";
import { formatBytes } from "../../shared/library/libraryPresets";
import { greekNumber } from "../../shared/text/greekNumber";
import { Button } from "../components/Button";
import { countText, currentText, DownloadProgress, PHASES, StopDownload } from "./DownloadProgress";
import { LibraryDownloadDialog } from "./LibraryDownloadDialog";
import styles from "./LibraryPanel.module.css";
import { pickLibraryFolder, takeDefaultFolder } from "./libraryActions";
import { libraryMissing, useLibraryState } from "./libraryStatus";

/** Of a download's failures. */
const MOST_SHOWN = 50;

/** What of the library is on this machine, where it lies, and how more of it comes. */
export function LibraryPanel() {
  const { summary, status } = useLibraryState();
  // The dialog is mounted only while this is true, so its own state starts afresh at each opening.
  // It stands outside the branch on status.running, so a download that starts does not close it.
  const [isOpen, setOpen] = useState(false);
  // Null also while a download is running but has reported nothing yet: the text is then
  // "εκκίνηση…". The value is read after the end too, for LastDownload.
  const progress = status?.progress ?? null;
  const isRunning = status?.running ?? false;
  return (
    <div className={styles.panel}>
      {summary ? <Holdings summary={summary} status={status} /> : <p className={styles.muted}>Φόρτωση…</p>}
      {status?.running ? (
        <DownloadProgress progress={progress} action={<StopDownload status={status} />}>
          {progress ? PHASES[progress.phase] : "εκκίνηση…"}
          {countText(progress, ": ")}
          {currentText(progress)}
        </DownloadProgress>
      ) : (
        <div>
          <Button tone="primary" onClick={() => setOpen(true)}>
            ⬇ Λήψη βιβλιοθήκης… {summary?.folderExists && "(συνέχιση / επέκταση)"}
          </Button>
        </div>
      )}
      {!isRunning && progress && <LastDownload progress={progress} />}
      {!isRunning && status?.error && (
        <p role="alert" className={styles.failed}>
          {status.error}
        </p>
      )}
      {isOpen && <LibraryDownloadDialog onClose={() => setOpen(false)} />}
    </div>
  );
}

/**
 * A null status leaves both folder buttons enabled and drops the size on disk. While a download
 * runs they are disabled, because it writes into this very folder.
 */
function Holdings({ summary, status }: { summary: LibrarySummary; status: FetchStatus | null }) {
  const { materials, hdris, models, catalog, roots, folder } = summary;
  return (
    <>
      <p>
        Διαθέσιμα χωρίς σύνδεση: <strong>{greekNumber(materials)}</strong> υλικά PBR,{" "}
        <strong>{greekNumber(hdris)}</strong> ουρανοί HDRI, <strong>{greekNumber(models)}</strong> 3D μοντέλα (CC0 —
        ambientCG, Poly Haven)· κατάλογος αναζήτησης {greekNumber(catalog)} υλικών.
        {libraryMissing({ summary }) && (
          <span className={styles.muted}>
            {" "}
            Η βιβλιοθήκη δεν περιλαμβάνεται στην εγκατάσταση — είναι προαιρετική λήψη.
          </span>
        )}
      </p>
      {roots.length > 0 && (
        <ul className={styles.roots}>
          {roots.map((root) => (
            <Root key={root.root} {...root} />
          ))}
        </ul>
      )}
      <div className={styles.folder}>
        <span className={styles.muted}>Φάκελος βιβλιοθήκης:</span>
        <span className={styles.path} title={folder}>
          {folder}
        </span>
        <Button small disabled={status?.running} onClick={pickLibraryFolder}>
          Φάκελος…
        </Button>
        <Button
          small
          disabled={status?.running}
          title="Επιστροφή στον προεπιλεγμένο φάκελο δεδομένων της εφαρμογής"
          onClick={takeDefaultFolder}
        >
          Προεπιλογή
        </Button>
        {status && <span className={styles.muted}>{formatBytes(status.folderBytes)} στον δίσκο</span>}
      </div>
      <p className={styles.note}>
        Η λήψη γράφει εδώ· ένα πακέτο βιβλιοθήκης <code>Tirva-Library-x.zip</code> αποσυμπιέζεται εδώ· ή δείξε έναν
        δίσκο με έτοιμο φάκελο <code>library</code>. Ένα υλικό που υπάρχει σε δύο μέρη παίρνεται από τον φάκελο (π.χ. 2K
        αντί 1K).
      </p>
    </>
  );
}

/**
 * Any kind other than "installer" is labelled as the library folder. The path serves Holdings as
 * the React key, so no two roots may share one. Without builtAt the date is left out.
 */
const Root = ({ kind, root, materials, hdris, models, builtAt }: LibraryRoot) => (
  <li>
    {kind === "installer" ? "Μέσα στην εγκατάσταση" : "Φάκελος βιβλιοθήκης"}: {greekNumber(materials)} υλικά, {hdris}{" "}
    HDRI, {models} μοντέλα
    {builtAt && ` (${new Date(builtAt).toLocaleDateString("el-GR")})`} — <code>{root}</code>
  </li>
);

/**
 * The summary counts all failures, but the list keeps the latest: of 120, slice(-50) gives the
 * 71st to the 120th. An empty message and an empty list each render nothing.
 */
function LastDownload({ progress: { message, failed } }: { progress: FetchProgress }) {
  return (
    <>
      {message && <p className={styles.muted}>{message}</p>}
      {failed.length > 0 && (
        <details>
          <summary>{failed.length} αποτυχίες (ξαναδοκιμάζονται στην επόμενη λήψη)</summary>
          <p className={styles.failures}>{failed.slice(-MOST_SHOWN).join(" · ")}</p>
        </details>
      )}
    </>
  );
}
