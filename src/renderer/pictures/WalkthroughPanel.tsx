/*
 * Renders a card that opens to the settings of a walkthrough film and lets the user make, stop and
 * save one. Pressing the button runs `make`, which turns settings, cameras and building model into
 * views, has them filmed through the viewport handle and passes the film on to `save`. While
 * `progress` holds a text, a stop button takes the place of the make and save buttons. A film
 * stays in `unsaved` until a save succeeds, so declining to choose a place doesn't lose it.
 */
import { type RefObject, useRef, useState } from "react";
import type { BimModel } from "../../shared/bim/model";
import type { SceneSetup } from "../../shared/scene/setup";
import { Busy } from "../components/Busy";
import { Button } from "../components/Button";
import { Card } from "../components/Card";
import { supportedVideoMime } from "../graphics/video/encodeFrames";
import { chosenCameras, startSettings, walkthroughViews } from "../graphics/video/walkthrough";
import type { Viewport3DHandle } from "../graphics/view/viewport3DHandle";
import { attempt } from "../store/attempt";
import { useStore } from "../store/store";
import { startWaiting } from "../store/waiting";
import { type Film, filmWalkthrough, saveFilm } from "./filmWalkthrough";
import { WalkthroughFields } from "./WalkthroughFields";
import styles from "./WalkthroughPanel.module.css";

interface WalkthroughPanelProps {
  view: RefObject<Viewport3DHandle | null>;
  setup: SceneSetup;
  bim: BimModel;
  /** Something else uses the view. */
  disabled: boolean;
  /** The view belongs to the film until its last frame is encoded. */
  onFilming(isFilming: boolean): void;
}

/** A film of the scene: a flight through its cameras, or once round the building. */
export function WalkthroughPanel({ view, setup, bim, disabled, onFilming }: WalkthroughPanelProps) {
  const { cameras } = setup;
  const [isOpen, open] = useState(false);
  // The initial settings come from the cameras of the first render only; a later change of
  // `cameras` doesn't reset what the user chose.
  const [settings, setSettings] = useState(() => startSettings(cameras));
  const [progress, report] = useState<string | null>(null);
  const [unsaved, keep] = useState<Film | null>(null);
  // A ref and not state: a running `make` reads it through `shouldStop` long after its own render,
  // when a captured state value would still be the old one.
  const isStopped = useRef(false);
  // An orbit needs no camera, any other mode at least one chosen camera; without it the make
  // button stays disabled.
  const hasViews = settings.mode === "orbit" || chosenCameras(settings, cameras).length > 0;

  const make = async () => {
    const { toast } = useStore.getState();
    // Clears the stop of an earlier run, or the new film would be given up as well.
    isStopped.current = false;
    const waiting = startWaiting("Βίντεο περιήγησης…");
    onFilming(true);
    await attempt("Βίντεο", async () => {
      if (!view.current) return;
      const views = walkthroughViews(settings, cameras, bim);
      const film = await filmWalkthrough(view.current, views, settings, {
        report,
        shouldStop: () => isStopped.current,
      });
      // Saving is awaited here, so the view stays reserved and the progress text stands until that
      // has ended too.
      if (film) await save(film);
      else toast("Το βίντεο ακυρώθηκε.");
    });
    onFilming(false);
    waiting.end();
    report(null);
  };
  /** A film that has found no place yet can be saved later. */
  const save = async (film: Film) => {
    // Kept before the save is tried: if it is declined or fails, the film is still there for the
    // save button.
    keep(film);
    if (await saveFilm(film)) keep(null);
  };

  return (
    <Card className={styles.panel}>
      <button type="button" className={styles.head} aria-expanded={isOpen} onClick={() => open(!isOpen)}>
        <h2>🎬 Βίντεο περιήγησης</h2>
        {isOpen ? "▾" : "▸"}
      </button>
      {isOpen && <WalkthroughFields settings={settings} cameras={cameras} onChange={setSettings} />}
      {isOpen && !progress && (
        <Button disabled={disabled || !hasViews || !supportedVideoMime()} onClick={make}>
          🎬 Δημιουργία βίντεο
        </Button>
      )}
      {progress && (
        <div className={styles.run}>
          <Busy>{progress}</Busy>
          <Button
            onClick={() => {
              // Only raises the flag. The film ends when `filmWalkthrough`, or what it calls, next
              // asks `shouldStop`.
              isStopped.current = true;
            }}
          >
            Διακοπή
          </Button>
        </div>
      )}
      {unsaved && !progress && (
        <Button onClick={() => attempt("Βίντεο", () => save(unsaved))}>💾 Αποθήκευση του τελευταίου βίντεο…</Button>
      )}
    </Card>
  );
}
