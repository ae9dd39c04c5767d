/*
 * Shows one storey's walls, openings and stairs as a table beside a plan of the same storey. The
 * storey comes from the project's active floor or, when there is no floor, from the screen's own
 * choice. The model, that storey and the matched schedule are turned into plain rows first, and
 * the components below only lay those rows out. Table and plan share one selection, so an element
 * picked in either is marked in both, and its row is scrolled into view.
 */
import { memo, type ReactNode, useEffect, useMemo, useRef } from "react";
import type { BimModel, Opening, Stair, Wall } from "../../../shared/bim/model";
import { matchSchedule, openingLabel } from "../../../shared/bim/openings/schedule";
import { dist } from "../../../shared/geometry/vector";
import { activeFloorOf } from "../../../shared/project/projectRecord";
import { counted } from "../../../shared/text/counted";
import { storeyOfOpening } from "../../building/openings";
import { Select } from "../../components/controls";
import { Field } from "../../components/Field";
import { Table } from "../../components/Table";
import { FloorTabs } from "../../drawings/FloorTabs";
import { activeStorey } from "../../store/activeStorey";
import { useStore } from "../../store/store";
import styles from "./BimStage.module.css";
import { placeText } from "./NoteRow";
import { ScheduleRow } from "./ScheduleRow";
import { StoreyPlan } from "./StoreyPlan";
import type { TabProps } from "./screen";
import type { Selection } from "./useSelection";

interface ElementsTabProps extends TabProps {
  bim: BimModel;
  selection: Selection;
}

/** Walls, openings and stairs of one storey, with their measures. */
export function ElementsTab({ screen, change, bim, selection }: ElementsTabProps) {
  // Decides both where the storey comes from and which chooser is shown: floor tabs when there is
  // a floor, otherwise a list of the model's storeys that writes noteStorey.
  const hasFloor = useStore(({ project }) => activeFloorOf(project) !== undefined);
  const ofFloor = useStore(({ project }) => activeStorey(project));
  // An imported model has no plans to choose a storey by.
  const storey = hasFloor ? ofFloor : screen.noteStorey;
  // May be undefined. The empty list is filled in inside the memo below, because a fresh [] made
  // here would differ on every render and defeat that memo.
  const schedule = useStore(({ project }) => project.schedule);
  // One result serves twice: it gives the openings their labels, and its size is the matched count
  // in ScheduleRow.
  const matches = useMemo(() => matchSchedule(bim, schedule ?? []), [bim, schedule]);
  // Keeping the groups between renders also keeps the row objects the same, which the memoised
  // ElementRow relies on when only the selection changes.
  const groups = useMemo(
    () => groupsOf(bim, storey, (opening) => openingLabel(opening, matches)),
    [bim, storey, matches],
  );
  // The id of body marks the row, and select takes an id back from it. With nothing selected the
  // id becomes null, which equals no row's id.
  const { body, select } = selection;
  return (
    <div className={styles.pane}>
      <div className={styles.ends}>
        {hasFloor ? (
          <FloorTabs compact />
        ) : (
          <Field inline label="Όροφος:">
            <Select
              value={String(storey)}
              options={bim.storeys.map(({ index, name }) => [String(index), name] as const)}
              onChange={(chosen) => change({ noteStorey: Number(chosen) })}
            />
          </Field>
        )}
        <ScheduleRow bim={bim} matched={matches.size} />
      </div>
      <div className={styles.listed}>
        <Table marks columns={["Στοιχείο", "Όροφος", "Διαστάσεις", "Σημειώσεις"]} className={styles.elements}>
          {groups.map(({ title, rows }) => (
            <Group key={title} title={title} rows={rows} selected={body?.id ?? null} onSelect={select} />
          ))}
        </Table>
        <StoreyPlan bim={bim} storey={storey} selection={selection} />
      </div>
    </div>
  );
}

/**
 * The common shape that walls, openings and stairs are brought to, so that one row component can
 * draw them all. The measures are ready-made text; notes may hold markup, because openings need
 * it.
 */
interface Row {
  id: string;
  name: string;
  storey: number;
  measures: string;
  notes: ReactNode;
}

interface GroupProps {
  title: string;
  rows: readonly Row[];
  selected: string | null;
  onSelect(id: string): void;
}

/**
 * An empty group leaves out its heading too. The heading spans four cells, which has to agree with
 * the four columns that ElementsTab gives the table.
 */
function Group({ title, rows, selected, onSelect }: GroupProps) {
  if (rows.length === 0) return null;
  return (
    <>
      <tr className={styles.group}>
        <th colSpan={4}>
          {title} <span>{rows.length}</span>
        </th>
      </tr>
      {rows.map((row) => (
        <ElementRow key={row.id} row={row} isSelected={row.id === selected} onSelect={onSelect} />
      ))}
    </>
  );
}

interface ElementRowProps {
  row: Row;
  isSelected: boolean;
  onSelect(id: string): void;
}

/**
 * With memo, a new selection redraws just the row that loses the mark and the row that gains it,
 * as long as row and onSelect stay the same objects.
 */
const ElementRow = memo(({ row, isSelected, onSelect }: ElementRowProps) => {
  const element = useRef<HTMLTableRowElement>(null);
  // Brings the row into view when the element was picked on the plan. With "nearest" a row already
  // in full view doesn't move, so clicking in the table causes no jump.
  useEffect(() => {
    if (isSelected) element.current?.scrollIntoView({ block: "nearest" });
  }, [isSelected]);
  // The click is handled on the whole row. The button inside has no handler of its own: it makes
  // the row reachable by keyboard, and its click bubbles up to the row.
  return (
    <tr ref={element} aria-selected={isSelected} onClick={() => onSelect(row.id)}>
      <td>
        <button type="button">{row.name}</button>
      </td>
      <td>{row.storey}</td>
      <td>{row.measures}</td>
      <td>{row.notes}</td>
    </tr>
  );
});

/**
 * Returns the three groups in display order, empty ones included, since Group hides those. Walls
 * and stairs are compared by their own storey, while an opening's storey is looked up through the
 * model.
 */
function groupsOf(bim: BimModel, storey: number, labelOf: (opening: Opening) => string) {
  const isHere = (element: { storey: number }) => element.storey === storey;
  return [
    { title: "Τοίχοι", rows: bim.walls.filter(isHere).map(wallRow) },
    {
      title: "Ανοίγματα",
      rows: bim.openings
        .filter((opening) => storeyOfOpening(bim, opening) === storey)
        .map((opening) => openingRow(opening, storey, labelOf(opening))),
    },
    { title: "Κλίμακες", rows: bim.stairs.filter(isHere).map(stairRow) },
  ];
}

/**
 * Being exterior is tested first, so a wall flagged as both exterior and partition reads as
 * exterior. A wall from (0, 0) to (4, 0), 0.25 thick and 3 high, gives "L 4.00 × t 0.25 × h 3.00".
 */
function wallRow({ id, storey, start, end, thickness, height, isExterior, isPartition, openings }: Wall): Row {
  const kind = isExterior ? "εξωτερικός" : isPartition ? "χώρισμα" : "εσωτερικός";
  return {
    id,
    name: `Τοίχος ${id}`,
    storey,
    measures: `L ${dist(start, end).toFixed(2)} × t ${thickness.toFixed(2)} × h ${height.toFixed(2)}`,
    notes: `${kind} · ${counted(openings.length, "άνοιγμα", "ανοίγματα")}`,
  };
}

/**
 * The storey is handed in because groupsOf has already worked it out. Any kind other than "door"
 * is named a window. An empty label drops the bold code together with its dot, so the notes then
 * begin with the wall.
 */
function openingRow(opening: Opening, storey: number, label: string): Row {
  const { id, kind, width, height, sill, wallId, offset, center } = opening;
  return {
    id,
    name: `${kind === "door" ? "Πόρτα" : "Παράθυρο"} ${id}`,
    storey,
    measures: `${width.toFixed(2)} × ${height.toFixed(2)} (ποδιά ${sill.toFixed(2)})`,
    notes: (
      <>
        {label && (
          <>
            <strong>{label}</strong> ·{" "}
          </>
        )}
        στον {wallId}, θέση {offset.toFixed(2)} m, <span className={styles.place}>κέντρο {placeText(center)}</span>
      </>
    ),
  };
}

/**
 * Prints riser, tread, width and rise as they stand in the model, unlike walls and openings, which
 * are rounded to two decimals here. The number of steps is the length of the list.
 */
const stairRow = ({ id, storey, steps, riser, tread, width, totalRise }: Stair): Row => ({
  id,
  name: `Κλίμακα ${id}`,
  storey,
  measures: `${steps.length} βαθμίδες · ρίχτι ${riser} · πάτημα ${tread} · πλάτος ${width}`,
  notes: `ύψος ${totalRise}`,
});
