/*
 * Draws the window's head: the project's name, undo and redo, the commands for files, and the ways
 * into history, guide and settings. It keeps no state of its own. What it shows comes from the
 * project, account and saving stores, and what is clicked goes to the store's actions or to the
 * project commands, whose results come back through the same stores.
 */
import { useAccount } from "../account/account";
import { StatusDot } from "../components/Badge";
import { Wheel } from "../components/Busy";
import { Button } from "../components/Button";
import { TextField } from "../components/controls";
import { openPlan } from "../drawings/drawingCommands";
import { kbd } from "../lib/kbd";
import { openProject, saveProject, useSaving } from "../projects/projectCommands";
import { useStore } from "../store/store";
import styles from "./TopBar.module.css";

export function TopBar() {
  // The field shows the store's name, so opening another project or an undo that brings back an
  // old name shows here as well.
  const name = useStore((state) => state.project.name);
  // A boolean and not the history itself: the bar is drawn anew when the list becomes empty or
  // stops being so, not with each step added.
  const canUndo = useStore((state) => state.history.length > 0);
  const claudeOk = useAccount((account) => account.claudeOk);
  // While a save runs the button is disabled and shows a wheel, so a second click can't start
  // another.
  const isSaving = useSaving((state) => state.isSaving);
  const canRedo = useStore((state) => state.future.length > 0);
  // The actions are read without subscribing, and are called without their object when passed
  // straight to `onClick`, as `undo` and `redo` are.
  const { setProjectName, undo, redo, openHistory, openGuide, openSettings } = useStore.getState();
  return (
    <header className={styles.bar}>
      <div className={styles.brand}>
        <strong>Tirva</strong>
        <small>3D κάτοψη · Μοντέλο → Φωτορεαλισμός</small>
      </div>
      <TextField
        className={styles.name}
        value={name}
        title="Όνομα έργου"
        aria-label="Όνομα έργου"
        onChange={(event) => setProjectName(event.target.value)}
      />
      <div className={styles.group}>
        <Button tone="quiet" title={kbd("Αναίρεση (Ctrl+Z)")} disabled={!canUndo} onClick={undo}>
          ↶
        </Button>
        <Button tone="quiet" title={kbd("Επανάληψη (Ctrl+Y)")} disabled={!canRedo} onClick={redo}>
          ↷
        </Button>
      </div>
      <div className={styles.space} />
      <div className={styles.group}>
        <Button title="Κάτοψη DXF / DWG → 3D κάτοψη" onClick={() => openPlan()}>
          Κάτοψη DXF / DWG
        </Button>
        <Button onClick={() => openProject()}>Άνοιγμα έργου</Button>
        <Button disabled={isSaving} onClick={() => saveProject()}>
          {isSaving && <Wheel />}
          Αποθήκευση
        </Button>
        <Button
          tone="quiet"
          title={kbd("Ιστορικό εκδόσεων / αυτόματη αποθήκευση (Ctrl+H)")}
          aria-label="Ιστορικό εκδόσεων"
          onClick={() => openHistory(true)}
        >
          🕘
        </Button>
        <Button
          tone="quiet"
          title="Οδηγός πρώτης χρήσης — σωστή ροή και πλήρης αξιοποίηση"
          aria-label="Οδηγός πρώτης χρήσης"
          onClick={() => openGuide(true)}
        >
          ?
        </Button>
        <Button title="Λογαριασμός Claude" onClick={() => openSettings(true)}>
          <StatusDot ok={claudeOk} />
          Claude
        </Button>
      </div>
    </header>
  );
}
