import { roomsToFurnish } from "../../../shared/plan3d/roomsToFurnish";
import { Card } from "../../components/Card";
import { useStore } from "../../store/store";
import styles from "./Workspace.module.css";

const ALL_FURNISHED = "Όλοι οι κλειστοί χώροι της κάτοψης έχουν έπιπλα.";
const NO_ROOMS =
  "Δεν βρέθηκαν κλειστοί χώροι σε αυτή την κάτοψη (οι τοίχοι δεν κλείνουν δωμάτια): πρόσθεσε τους τοίχους που λείπουν με το «+ Τοίχος» ή βάλε έπιπλα με το «+ Έπιπλο».";

/** Which rooms of the floor still look unlived in. */
export function EmptyRooms() {
  const bim = useStore(({ project }) => project.bim);
  const rooms = bim ? roomsToFurnish(bim) : [];
  const names = rooms.map(({ name, area }) => `${name} (${area.toFixed(1)} m²)`).join(", ");
  const count = rooms.length === 1 ? "1 χώρος δεν έχει" : `${rooms.length} χώροι δεν έχουν`;
  return (
    <Card title="Άδειοι χώροι" className={styles.empty}>
      <p>{rooms.length > 0 ? `${count} έπιπλα: ${names}.` : bim?.spaces.length ? ALL_FURNISHED : NO_ROOMS}</p>
    </Card>
  );
}
