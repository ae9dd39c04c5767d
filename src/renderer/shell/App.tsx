import { Suspense, useDeferredValue, useEffect, useRef } from "react";
import { HistoryDialog } from "../components/HistoryDialog";
import { screenOf } from "../stages/screens";
import { watchGestures } from "../store/gestures";
import { useStore } from "../store/store";
import styles from "./App.module.css";
import { Messages } from "./Messages";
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
  // A screen knows rooms, cameras and elements of its project, which another one doesn't have.
  const opened = useDeferredValue(useStore((state) => state.ui.opened));
  const place = `${stage} ${opened}`;
  const historyOpen = useStore((state) => state.ui.historyOpen);
  const { version, recovery, closeRecovery } = useStartUp();
  useEffect(() => window.tirvaMenu.on(onMenuCommand), []);
  useEffect(watchGestures, []);
  const screen = useFocusWithScreen(place);
  const Screen = screenOf(stage);
  return (
    <div className={styles.window}>
      <TopBar />
      <Stepper />
      <main className={styles.main}>
        {recovery && <RecoveryOffer copy={recovery} onClose={closeRecovery} />}
        <div ref={screen} tabIndex={-1} className={styles.screen}>
          <Suspense>
            <ScreenGuard key={place}>{Screen && <Screen />}</ScreenGuard>
          </Suspense>
        </div>
      </main>
      <StatusBar version={version} />
      {historyOpen && <HistoryDialog onClose={() => useStore.getState().openHistory(false)} />}
      <Messages />
    </div>
  );
}

/** The button that led to a screen is gone with the last one: the keyboard goes on in the new one. */
function useFocusWithScreen(place: string) {
  const screen = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the new screen is the reason
  useEffect(() => {
    if (document.activeElement === document.body) screen.current?.focus();
    screen.current?.scrollTo(0, 0);
  }, [place]);
  return screen;
}
