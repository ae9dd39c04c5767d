import type { Floor } from "../../shared/project/project";
import { activeFloorOf } from "../../shared/project/projectRecord";
import { Button } from "../components/Button";
import { classes } from "../components/classes";
import { withoutStep } from "../store/steps";
import { store, useIsBusy, useStore } from "../store/store";
import { openDrawing } from "./drawingCommands";
import styles from "./FloorTabs.module.css";

/** One tab a floor plan. The full form also names the floors. Those of a 3D plan are only chosen here. */
export function FloorTabs({ compact }: { compact?: boolean }) {
  const floors = useStore((state) => state.project.floors);
  const active = useStore((state) => activeFloorOf(state.project));
  const isPlan3D = useStore((state) => state.project.plan3d !== undefined);
  const isBusy = useIsBusy();
  if (floors.length === 0) return null;
  return (
    <nav className={styles.tabs} aria-label="Κατόψεις">
      <span className={styles.label}>Κατόψεις:</span>
      {floors.map((floor) => (
        <FloorTab
          key={floor.id}
          floor={floor}
          active={floor === active}
          alone={isPlan3D || floors.length === 1}
          compact={compact || isPlan3D}
        />
      ))}
      {!isPlan3D && (
        <Button
          small
          tone="quiet"
          title="Προσθήκη DXF για επόμενο όροφο"
          disabled={isBusy}
          onClick={() => openDrawing("add")}
        >
          + Όροφος (DXF)
        </Button>
      )}
    </nav>
  );
}

interface FloorTabProps {
  floor: Floor;
  active: boolean;
  alone: boolean;
  compact?: boolean;
}

function FloorTab({ floor: { id, name }, active, alone, compact }: FloorTabProps) {
  const { project, setActiveFloor, setPlan3DFloor, updateFloor, removeFloor } = store();
  return (
    <div className={classes(styles.tab, active && styles.active)}>
      <button
        type="button"
        className={styles.choose}
        aria-current={active}
        aria-label={name}
        onClick={() => (project.plan3d ? withoutStep(() => setPlan3DFloor(id)) : setActiveFloor(id))}
      >
        {compact && name}
      </button>
      {!compact && (
        <input
          className={styles.name}
          style={{ width: Math.max(60, 8 * name.length) }}
          value={name}
          aria-label="Όνομα ορόφου"
          spellCheck={false}
          onChange={(event) => updateFloor(id, { name: event.target.value })}
        />
      )}
      {!alone && (
        <button
          type="button"
          className={styles.remove}
          title="Αφαίρεση κάτοψης"
          aria-label={`Αφαίρεση κάτοψης ${name}`}
          onClick={() => removeFloor(id)}
        >
          ✕
        </button>
      )}
    </div>
  );
}
