import type { Project } from "../../shared/project/project";
import { kbd } from "../lib/kbd";
import { useAutosave } from "../projects/autosave";
import { useStore } from "../store/store";
import styles from "./StatusBar.module.css";

export function StatusBar({ version }: { version: string }) {
  const source = useStore((state) => sourceText(state.project));
  const size = useStore((state) => sizeText(state.project));
  const pending = useAutosave((state) => state.pending);
  const lastAt = useAutosave((state) => state.lastAt);
  const openHistory = useStore((state) => state.openHistory);
  return (
    <footer className={styles.bar}>
      <span className={styles.source}>{source}</span>
      <span>{size}</span>
      {(pending || lastAt !== null) && (
        <button
          type="button"
          title={kbd("Αυτόματη αποθήκευση (Ctrl+H: ιστορικό εκδόσεων)")}
          onClick={() => openHistory(true)}
        >
          💾 {pending || !lastAt ? "…" : clock(lastAt)}
        </button>
      )}
      <span className={styles.version}>Tirva {version}</span>
    </footer>
  );
}

const clock = (time: string) => new Date(time).toLocaleTimeString("el-GR", { hour: "2-digit", minute: "2-digit" });

/** What the project was made from. */
export function sourceText({ plan3d, floors, bim }: Project): string {
  if (plan3d) return `3D κάτοψη: ${plan3d.sheets.map((sheet) => sheet.title).join(" · ")}`;
  if (floors.length > 0) return floors.map((floor) => floor.dxf.fileName).join(" + ");
  return bim ? "μοντέλο" : "χωρίς αρχείο";
}

export function sizeText({ plan3d, bim }: Project): string {
  if (!bim) return "";
  const furniture = plan3d ? `, ${bim.furniture.length} έπιπλα` : "";
  return `${bim.walls.length} τοίχοι, ${bim.spaces.length} χώροι${furniture}`;
}
