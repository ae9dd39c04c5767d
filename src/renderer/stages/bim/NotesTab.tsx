/*
 * Places notes and objects on a plan of the model and lists them beside it. A click has two
 * meanings, kept apart by screen.placing: it either leaves a pending point, for which NoteRow then
 * asks the text, or puts down an object of the chosen kind at once. The tools above the plan set
 * that mode, the kind and the storey. Plan and list share selectedNote, and moves and edits go
 * straight to the store.
 */
import type { BimModel } from "../../../shared/bim/model";
import type { Point } from "../../../shared/geometry/vector";
import { AnnotationsPanel } from "../../annotations/AnnotationsPanel";
import { KIND_OPTIONS, OBJECT_TEXT } from "../../annotations/kinds";
import { Button } from "../../components/Button";
import { Select, TextField } from "../../components/controls";
import { Field } from "../../components/Field";
import { BimPlanCanvas } from "../../plan2d/BimPlanCanvas";
import { type FurnitureLook, furnitureLookOf, setFurnitureLook } from "../../store/furnitureLook";
import { useStore } from "../../store/store";
import styles from "./BimStage.module.css";
import { NoteRow, placeText } from "./NoteRow";
import type { TabProps } from "./screen";

interface NotesTabProps extends TabProps {
  bim: BimModel;
}

/** Notes and objects, placed and shaped on the model's own plan. */
export function NotesTab({ screen, change, bim }: NotesTabProps) {
  // The chosen storey is used three ways: it picks the plan that is shown, the storey of a new
  // object and, through NoteRow, the storey of a new note.
  const { noteStorey, selectedNote, placing } = screen;
  const annotations = useStore(({ project }) => project.annotations);
  const { updateAnnotation } = useStore.getState();
  const select = (id: string) => change({ selectedNote: id });
  // While placing is off, a click on the plan adds nothing yet; it only sets the point that opens
  // NoteRow. A second click before the text is confirmed moves that point.
  const click = (point: Point) => {
    if (!placing) return change({ pending: point });
    const { placeKind } = screen;
    // The user's own name counts only for the generic kind. For other kinds, or when that name is
    // blank, nameOf gives an empty string and the kind's standard text is used.
    const object = useStore
      .getState()
      .addObject(noteStorey, point, placeKind, nameOf(screen) || OBJECT_TEXT(placeKind));
    // Each press of the button places one object, so the next click on the plan is a note again.
    // The new object is selected, ready to be moved and shaped.
    change({ placing: false, selectedNote: object?.id ?? null });
  };
  return (
    <div className={styles.pane}>
      <PlacingTools bim={bim} screen={screen} change={change} />
      <div className={styles.notesPlan}>
        <NoteRow screen={screen} change={change} />
        <BimPlanCanvas
          bim={bim}
          storey={noteStorey}
          annotations={annotations}
          selected={selectedNote}
          cursor="crosshair"
          height={LEAST_HEIGHT}
          onClickPoint={click}
          onPickAnnotation={select}
          onMoveAnnotation={move}
          onEditAnnotation={updateAnnotation}
        />
      </div>
      <AnnotationsPanel selected={selectedNote} onSelect={select} />
    </div>
  );
}

/** The plan grows with its place. */
const LEAST_HEIGHT = 200;

/** Only an object of no listed kind has one of the user's. */
const nameOf = ({ placeKind, placeText }: TabProps["screen"]): string =>
  placeKind === "generic" ? placeText.trim() : "";

/**
 * Stores the new position of a dragged note or object and reports it. An id that is no longer in
 * the project ends without a message.
 */
function move(id: string, position: Point): void {
  // Holds the function and not a snapshot, so each call below reads the current state.
  const store = useStore.getState;
  store().updateAnnotation(id, { position });
  // Read again after the update, so that the toast tells the position and room now stored. A note
  // taken before the update would still hold the old place.
  const note = store().project.annotations.find((one) => one.id === id);
  if (!note) return;
  const room = note.room ? ` — ${note.room}` : "";
  store().toast(`Η σημείωση «${note.text}» μετακινήθηκε στο ${placeText(note.position)}${room}.`);
}

/**
 * A plain note isn't an object to place; it comes from clicking while placing is off.
 */
const OBJECT_KINDS = KIND_OPTIONS.filter(([kind]) => kind !== "note");

/**
 * Sets storey, mode, kind and name for the next click on the plan, with a hint below that follows
 * the mode. The name field exists only for the generic kind.
 */
function PlacingTools({ bim, screen, change }: NotesTabProps) {
  const { noteStorey, placing, placeKind } = screen;
  const isImported = useStore(({ project }) => project.source !== "dxf");
  // Used when a kind is chosen or the name field gets the focus, as either shows that an object is
  // to come. Dropping the pending point closes an open NoteRow, so a note and an object are never
  // awaited together.
  const arm = { placing: true, pending: null };
  return (
    <>
      <div className={styles.tools}>
        <Field inline label="Όροφος:">
          <Select
            value={String(noteStorey)}
            options={bim.storeys.map(({ index, name }) => [String(index), name] as const)}
            onChange={(storey) => change({ noteStorey: Number(storey) })}
          />
        </Field>
        <Button
          on={placing}
          title="Κλικ στην κάτοψη: μπαίνει ένα αντικείμενο του είδους που έχεις διαλέξει, στο συνηθισμένο του μέγεθος. Μετά το σύρεις, το γυρίζεις και του αλλάζεις διαστάσεις."
          onClick={() => change({ placing: !placing, pending: null })}
        >
          + Αντικείμενο
        </Button>
        <Select
          value={placeKind}
          options={OBJECT_KINDS}
          aria-label="Είδος αντικειμένου"
          title="Τι βάζει το «+ Αντικείμενο». «Άλλο»: ό,τι δεν είναι στη λίστα, με δικό σου όνομα (π.χ. νησίδα κουζίνας)"
          onChange={(kind) => change({ placeKind: kind, ...arm })}
        />
        {placeKind === "generic" && (
          <TextField
            className={styles.objectName}
            value={screen.placeText}
            maxLength={160}
            placeholder="τι είναι; π.χ. νησίδα κουζίνας"
            title="Τι είναι αυτό που βάζεις, με δικά σου λόγια. Πηγαίνει στο prompt της εικόνας AI: ο όγκος γίνεται αυτό που γράφεις"
            onFocus={() => change(arm)}
            onChange={(event) => change({ placeText: event.target.value })}
          />
        )}
        <LookOfAll />
      </div>
      <p className={styles.hint}>
        {placing ? placingHint(screen) : NOTE_HINT}
        {isImported && " Η κάτοψη είναι οριζόντια τομή της εισαγόμενης γεωμετρίας στο +1.20 m."}
      </p>
    </>
  );
}

const NOTE_HINT =
  "Κλικ στην κάτοψη → γράψε μια σημείωση (π.χ. «τζάκι εδώ», «ο καναπές μόνο εδώ, 2.4 m», «πίνακας ύψος 1.4»). Κλικ σε αντικείμενο = επιλογή.";

/**
 * Names what the next click will put down. A generic object typed as " νησίδα " shows as «νησίδα»;
 * with nothing typed, the hint says that the name can be written afterwards.
 */
function placingHint(screen: TabProps["screen"]): string {
  const { placeKind } = screen;
  const name =
    placeKind === "generic"
      ? nameOf(screen) || "άλλο: το όνομά του γράφεται και μετά, στο πλαίσιό του"
      : OBJECT_TEXT(placeKind);
  return `Κλικ στην κάτοψη: μπαίνει «${name}». Μετά: σύρσιμο για θέση, λευκές λαβές για διαστάσεις, κίτρινη για περιστροφή.`;
}

/**
 * Pairs of stored value and shown label, in the order of the list.
 */
const LOOKS: readonly (readonly [FurnitureLook, string])[] = [
  ["volumes", "ως όγκοι"],
  ["plain", "απλά σχήματα"],
  ["models", "μοντέλα βιβλιοθήκης"],
];

/**
 * Reads and sets one look for the whole project, kept with its scene, and not for the selected
 * object.
 */
function LookOfAll() {
  const look = useStore(({ project }) => furnitureLookOf(project.scene));
  return (
    <Field
      inline
      label="Εμφάνιση όλων"
      title="Πώς σχεδιάζονται όλα τα αντικείμενα και τα έπιπλα του μοντέλου στο 3D και στη βάση της εικόνας AI. Ως όγκοι: απλά κουτιά στη θέση και στο μέγεθός τους· το prompt λέει στο AI τι είναι το καθένα. Ένα αντικείμενο με δική του εμφάνιση την κρατά."
    >
      <Select value={look} options={LOOKS} onChange={setFurnitureLook} />
    </Field>
  );
}
