/*
 * Takes in drawings by drop, file or folder, shows the sheets found in them as cards, and hands
 * those in use to CreatePlan. Two stores drive it: useFolder for the reading of files and
 * usePlan3D for the making of a plan. When a reading starts, the messages of the last making are
 * cleared; when it is ready, plans are proposed first, then noted for the order of the cards, then
 * thumbnails are drawn. Once sheets are there, the large drop zone shrinks to a strip and errors
 * move out of it, next to the log.
 */
import { useEffect, useState } from "react";
import { AiButton } from "../../account/AiButton";
import { Busy } from "../../components/Busy";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { classes } from "../../components/classes";
import { DropArea } from "../../components/DropArea";
import picture from "../../components/planToModel.svg";
import { choosePlans } from "../../drawings/drawingCommands";
import { findDropped } from "../../drawings/dropped";
import { cancelReading, useFolder } from "../../drawings/folderImport";
import { estimateMap, mapCadFiles } from "../../drawings/mapFiles";
import { failureLine } from "../../drawings/tellReading";
import { drawThumbnails } from "../../drawings/thumbnails";
import { hasDrawing, isPlanInUse, proposePlans } from "../../plan3d/choosePlans";
import { usePlan3D } from "../../plan3d/progress";
import { useIsBusy } from "../../store/store";
import { CreatePlan } from "./CreatePlan";
import styles from "./Files.module.css";
import { SheetCard } from "./SheetCard";

interface FilesProps {
  /** After a 3D plan was made. */
  onDone(): void;
}

/** Takes drawings, shows what they hold, and makes a 3D plan of those that are floor plans. */
export function Files({ onDone }: FilesProps) {
  const { status, progress, files, unread, items, error: readingError } = useFolder();
  const { busy: making, error: makingError, log } = usePlan3D();
  // Ids of the sheets in use right after proposing. It is a snapshot: ticking a card later does
  // not touch it, so cards do not jump under the pointer.
  const [proposed, setProposed] = useState<ReadonlySet<string>>(new Set());
  useEffect(() => {
    // What was told of the last drawings is over.
    if (status === "reading") usePlan3D.setState({ error: null, log: [] });
    // This also runs on mounting, so coming back here with drawings already read proposes again
    // and rebuilds the snapshot.
    if (status === "ready") {
      proposePlans().then(() => {
        // Taken from the store after proposing, because the items of this render were read before
        // it.
        const plans = useFolder.getState().items.filter(isPlanInUse);
        setProposed(new Set(plans.map(({ sheet }) => sheet.id)));
        drawThumbnails();
      });
    }
  }, [status]);

  // Keeps the order of the items, which CreatePlan receives; the cards are sorted on a copy, since
  // sort works in place. With a not proposed and b proposed the comparison gives 1 - 0 = 1, so b
  // goes first, and equal ones keep their order.
  const drawings = items.filter(hasDrawing);
  // What was found to be a plan stands first, and stays there whatever the user makes of it.
  const cards = [...drawings].sort((a, b) => Number(proposed.has(b.sheet.id)) - Number(proposed.has(a.sheet.id)));
  const isWindowBusy = useIsBusy();
  const isReading = status === "reading";
  // Reading is left out on purpose of the layout: while it lasts the card of drawings is not
  // shown, and Zone locks its buttons by its reading text.
  const isBusy = isWindowBusy || making !== null || status === "studying";
  // False during a new reading even if older items remain, so the zone grows back to show the
  // progress and the button that cancels.
  const isFound = !isReading && drawings.length > 0;
  // An error of making goes before one of reading. Only a finished reading is asked for a failure
  // line, as before that an empty result means nothing yet.
  const error = makingError ?? readingError ?? (status === "ready" ? failureLine(files, isFound, unread) : null);
  return (
    <DropArea label="Κάτοψη" className={styles.files} onDrop={(transfer) => choosePlans(findDropped(transfer))}>
      <Zone
        isStrip={isFound}
        reading={isReading ? progress || "Ανάγνωση…" : null}
        isBusy={isBusy}
        error={isFound ? null : error}
      />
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
          aside={
            <AiButton
              title="Το Claude βλέπει ολόκληρο το αρχείο και λέει ποια κομμάτια του είναι οι κατόψεις και ποιου ορόφου — χρήσιμο όταν ο αυτόματος χωρισμός δεν τις βρήκε σωστά"
              disabled={isBusy}
              estimate={estimateMap}
              action={mapCadFiles}
            >
              Χωρισμός φύλλου με Claude
            </AiButton>
          }
        >
          <div className={styles.sheets}>
            {cards.map((item) => (
              <SheetCard key={item.sheet.id} it={item} />
            ))}
          </div>
          <CreatePlan chosen={drawings.filter(isPlanInUse)} isBusy={isBusy} onDone={onDone} />
        </Card>
      )}
    </DropArea>
  );
}

interface ZoneProps {
  /** Drawings are there: they get the room. */
  isStrip: boolean;
  /** What is being read. */
  reading: string | null;
  isBusy: boolean;
  /**
   * Null once drawings are found: the error then stands below the strip with its log, and would
   * otherwise be told twice.
   */
  error: string | null;
}

const HEAD = "Σύρε εδώ την κάτοψη (DXF ή DWG), ή περισσότερα αρχεία, ένα ανά όροφο";
const NOTE =
  "Ένα αρχείο μπορεί να έχει πολλά σχέδια (κατόψεις ορόφων, όψεις, τομές): διαλέγεις ποια είναι οι κατόψεις. Κάθε κάτοψη γίνεται η δική της 3D κάτοψη.";

function Zone({ isStrip, reading, isBusy, error }: ZoneProps) {
  // Reading counts as soon as its text is not null, and Files gives a fallback text when there is
  // no progress to tell.
  const cannotOpen = isBusy || reading !== null;
  // Built once and placed in one of two spots: among the words when the zone is large, beside them
  // when it is a strip.
  const open = (
    <div className={styles.open}>
      <Button tone={isStrip ? "plain" : "primary"} disabled={cannotOpen} onClick={() => choosePlans("files")}>
        Άνοιγμα κάτοψης DXF / DWG…
      </Button>
      <Button disabled={cannotOpen} onClick={() => choosePlans("folder")}>
        Φάκελος με κατόψεις…
      </Button>
    </div>
  );
  return (
    <div className={classes(styles.zone, isStrip && styles.strip)}>
      {!isStrip && <img src={picture} alt="" />}
      <div className={styles.words}>
        <h2>{HEAD}</h2>
        <p>{NOTE}</p>
        {error && <Failure text={error} log={[]} />}
        {!isStrip && open}
        {reading && (
          <div className={styles.busy}>
            <Busy>{reading}</Busy>
            <Button small onClick={cancelReading}>
              Ακύρωση
            </Button>
          </div>
        )}
      </div>
      {isStrip && open}
    </div>
  );
}

/**
 * An alert, so that screen readers announce it when it appears. Zone passes an empty log and shows
 * the text alone.
 */
function Failure({ text, log }: { text: string; log: readonly string[] }) {
  return (
    <div role="alert" className={styles.failure}>
      {text}
      <Lines lines={log} />
    </div>
  );
}

/**
 * The same log without an error: what is worth knowing of a making that went through, with no
 * alert role.
 */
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
