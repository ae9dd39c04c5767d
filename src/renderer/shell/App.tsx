import { Suspense, useDeferredValue, useEffect, useRef } from "react";
import type { StageId } from "../../shared/project/stages";
import { Button } from "../components/Button";
import { HistoryDialog } from "../components/HistoryDialog";
import { SCREENS } from "../stages/screens";
import { watchGestures } from "../store/gestures";
import { useStore } from "../store/store";
import styles from "./App.module.css";
import { onMenuCommand } from "./menuCommands";
import { RecoveryOffer } from "./RecoveryOffer";
import { ScreenGuard } from "./ScreenGuard";
import { StatusBar } from "./StatusBar";
import { Stepper } from "./Stepper";
import { TopBar } from "./TopBar";
import { useStartUp } from "./useStartUp";

/** The whole window: everything that stays while the stages change. */
export function App() {
  // While the screen of another stage is loading, the last one stays.
  const stage = useDeferredValue(useStore((state) => state.ui.stage));
  const historyOpen = useStore((state) => state.ui.historyOpen);
  const { version, recovery, closeRecovery } = useStartUp();
  useEffect(() => window.tirvaMenu.on(onMenuCommand), []);
  useEffect(watchGestures, []);
  const screen = useFocusWithStage(stage);
  const Screen = SCREENS[stage];
  return (
    <div className={styles.window}>
      <TopBar />
      <Stepper />
      <main className={styles.main}>
        {recovery && <RecoveryOffer copy={recovery} onClose={closeRecovery} />}
        <ErrorLine />
        <div ref={screen} tabIndex={-1} className={styles.screen}>
          <Suspense>
            <ScreenGuard key={stage}>{Screen && <Screen />}</ScreenGuard>
          </Suspense>
        </div>
      </main>
      <StatusBar version={version} />
      {historyOpen && <HistoryDialog onClose={() => useStore.getState().openHistory(false)} />}
      <Toast />
    </div>
  );
}

/** The button that led to a stage is gone with the last one's screen: the keyboard goes on in the new one. */
function useFocusWithStage(stage: StageId) {
  const screen = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the new stage is the reason
  useEffect(() => {
    if (document.activeElement === document.body) screen.current?.focus();
    screen.current?.scrollTo(0, 0);
  }, [stage]);
  return screen;
}

function ErrorLine() {
  const error = useStore((state) => state.ui.error);
  if (!error) return null;
  return (
    <div role="alert" className={styles.error}>
      <span className="selectable">{error}</span>
      <Button tone="quiet" small aria-label="Κλείσιμο" onClick={() => useStore.getState().setError(null)}>
        ✕
      </Button>
    </div>
  );
}

const TOAST_MS = 3500;

function Toast() {
  const text = useStore((state) => state.ui.toast);
  useEffect(() => {
    if (!text) return;
    const timer = setTimeout(() => useStore.getState().toast(null), TOAST_MS);
    return () => clearTimeout(timer);
  }, [text]);
  return (
    <div role="status" className={styles.toast}>
      {text && <span>{text}</span>}
    </div>
  );
}
