import { useEffect } from "react";
import type { FolderItem } from "../../../shared/reading/study/records";
import { messageOf } from "../../../shared/text/messageOf";
import { Busy } from "../../components/Busy";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { classes } from "../../components/classes";
import { DropArea } from "../../components/DropArea";
import picture from "../../components/planToModel.svg";
import { findDropped } from "../../drawings/dropped";
import { cancelReading, useFolder } from "../../drawings/folderImport";
import { loadPaths, openFolder } from "../../drawings/loadPaths";
import { openPicker, usePlanPicker } from "../../drawings/planPicker";
import { failureLine } from "../../drawings/tellReading";
import { drawThumbnails } from "../../drawings/thumbnails";
import { hasDrawing, isPlanInUse, planName, proposePlans } from "../../plan3d/choosePlans";
import { createPlan3D } from "../../plan3d/createPlan3D";
import { usePlan3D } from "../../plan3d/progress";
import { makeWholeBuilding } from "../../plan3d/wholeBuilding";
import { store, useStore } from "../../store/store";
import styles from "./Files.module.css";
import { SheetCard } from "./SheetCard";
import { WallSources } from "./WallSources";

interface FilesProps {
  /** After a 3D plan was made. */
  onDone(): void;
}

/** Takes drawings, shows what they hold, and makes a 3D plan of those that are floor plans. */
export function Files({ onDone }: FilesProps) {
  const { status, progress, files, items, error: readingError } = useFolder();
  const { busy: making, error: makingError, log } = usePlan3D();
  useEffect(() => {
    if (status === "ready") proposePlans().then(drawThumbnails);
  }, [status]);

  const drawings = items.filter(hasDrawing);
  const isReading = status === "reading" || status === "studying";
  const busy = making ?? (isReading ? progress || "Ανάγνωση…" : null);
  const isFound = !isReading && drawings.length > 0;
  const error = makingError ?? readingError ?? (status === "ready" ? failureLine(files, isFound) : null);
  return (
    <>
      <Zone isStrip={isFound} busy={busy} canCancel={isReading} error={isFound ? null : error} />
      {isFound && error && <Failure text={error} log={log} />}
      {isFound && !error && log.length > 0 && <Notes log={log} />}
      {isFound && (
        <Card
          className={styles.found}
          title={
            <>
              Σχέδια που βρέθηκαν ({drawings.length})
              <small>
                Τσέκαρε όσα είναι κατόψεις ορόφων. Τα υπόλοιπα (όψεις, τομές, τοπογραφικά) δεν χρειάζονται εδώ.
              </small>
            </>
          }
        >
          <div className={styles.sheets}>
            {drawings.map((item) => (
              <SheetCard key={item.sheet.id} it={item} />
            ))}
          </div>
          <Create chosen={drawings.filter(isPlanInUse)} isBusy={busy !== null} onDone={onDone} />
        </Card>
      )}
    </>
  );
}

interface ZoneProps {
  /** Drawings are there: they get the room. */
  isStrip: boolean;
  busy: string | null;
  canCancel: boolean;
  error: string | null;
}

const HEAD = "Σύρε εδώ την κάτοψη (DXF ή DWG), ή περισσότερα αρχεία, ένα ανά όροφο";
const NOTE =
  "Ένα αρχείο μπορεί να έχει πολλά σχέδια (κατόψεις ορόφων, όψεις, τομές): διαλέγεις ποια είναι οι κατόψεις. Κάθε κάτοψη γίνεται η δική της 3D κάτοψη.";

function Zone({ isStrip, busy, canCancel, error }: ZoneProps) {
  return (
    <DropArea label="Κάτοψη" className={classes(styles.zone, isStrip && styles.strip)} onDrop={takeDropped}>
      {!isStrip && <img src={picture} alt="" />}
      <div className={styles.words}>
        <h2>{HEAD}</h2>
        <p>{NOTE}</p>
        {error && <Failure text={error} log={[]} />}
        {busy && (
          <div className={styles.busy}>
            <Busy>{busy}</Busy>
            {canCancel && (
              <Button small onClick={cancelReading}>
                Ακύρωση
              </Button>
            )}
          </div>
        )}
      </div>
      <div className={styles.open}>
        <Button tone={isStrip ? "plain" : "primary"} disabled={busy !== null} onClick={() => openFolder("files")}>
          Άνοιγμα κάτοψης DXF / DWG…
        </Button>
        <Button disabled={busy !== null} onClick={() => openFolder("folder")}>
          Φάκελος με κατόψεις…
        </Button>
      </div>
    </DropArea>
  );
}

async function takeDropped(transfer: DataTransfer): Promise<void> {
  const find = findDropped(transfer);
  try {
    const { paths, folder } = await find();
    openPicker(folder);
    await loadPaths(paths);
  } catch (error) {
    store().setError(messageOf(error));
  }
}

function Failure({ text, log }: { text: string; log: readonly string[] }) {
  return (
    <div role="alert" className={styles.failure}>
      {text}
      <Lines lines={log} />
    </div>
  );
}

const Notes = ({ log }: { log: readonly string[] }) => (
  <div className={styles.notes}>
    <Lines lines={log} />
  </div>
);

const Lines = ({ lines }: { lines: readonly string[] }) => (
  <ul>
    {lines.map((line) => (
      <li key={line}>{line}</li>
    ))}
  </ul>
);

interface CreateProps extends FilesProps {
  chosen: readonly FolderItem[];
  isBusy: boolean;
}

function Create({ chosen, isBusy, onDone }: CreateProps) {
  const folder = usePlanPicker((state) => state.folder);
  const isWindowBusy = useStore(({ ui }) => ui.busy !== null);
  const isWaiting = isBusy || isWindowBusy || chosen.length === 0;
  const create = async () => {
    await createPlan3D(chosen, planName(folder, chosen));
    if (store().project.plan3d && !usePlan3D.getState().error) onDone();
  };
  const build = () => {
    const { study } = useFolder.getState();
    if (study) makeWholeBuilding(chosen, study, planName(folder, chosen));
  };
  return (
    <footer className={styles.create}>
      {chosen.length > 0 ? <WallSources chosen={chosen} /> : <p>Διάλεξε τουλάχιστον μία κάτοψη.</p>}
      <Button tone="quiet" disabled={isWaiting} onClick={build}>
        Ολόκληρο κτίριο με ορόφους και στέγη…
      </Button>
      <Button tone="primary" disabled={isWaiting} onClick={create}>
        Δημιουργία 3D κάτοψης{chosen.length > 1 && ` (${chosen.length} όροφοι)`}
      </Button>
    </footer>
  );
}
