/*
 * Chooses the controls that stand under the plan. A chosen piece comes before a clicked opening,
 * object or room, and the caller's children fill the place when neither gives a menu. Each hit is
 * looked up again in the sheet as shown now, so a menu whose target has gone gives way to the
 * children.
 */
import type { ReactNode } from "react";
import { pointInPolygon } from "../../../shared/geometry/polygon";
import type { Point } from "../../../shared/geometry/vector";
import type { Plan3DSheet } from "../../../shared/plan3d/types";
import type { PlanPiece } from "../../../shared/reading/furniture/labels";
import type { Hit } from "./hits";
import { ObjectMenu } from "./ObjectMenu";
import { OpeningMenu } from "./OpeningMenu";
import { PieceMenu } from "./PieceMenu";
import styles from "./Plan3DReview.module.css";
import { RoomMenu } from "./RoomMenu";
import type { ShownSheet } from "./shownSheet";

/** What was clicked, and where. */
export interface Menu {
  hit: Hit;
  at: Point;
}

interface ReviewDockProps {
  sheet: Plan3DSheet;
  shown: ShownSheet;
  selected: PlanPiece | undefined;
  menu: Menu | null;
  onMenu(menu: Menu): void;
  /** Gets a piece's id, or null. */
  onSelect(id: string | null): void;
  onClose(): void;
  /** Stands here while nothing is chosen. */
  children: ReactNode;
}

/** The controls of what is chosen, always in the same room under the plan. */
export function ReviewDock({ children, ...chosen }: ReviewDockProps) {
  const menu = menuOf(chosen);
  return (
    <div className={styles.dock} data-menu={menu ? "" : undefined}>
      {menu ?? children}
    </div>
  );
}

function menuOf(chosen: Omit<ReviewDockProps, "children">): ReactNode {
  const { sheet, shown, selected, menu, onMenu, onSelect, onClose } = chosen;
  // The `key` gives every piece a menu of its own, so text begun for one does not turn up at the
  // next.
  if (selected) return <PieceMenu key={selected.id} sheet={sheet} piece={selected} onClose={onClose} />;
  if (!menu) return null;
  const { hit, at } = menu;
  switch (hit.is) {
    case "opening":
      // A step back may have taken it away.
      if (!shown.openings.includes(hit.opening)) return null;
      return <OpeningMenu sheetId={sheet.id} opening={hit.opening} onClose={onClose} />;
    case "object":
      return (
        <ObjectMenu
          sheet={sheet}
          n={hit.n}
          room={shown.rooms.find(({ outline }) => pointInPolygon(at, outline))}
          onNameRoom={({ id }) => onMenu({ hit: { is: "room", id }, at })}
          onChosen={(id) => {
            // Closing comes first, because it clears the selection too; the other way round, the
            // piece just made would be laid down again.
            onClose();
            onSelect(id);
          }}
          onClose={onClose}
        />
      );
    case "room": {
      // Looked up by id, so the menu shows the room's present name and outline after an edit.
      const room = shown.rooms.find(({ id }) => id === hit.id);
      // The point is part of the `key`: another click in the same room starts again from its
      // stored name.
      return room && <RoomMenu key={`${room.id} ${at}`} sheet={sheet} room={room} at={at} onClose={onClose} />;
    }
  }
}
