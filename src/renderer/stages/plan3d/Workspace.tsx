/*
 * Lays out the work on one floor: the review of its drawing, its 3D view and its empty rooms, with
 * a row of floor buttons when there are several. Which floor is shown comes from the active floor
 * in the store.
 */
import { useRef } from "react";
import type { Plan3DSheet } from "../../../shared/plan3d/types";
import { Button } from "../../components/Button";
import { classes } from "../../components/classes";
import { usePlan3D } from "../../plan3d/progress";
import { showSheet } from "../../plan3d/sheetActions";
import { useStore } from "../../store/store";
import { EmptyRooms } from "./EmptyRooms";
import { ReviewCard } from "./ReviewCard";
import { ViewCard } from "./ViewCard";
import styles from "./Workspace.module.css";

/** One floor of the 3D plan: on the left it is corrected by click on its drawing, on the right it is seen. */
export function Workspace() {
  const sheets = useStore(({ project }) => project.plan3d?.sheets ?? []);
  const shown = useStore(({ project }) => project.activeFloorId);
  const emptyRooms = useRef<HTMLDivElement>(null);
  // When the active floor is none of these sheets, the first is shown. The result is undefined
  // only for an empty list, which the next line handles.
  const sheet = sheets.find(({ id }) => id === shown) ?? sheets[0];
  if (!sheet) return <p>Δεν υπάρχει κάτοψη.</p>;
  // The sheet's id is the key of EmptyRooms, so another floor mounts it anew and no local state is
  // carried over.
  return (
    <>
      {sheets.length > 1 && <Floors sheets={sheets} shown={sheet} />}
      <div className={classes(styles.desk, sheets.length > 1 && styles.below)}>
        <div>
          <ReviewCard sheet={sheet} onEmptyRooms={() => emptyRooms.current?.scrollIntoView({ behavior: "smooth" })} />
          <ViewCard title={sheet.title} />
        </div>
      </div>
      <div ref={emptyRooms} className={styles.empty}>
        <EmptyRooms key={sheet.id} sheetId={sheet.id} />
      </div>
    </>
  );
}

function Floors({ sheets, shown }: { sheets: readonly Plan3DSheet[]; shown: Plan3DSheet }) {
  // Floors can't be switched while plan work is running.
  const isBusy = usePlan3D(({ busy }) => busy !== null);
  return (
    <nav className={styles.floors} aria-label="Όροφος">
      <span>Όροφος:</span>
      {sheets.map((sheet) => (
        <Button key={sheet.id} small on={sheet === shown} disabled={isBusy} onClick={() => showSheet(sheet.id)}>
          {sheet.title}
        </Button>
      ))}
    </nav>
  );
}
