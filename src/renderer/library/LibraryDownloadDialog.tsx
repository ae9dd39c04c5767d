import { useCallback, useEffect, useState } from "react";
import type { DiskFree, FetchStatus, LibrarySummary } from "../../shared/channels/library";
import {
  estimateLibraryBytes,
  formatBytes,
  LIBRARY_PRESETS,
  type LibraryPreset,
  sizeLabel,
} from "../../shared/library/libraryPresets";
import { messageOf } from "../../shared/text/messageOf";
import { Wheel } from "../components/Busy";
import { Button } from "../components/Button";
import { classes } from "../components/classes";
import { Dialog } from "../components/Dialog";
import { store } from "../store/store";
import { countText, currentText, DownloadProgress, PHASES, StopDownload } from "./DownloadProgress";
import styles from "./LibraryDownloadDialog.module.css";
import { pickLibraryFolder } from "./libraryActions";
import { loadCatalogCounts, refreshLibraryState, useLibraryState } from "./libraryStatus";

/** How much of the library comes to this machine, and where to. Closing it ends no download. */
export function LibraryDownloadDialog({ onClose }: { onClose(): void }) {
  const { summary, status, counts } = useLibraryState();
  const [chosen, choose] = useState<LibraryPreset>(LIBRARY_PRESETS[0]);
  const [isStarting, setStarting] = useState(false);
  const [disk, readDisk] = useDisk();
  useEffect(() => {
    void loadCatalogCounts();
  }, []);

  const sizeOf = ({ id }: LibraryPreset) => estimateLibraryBytes(id, counts ?? {});
  const room = roomFor(sizeOf(chosen), status, disk?.free ?? null);
  const start = async () => {
    setStarting(true);
    try {
      await window.tirva.library.fetchAll(chosen.options);
      await refreshLibraryState();
      store().toast(
        `Η λήψη της βιβλιοθήκης («${chosen.title}») ξεκίνησε στο παρασκήνιο — μπορείς να συνεχίσεις να δουλεύεις.`,
      );
      onClose();
    } catch (error) {
      store().toast(`Δεν ξεκίνησε η λήψη: ${messageOf(error)}`);
      setStarting(false);
    }
  };

  const isRunning = status?.running ?? false;
  return (
    <Dialog
      title="📚 Βιβλιοθήκη υλικών, ουρανών & 3D μοντέλων"
      className={styles.dialog}
      onClose={onClose}
      aside={
        <Button tone="quiet" small onClick={onClose}>
          Κλείσιμο
        </Button>
      }
      footer={
        !isRunning && (
          <>
            <Button onClick={onClose}>Όχι τώρα</Button>
            <Button
              tone="primary"
              disabled={isStarting || room.isTooBig}
              title={room.isTooBig ? "Ανεπαρκής ελεύθερος χώρος" : undefined}
              onClick={start}
            >
              {isStarting ? <Wheel /> : `⬇ Έναρξη λήψης (${sizeLabel(sizeOf(chosen))})`}
            </Button>
          </>
        )
      }
    >
      <p className={styles.muted}>
        Προαιρετική λήψη — δεν περιλαμβάνεται στην εγκατάσταση. Ανοιχτά, δωρεάν (CC0) σετ από ambientCG & Poly Haven:
        πραγματικά σκαναρισμένα υλικά PBR, ουρανοί HDRI και μοντέλα επίπλων/φυτών που χρησιμοποιούν το 3D, το path
        tracing και το Claude (art direction) αυτόματα.
      </p>
      {isRunning ? (
        <Running status={status!} />
      ) : (
        <>
          <div className={styles.presets}>
            {LIBRARY_PRESETS.map((preset) => (
              <label key={preset.id} className={styles.preset}>
                <input
                  type="radio"
                  name="preset"
                  checked={preset === chosen}
                  data-first={preset === chosen || undefined}
                  onChange={() => choose(preset)}
                />
                <b>{preset.title}</b>
                <output>{sizeLabel(sizeOf(preset))}</output>
                <small>{preset.description}</small>
              </label>
            ))}
          </div>
          <dl className={styles.space}>
            <div>
              <dt>Μέγεθος λήψης:</dt>
              <dd>{sizeLabel(sizeOf(chosen))}</dd>
            </div>
            <div>
              <dt>Φάκελος:</dt>
              <dd title={disk?.folder ?? summary?.folder}>{disk?.folder ?? summary?.folder ?? "…"}</dd>
              <Button
                small
                onClick={async () => {
                  if (await pickLibraryFolder()) readDisk();
                }}
              >
                Αλλαγή φακέλου…
              </Button>
            </div>
            <div>
              <dt>{room.free === null ? "Ελεύθερος χώρος:" : "Ελεύθερος χώρος στον δίσκο:"}</dt>
              <dd className={classes(room.isTooBig && styles.bad, room.isTight && styles.tight)}>
                {room.free === null ? "άγνωστος" : formatBytes(room.free)}
              </dd>
            </div>
          </dl>
          {room.isTooBig && (
            <p role="alert" className={classes(styles.warning, styles.bad)}>
              ⚠ Δεν φτάνει ο ελεύθερος χώρος για αυτή την επιλογή. Διάλεξε μικρότερη επιλογή ή άλλον δίσκο («Αλλαγή
              φακέλου…»).
            </p>
          )}
          {room.isTight && (
            <p className={styles.warning}>
              ⚠ Ο χώρος φτάνει οριακά — μετά τη λήψη θα μείνουν περίπου {formatBytes(room.left)}.
            </p>
          )}
          {summary && summary.materials > 0 && <Present summary={summary} />}
          <ul className={styles.hints}>
            <li>
              Η λήψη τρέχει στο παρασκήνιο· η εφαρμογή παραμένει πλήρως λειτουργική. Μπορεί να πάρει από λίγα λεπτά
              (βασική) έως ώρες (ολόκληρη).
            </li>
            <li>
              Αν κλείσεις την εφαρμογή ή κοπεί η σύνδεση, ό,τι κατέβηκε μένει· η επόμενη «Λήψη» συνεχίζει. Μπορείς να
              αρχίσεις με τη βασική και να ανεβάσεις αργότερα σε ολόκληρη.
            </li>
            <li>
              Χωρίς βιβλιοθήκη όλα δουλεύουν με διαδικαστικά υλικά· κάθε υλικό μπορεί και να κατέβει μεμονωμένα από τη
              «Βιβλιοθήκη» ενός στοιχείου.
            </li>
          </ul>
        </>
      )}
    </Dialog>
  );
}

function Running({ status }: { status: FetchStatus }) {
  const { progress } = status;
  return (
    <>
      <DownloadProgress progress={progress} action={<StopDownload status={status} />}>
        Λήψη σε εξέλιξη {progress ? PHASES[progress.phase] : "…"}
        {countText(progress)}
        {currentText(progress)}
      </DownloadProgress>
      <p className={styles.muted}>
        Τρέχει στο παρασκήνιο — κλείσε αυτό το παράθυρο και συνέχισε τη δουλειά σου. Αν διακοπεί, η επόμενη «Λήψη»
        συνεχίζει από εκεί που έμεινε.
      </p>
    </>
  );
}

const Present = ({ summary: { materials, hdris, models } }: { summary: LibrarySummary }) => (
  <p className={styles.muted}>
    Υπάρχουν ήδη {materials.toLocaleString("el-GR")} υλικά, {hdris} HDRI, {models} μοντέλα — ό,τι υπάρχει παραλείπεται,
    κατεβαίνει μόνο ό,τι λείπει.
  </p>
);

function useDisk(): [DiskFree | null, () => void] {
  const [disk, setDisk] = useState<DiskFree | null>(null);
  const read = useCallback(() => {
    window.tirva.library.diskFree().then(setDisk, () => setDisk(null));
  }, []);
  useEffect(read, [read]);
  return [disk, read];
}

/** Only what isn't there yet needs room. A disk that tells nothing is trusted. */
export function roomFor(estimate: number, status: Pick<FetchStatus, "folderBytes"> | null, free: number | null) {
  const needed = Math.max(0, estimate - (status?.folderBytes ?? 0));
  const isTooBig = free !== null && free < 1.15 * needed;
  const isTight = free !== null && !isTooBig && free < 1.6 * needed;
  return { free, isTooBig, isTight, left: (free ?? 0) - needed };
}
