/*
 * Lists the rooms of one floor that have no furniture and lets Claude furnish them in a style the
 * user may type. The rooms are worked out again when the model or the floor changes. The message
 * that comes back is kept together with the id of the floor's newest added piece, and shows only
 * while that piece is still the newest.
 */
import { useMemo, useState } from "react";
import type { Project } from "../../../shared/project/project";
import { AccountNote } from "../../account/AccountNote";
import { AiButton } from "../../account/AiButton";
import { Card } from "../../components/Card";
import { TextField } from "../../components/controls";
import { emptyRooms, estimateFurnish, furnishEmptyRooms } from "../../plan3d/furnishRooms";
import { store, useStore } from "../../store/store";
import { Reminder } from "../../terms/Reminder";
import styles from "./Workspace.module.css";

const ALL_FURNISHED = "Όλοι οι κλειστοί χώροι της κάτοψης έχουν έπιπλα.";
/**
 * Shown when there are no empty rooms to list and the model has no spaces either, which includes a
 * project with no model yet.
 */
const NO_ROOMS =
  "Δεν βρέθηκαν κλειστοί χώροι σε αυτή την κάτοψη (οι τοίχοι δεν κλείνουν δωμάτια): πρόσθεσε τους τοίχους που λείπουν με το «+ Τοίχος» ή βάλε έπιπλα με το «+ Έπιπλο».";
const OFFER =
  "Το Claude μπορεί να τους επιπλώσει· κάθε έπιπλο ελέγχεται ότι χωρά στον χώρο του και μένει αφαιρέσιμο με κλικ.";

/** Which rooms of the floor still look unlived in, and the offer to furnish them. */
export function EmptyRooms({ sheetId }: { sheetId: string }) {
  const bim = useStore(({ project }) => project.bim);
  const [style, setStyle] = useState("");
  const newest = useStore(({ project }) => newestPiece(project, sheetId));
  // Message and piece are set together, so that comparing told.newest with the present newest
  // tells whether the message still holds.
  const [told, setTold] = useState({ message: "", newest });
  // biome-ignore lint/correctness/useExhaustiveDependencies: they are the model's
  const rooms = useMemo(() => emptyRooms(sheetId), [bim, sheetId]);
  // Areas are cut to one decimal: 12.34 reads as 12.3 m².
  const names = rooms.map(({ name, area }) => `${name} (${area.toFixed(1)} m²)`).join(", ");
  const count = rooms.length === 1 ? "1 χώρος δεν έχει" : `${rooms.length} χώροι δεν έχουν`;
  const furnish = async () => {
    setTold({ message: "", newest });
    const message = await furnishEmptyRooms(sheetId, style);
    // Read from the store and not from newest, which is still the piece of the render that was
    // clicked. If the newest was p4 and furnishing ended with p7, the message is tied to p7; a
    // step back to p4 hides it.
    setTold({ message, newest: newestPiece(store().project, sheetId) });
  };
  return (
    <Card title="Άδειοι χώροι">
      <p>{rooms.length > 0 ? `${count} έπιπλα: ${names}. ${OFFER}` : bim?.spaces.length ? ALL_FURNISHED : NO_ROOMS}</p>
      {rooms.length > 0 && (
        <div className={styles.line}>
          <TextField
            aria-label="Ύφος"
            placeholder="Ύφος (προαιρετικά), π.χ. μοντέρνο, λιτό, οικογένεια με δύο παιδιά"
            value={style}
            onChange={(event) => setStyle(event.target.value)}
          />
          <AiButton estimate={estimateFurnish} action={furnish}>
            Επίπλωση άδειων χώρων με Claude
          </AiButton>
        </div>
      )}
      {rooms.length > 0 && <AccountNote />}
      {told.message && told.newest === newest && (
        <p role="status">
          {told.message} <Reminder kind="ai" />
        </p>
      )}
    </Card>
  );
}

/** What was told of a furnishing holds until another piece is the newest, as after a step back. */
const newestPiece = ({ plan3d }: Project, sheetId: string): string | undefined =>
  plan3d?.sheets.find(({ id }) => id === sheetId)?.extraFurniture.at(-1)?.id;
