import { useState } from "react";
import { roomsToFurnish } from "../../../shared/plan3d/roomsToFurnish";
import { AiButton } from "../../account/AiButton";
import { Card } from "../../components/Card";
import { TextField } from "../../components/controls";
import { estimateFurnish, furnishEmptyRooms } from "../../plan3d/furnishRooms";
import { useStore } from "../../store/store";
import { Reminder } from "../../terms/Reminder";
import styles from "./Workspace.module.css";

const ALL_FURNISHED = "Όλοι οι κλειστοί χώροι της κάτοψης έχουν έπιπλα.";
const NO_ROOMS =
  "Δεν βρέθηκαν κλειστοί χώροι σε αυτή την κάτοψη (οι τοίχοι δεν κλείνουν δωμάτια): πρόσθεσε τους τοίχους που λείπουν με το «+ Τοίχος» ή βάλε έπιπλα με το «+ Έπιπλο».";
const OFFER =
  "Το Claude μπορεί να τους επιπλώσει· κάθε έπιπλο ελέγχεται ότι χωρά στον χώρο του και μένει αφαιρέσιμο με κλικ.";

/** Which rooms of the floor still look unlived in, and the offer to furnish them. */
export function EmptyRooms({ sheetId }: { sheetId: string }) {
  const bim = useStore(({ project }) => project.bim);
  const [style, setStyle] = useState("");
  const [message, setMessage] = useState("");
  const rooms = bim ? roomsToFurnish(bim) : [];
  const names = rooms.map(({ name, area }) => `${name} (${area.toFixed(1)} m²)`).join(", ");
  const count = rooms.length === 1 ? "1 χώρος δεν έχει" : `${rooms.length} χώροι δεν έχουν`;
  const furnish = async () => {
    setMessage("");
    setMessage(await furnishEmptyRooms(sheetId, style));
  };
  return (
    <Card title="Άδειοι χώροι" className={styles.empty}>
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
      {message && (
        <p role="status">
          {message} <Reminder kind="ai" />
        </p>
      )}
    </Card>
  );
}
