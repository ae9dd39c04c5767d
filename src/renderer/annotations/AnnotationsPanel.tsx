/*
 * Shows the project's annotations as an editable table, or a hint when there are none. The panel
 * reads the list and the storeys from the store and hands each row its annotation, number and
 * storey name. Edits go from a row straight to the store as small patches and come back as new
 * props, with no draft kept here. Selection belongs to the parent: rows report it through onSelect
 * and are told of it by isSelected.
 */
import { memo, useEffect, useRef } from "react";
import type { Annotation } from "../../shared/bim/annotation";
import { Button } from "../components/Button";
import { Select, TextField } from "../components/controls";
import { NumberField } from "../components/NumberField";
import { Table } from "../components/Table";
import { useStore } from "../store/store";
import styles from "./AnnotationsPanel.module.css";
import { kindOptionsFor, LOOK_LABEL } from "./kinds";

interface AnnotationsPanelProps {
  /** The selected annotation's id. */
  selected: string | null;
  /**
   * Called on a click in a row and again whenever something in it takes focus, so it must bear
   * repeated calls with the same id.
   */
  onSelect(id: string): void;
}

/**
 * The order is that of the cells in Row. With the two headings added in the panel these make
 * eleven, one for each cell, so a new column needs a change in both places.
 */
const COLUMNS = [
  "#",
  "Σημείωση",
  "Όροφος / χώρος",
  "Τύπος",
  "Ύψος z",
  "Όγκος 3D",
  "Διαστάσεις (m)",
  "Στροφή°",
  "Εμφάνιση",
];

/** Every note and object of the project, each in a row. */
export function AnnotationsPanel({ selected, onSelect }: AnnotationsPanelProps) {
  const annotations = useStore(({ project }) => project.annotations);
  // Undefined without a model; the rows then show the storey's number in place of its name, as
  // they do for a storey the model lacks.
  const storeys = useStore(({ project }) => project.bim?.storeys);
  if (annotations.length === 0) return <p className={styles.empty}>{EMPTY}</p>;
  return (
    <Table marks columns={[...COLUMNS, "Καθιερωμένη εμφάνιση", ""]} className={styles.table}>
      {annotations.map((annotation, index) => (
        <Row
          key={annotation.id}
          annotation={annotation}
          number={index + 1}
          storey={storeys?.find((storey) => storey.index === annotation.storey)?.name ?? String(annotation.storey)}
          isSelected={annotation.id === selected}
          onSelect={onSelect}
        />
      ))}
    </Table>
  );
}

/**
 * Declared below the panel, which is fine because it is read only when the panel renders, after
 * the module has loaded.
 */
const EMPTY =
  "Δεν υπάρχουν σημειώσεις ακόμη. Οι σημειώσεις περνούν υποχρεωτικά στο AI (prompt + σημειωμένη εικόνα + έλεγχος στην αξιολόγηση) και, για αναγνωρίσιμα αντικείμενα, μπαίνουν ως όγκοι στο 3D. Όταν μια εικόνα του χώρου γίνει αποδεκτή, η εμφάνιση κάθε σημείωσης «καθιερώνεται» και επαναλαμβάνεται ίδια σε κάθε άλλη κάμερα του χώρου.";

interface RowProps {
  annotation: Annotation;
  /**
   * Position in the list counted from 1, not an id: it moves up when an earlier annotation is
   * removed.
   */
  number: number;
  storey: string;
  isSelected: boolean;
  onSelect(id: string): void;
}

/**
 * The first of each pair is the key in the annotation's size, the second the label for screen
 * readers. The inputs appear in this order, to match the one heading they share.
 */
const SIDES = [
  ["w", "Μήκος"],
  ["d", "Πλάτος"],
  ["h", "Ύψος"],
] as const;

/**
 * memo skips rows whose props are the same, so an edit to one note need not render the others.
 * That works only while the parent passes the same onSelect function from render to render.
 */
const Row = memo(({ annotation, number, storey, isSelected, onSelect }: RowProps) => {
  const { id, text, room, kind, z, placeholder, size, rotationDeg, look, source } = annotation;
  // Taken without subscribing, since only the actions are needed; the data comes in as props.
  const { updateAnnotation, removeAnnotation } = useStore.getState();
  // A patch holds only what changes. Choosing a kind also sets placeholder, so "note" loses its
  // volume and any other kind gains one, and a new side is spread over the old size so that the
  // other two stay.
  const change = (patch: Partial<Annotation>) => updateAnnotation(id, patch);
  const row = useRef<HTMLTableRowElement>(null);
  // Brings the row into view when it becomes selected, for instance from outside the table. With
  // "nearest", a row already in full view does not move.
  useEffect(() => {
    if (isSelected) row.current?.scrollIntoView({ block: "nearest" });
  }, [isSelected]);
  // Focus selects as well as a click, so moving through the fields with the keyboard carries the
  // selection along.
  return (
    <tr ref={row} aria-selected={isSelected} onClick={() => onSelect(id)} onFocus={() => onSelect(id)}>
      <td className="number">
        {number}
        {source === "sheet" && (
          <span title="Από δελτίο συνέπειας AI εικόνας — θέση/μέγεθος όπως τα «καθιέρωσε» η πρώτη εικόνα του χώρου">
            {" "}
            📒
          </span>
        )}
      </td>
      <td>
        <TextField
          className={styles.text}
          value={text}
          aria-label={`Σημείωση ${number}`}
          onChange={(event) => change({ text: event.target.value })}
        />
      </td>
      <td className={styles.place}>
        {storey}
        {room && ` / ${room}`}
      </td>
      <td>
        <Select
          className={styles.kind}
          value={kind}
          options={kindOptionsFor(kind)}
          aria-label={`Τύπος ${number}`}
          onChange={(chosen) => change({ kind: chosen, placeholder: chosen !== "note" })}
        />
      </td>
      <td>
        <NumberField
          digits={3}
          value={z}
          step={0.1}
          min={0}
          max={6}
          aria-label={`Ύψος z ${number}`}
          onChange={(value) => change({ z: value })}
        />
      </td>
      <td>
        <input
          type="checkbox"
          checked={placeholder}
          disabled={kind === "note"}
          aria-label={`Όγκος 3D ${number}`}
          onChange={(event) => change({ placeholder: event.target.checked })}
        />
      </td>
      <td className={styles.size}>
        {SIDES.map(([side, label]) => (
          <NumberField
            key={side}
            digits={4}
            value={size[side]}
            step={0.1}
            min={0.05}
            aria-label={`${label} ${number}`}
            onChange={(value) => change({ size: { ...size, [side]: value } })}
          />
        ))}
      </td>
      <td>
        <NumberField
          digits={3}
          value={rotationDeg ?? 0}
          step={5}
          aria-label={`Στροφή ${number}`}
          onChange={(value) => change({ rotationDeg: value })}
        />
      </td>
      <td title="Αλλάζει από το πλαίσιο του επιλεγμένου αντικειμένου, πάνω από τον πίνακα">
        {placeholder ? LOOK_LABEL(look) : "—"}
      </td>
      <Established annotation={annotation} />
      <td>
        <Button
          tone="quiet"
          small
          title="Διαγραφή"
          aria-label={`Διαγραφή ${number}`}
          onClick={(event) => {
            // Otherwise the click would bubble up to the row and select the annotation that is
            // just being removed.
            event.stopPropagation();
            removeAnnotation(id);
          }}
        >
          ✕
        </Button>
      </td>
    </tr>
  );
});

/** How the accepted images show it. */
function Established({ annotation: { id, established } }: { annotation: Annotation }) {
  // Both outcomes are a single cell, as the row needs one here to keep the later column in place.
  if (!established) return <td className={styles.later}>— (μετά την πρώτη αποδεκτή εικόνα του χώρου)</td>;
  const { name, material, imageId, promptFragment } = established;
  return (
    <td title={`Από εικόνα ${imageId}${promptFragment ? `\nΦράση prompt: ${promptFragment}` : ""}`}>
      📒 {name}
      {material && ` — ${material}`}
      <Button
        tone="quiet"
        small
        title="Ξέχασέ την — η επόμενη εικόνα θα την ξανακαθιερώσει"
        onClick={() => useStore.getState().setAnnotationEstablished(id, null)}
      >
        ✕
      </Button>
    </td>
  );
}
