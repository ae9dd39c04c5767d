/*
 * Lists the recorded sheets of rooms and the descriptions of facades from `project.ai`, with a
 * button to forget the sheet of a single room.
 */
import type { RoomSheet } from "../../../shared/scene/sheetRecord";
import { FACADES } from "../../../shared/scene/viewGeometry";
import { Button } from "../../components/Button";
import { useStore } from "../../store/store";
import { forgetSheets } from "../sheetActions";
import styles from "./ConsistencyPanel.module.css";

/** All that accepted images established. `preview`: what the next prompt carries of it. */
export function SheetsList({ preview }: { preview: string }) {
  const { rooms = {}, facades = {} } = useStore(({ project }) => project.ai);
  const sheets = Object.entries(rooms);
  // Follows the fixed order of `FACADES`, not the order in which they were described, and leaves
  // out missing or empty descriptions.
  const described = FACADES.filter((facade) => facades[facade]);
  if (sheets.length + described.length === 0 && !preview) return <p>Δεν υπάρχουν δελτία ακόμη.</p>;
  return (
    <div className={styles.sheets}>
      {sheets.map(([room, sheet]) => (
        <Sheet key={room} room={room} sheet={sheet} />
      ))}
      {described.map((facade) => (
        <p key={facade}>
          Όψη {facade}: {facades[facade]}
        </p>
      ))}
    </div>
  );
}

/**
 * Passing `room` to `forgetSheets` limits it to this sheet; the panel's own button calls it
 * without one, for all of them.
 */
function Sheet({ room, sheet }: { room: string; sheet: RoomSheet }) {
  const { fromImageIds, materials, palette, lighting, items } = sheet;
  // Missing materials, palette or lighting leave an empty value here, which the filter drops
  // before joining, so no blank lines appear. An item without material ends after its placement.
  const lines = [
    materials && `Υλικά: ${materials}`,
    palette && `Παλέτα: ${palette}`,
    lighting && `Φωτισμός: ${lighting}`,
    ...items.map(({ name, placement, material }) => `${name}: ${placement}${material ? ` — ${material}` : ""}`),
  ];
  return (
    <section>
      <p>
        <b>{room}</b> ({fromImageIds.length} εικ.){"\n"}
        {lines.filter(Boolean).join("\n")}
      </p>
      <Button small tone="quiet" onClick={() => forgetSheets(room)}>
        ✕ διαγραφή δελτίου
      </Button>
    </section>
  );
}
