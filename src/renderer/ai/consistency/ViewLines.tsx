/*
 * Puts a consistency preview into words: the camera's bearing with the rooms or facades it sees,
 * the earlier images that its next one follows, and a warning when an outside view has no
 * surroundings. It computes none of this itself; the helpers below turn shares and lists into
 * text.
 */
import { COMPASS_GR, compassOf } from "../../../shared/scene/compass";
import type { SeenWall, ViewGeometry } from "../../../shared/scene/viewGeometry";
import { useStore } from "../../store/store";
import type { ConsistencyPreview } from "../context/spatialContext";
import { cameraIn } from "../context/viewInfo";
import styles from "./ConsistencyPanel.module.css";

interface ViewLinesProps {
  cameraId: string;
  /**
   * Comes from the parent, which shows other parts of the same preview.
   */
  preview: ConsistencyPreview;
  /** Where the surroundings are written down. */
  surroundingsAt: string;
}

/** Where a camera looks, and which earlier images its next one follows. */
export function ViewLines({ cameraId, preview, surroundingsAt }: ViewLinesProps) {
  // The first paragraph needs both this camera and a view, and is left out when either is missing.
  const camera = useStore(({ project }) => cameraIn(project, cameraId));
  const { view, refs, matching, surroundings } = preview;
  return (
    <>
      {view && camera && (
        <p>
          <b>{camera.name}</b> κοιτά προς {view.bearing}° ({COMPASS_GR[compassOf(view.bearing)]})
          {view.cameraType === "interior" ? roomText(view) : facadesText(view)}
        </p>
      )}
      {refs.length > 0 ? (
        <>
          <p>Αναφορές συνέπειας για αυτή τη θέα:</p>
          <ul>
            {refs.map(({ cameraName, score, shared }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: its number is its place
              <li key={index}>
                <b>{cameraName}</b> — επικάλυψη {percent(score)}: {shared.join(", ")}
              </li>
            ))}
          </ul>
          {matching.length > 0 && (
            <details className={styles.matching}>
              <summary>
                Ταίριασμα στοιχείων μεταξύ καμερών ({matching.length}) — πού πέφτει κάθε κοινή όψη/τοίχος/έπιπλο στο νέο
                κάδρο
              </summary>
              <p className="selectable">{matching.join("\n")}</p>
            </details>
          )}
        </>
      ) : (
        <p>
          Καμία προηγούμενη εικόνα δεν επικαλύπτεται με αυτή τη θέα (ή η χρήση αναφορών είναι κλειστή). Η πρώτη εικόνα
          κάθε χώρου/όψης «καθιερώνει» τα υλικά και τα έπιπλα για τις επόμενες.
        </p>
      )}
      {!surroundings && view?.cameraType !== "interior" && (
        <p className={styles.warning}>
          ⚠ Δεν έχει οριστεί περιβάλλων χώρος — το φόντο θα διαφέρει μεταξύ θεών. Όρισέ τον {surroundingsAt} (ή ζήτα από
          το Claude: «πρότεινε τον περιβάλλοντα χώρο»).
        </p>
      )}
    </>
  );
}

/**
 * Takes a share between 0 and 1: 0.666 becomes «67 %».
 */
const percent = (share: number): string => `${Math.round(share * 100)} %`;
/**
 * An empty list joins to an empty string, which is falsy and so gives way to the dash.
 */
const listed = (words: readonly string[]): string => words.join(", ") || "—";

/**
 * The weights are shares: 0.7 and 0.3 read as 70 % and 30 %.
 */
function facadesText({ facades, background }: ViewGeometry): string {
  const seen = facades.map(({ facade, weight }) => `${facade} ${percent(weight)}`);
  return ` · ορατές όψεις: ${listed(seen)} · φόντο προς ${background.join(", ")}`;
}

/**
 * The dash stands in when the view names no room.
 */
const roomText = ({ room = "—", walls }: ViewGeometry): string =>
  ` · χώρος ${room} · ορατοί τοίχοι: ${listed(walls.map(wallText))}`;

/**
 * Indexed by the kind of opening, so a new kind needs its word here.
 */
const OPENINGS_GR = { window: "παράθυρο", door: "πόρτα" };

/**
 * A share of 0.42 with a window and a door gives «(42 %, παράθυρο/πόρτα)» after the orientation.
 * Without openings `inside` is empty, and the comma goes with it: «(42 %)».
 */
function wallText({ orientation, share, openings }: SeenWall): string {
  const inside = openings.map((kind) => OPENINGS_GR[kind]).join("/");
  return `${orientation} (${percent(share)}${inside && `, ${inside}`})`;
}
