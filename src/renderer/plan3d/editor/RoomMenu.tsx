/*
 * Gives a clicked room a new name, picked from a list or typed. Both inputs share one text, so a
 * picked name can still be altered, and nothing reaches the sheet before the form is sent. The
 * name is stored at the clicked point, along with the places of the names that it replaces.
 */
import { useState } from "react";
import { pointInPolygon } from "../../../shared/geometry/polygon";
import { type Point, round } from "../../../shared/geometry/vector";
import { NOT_A_ROOM } from "../../../shared/plan3d/layerPlan";
import type { Plan3DSheet } from "../../../shared/plan3d/types";
import { Button } from "../../components/Button";
import { Select, TextField } from "../../components/controls";
import { nameRoom } from "../sheetActions";
import { assemblyOf } from "../sheetCache";
import { sheetFrame } from "../sheetFrame";
import styles from "./Menu.module.css";
import { MenuHead } from "./MenuHead";
import type { ShownRoom } from "./shownSheet";

interface RoomMenuProps {
  sheet: Plan3DSheet;
  room: ShownRoom;
  /** Where it was clicked. */
  at: Point;
  onClose(): void;
}

const ROOM_NAMES = [
  "ΚΑΘΙΣΤΙΚΟ",
  "ΤΡΑΠΕΖΑΡΙΑ",
  "ΚΟΥΖΙΝΑ",
  "ΥΠΝΟΔΩΜΑΤΙΟ",
  "ΠΑΙΔΙΚΟ ΔΩΜΑΤΙΟ",
  "ΓΡΑΦΕΙΟ",
  "ΛΟΥΤΡΟ",
  "WC",
  "ΧΩΛ",
  "ΔΙΑΔΡΟΜΟΣ",
  "ΓΚΑΡΝΤΑΡΟΜΠΑ",
  "ΑΠΟΘΗΚΗ",
  "ΠΛΥΣΤΑΡΙΟ",
  "ΚΛΙΜΑΚΟΣΤΑΣΙΟ",
  "ΑΝΕΛΚΥΣΤΗΡΑΣ",
  "ΦΡΕΑΤΙΟ",
];
/**
 * The empty value is the list's heading, shown whenever the text is none of the usual names.
 * Picking it changes nothing.
 */
const CHOICES: readonly (readonly [string, string])[] = [
  ["", "Συνηθισμένα ονόματα…"],
  ...ROOM_NAMES.map((name) => [name, name] as const),
];

export function RoomMenu({ sheet, room, at, onClose }: RoomMenuProps) {
  const [text, setText] = useState(room.name);
  const name = text.trim();
  // Outer spaces do not count, and neither an empty name nor the present one can be sent.
  const canName = name !== "" && name !== room.name;
  const submit = () => {
    // The names that were read lie in the drawing's frame, the outline in the sheet's. They are
    // brought over first, or the test for lying inside the outline would compare two different
    // frames.
    const { floor } = assemblyOf(sheet);
    const { drawnToSheet } = sheetFrame(sheet, floor);
    const drawnNames = floor.interpretation.rooms.map(({ position }) => drawnToSheet(position));
    const replaced = drawnNames.filter((place) => pointInPolygon(place, room.outline));
    // Stored to the centimetre and in capitals by the Greek rules, which drop the accent:
    // «κουζίνα» becomes «ΚΟΥΖΙΝΑ».
    nameRoom(sheet.id, [round(at[0], 2), round(at[1], 2)], name.toLocaleUpperCase("el"), replaced);
    onClose();
  };
  return (
    <>
      <MenuHead onClose={onClose}>
        Χώρος «{room.name}», {room.area} m²{NOT_A_ROOM.test(room.name.trim()) && " (δεν επιπλώνεται)"}: νέο όνομα
      </MenuHead>
      <form
        className={styles.row}
        onSubmit={(event) => {
          // Otherwise the browser would send the form itself and load the page anew.
          event.preventDefault();
          if (canName) submit();
        }}
      >
        <Select
          aria-label="Συνηθισμένα ονόματα"
          className={styles.grow}
          value={ROOM_NAMES.includes(text) ? text : ""}
          options={CHOICES}
          onChange={(chosen) => chosen && setText(chosen)}
        />
        <TextField
          aria-label="Όνομα χώρου"
          className={styles.grow}
          placeholder="ή γράψε το όνομα"
          value={text}
          onChange={(event) => setText(event.target.value)}
        />
        <Button small tone="primary" type="submit" disabled={!canName}>
          Ορισμός ονόματος
        </Button>
      </form>
      <p>
        Το όνομα πηγαίνει στο μοντέλο και στο prompt της εικόνας. Κλιμακοστάσιο, ανελκυστήρας και φρεάτιο δεν
        επιπλώνονται.
      </p>
    </>
  );
}
