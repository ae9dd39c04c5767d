import type { Plan3DSheet } from "../../../shared/plan3d/types";
import { Button } from "../../components/Button";
import { Select } from "../../components/controls";
import { setPieceKind } from "../sheetActions";
import { CHOICES } from "./choices";
import styles from "./Menu.module.css";
import { MenuHead } from "./MenuHead";
import type { ShownRoom } from "./shownSheet";

interface ObjectMenuProps {
  sheet: Plan3DSheet;
  /** The object's number. */
  n: number;
  /** That it stands in. */
  room: ShownRoom | undefined;
  onNameRoom(room: ShownRoom): void;
  /** Gets the piece that the object has become, or null. */
  onChosen(id: string | null): void;
  onClose(): void;
}

/** An object of the drawing that is no furniture so far. */
export function ObjectMenu({ sheet, n, room, onNameRoom, onChosen, onClose }: ObjectMenuProps) {
  const choose = (choice: string) => {
    const id = `c${n}`;
    setPieceKind(sheet.id, id, choice);
    onChosen(choice === "none" || choice === "part" ? null : id);
  };
  return (
    <>
      <MenuHead onClose={onClose}>Αντικείμενο {n} του σχεδίου: τι είναι;</MenuHead>
      <Select
        aria-label="Τι είναι"
        className={styles.choice}
        value={sheet.labels[n] ?? "none"}
        options={CHOICES}
        onChange={choose}
      />
      {room && (
        <div className={styles.row}>
          <Button small onClick={() => onNameRoom(room)}>
            Όνομα του χώρου «{room.name}»…
          </Button>
        </div>
      )}
    </>
  );
}
