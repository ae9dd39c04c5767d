import { type ReactNode, Suspense, useDeferredValue, useEffect, useRef } from "react";
import type { StageId } from "../../shared/project/stages";
import { RecoveryOffer } from "../projects/RecoveryOffer";
import { useRecovery } from "../projects/useRecovery";
import { SCREENS } from "../stages/screens";
import { watchGestures } from "../store/gestures";
import { useStore } from "../store/store";
import styles from "./App.module.css";
import { ChatColumn } from "./ChatColumn";
import { Dialogs } from "./Dialogs";
import { Messages } from "./Messages";
import { onMenuCommand } from "./menuCommands";
import { ScreenGuard } from "./ScreenGuard";
import { StatusBar } from "./StatusBar";
import { Stepper } from "./Stepper";
import { refuseStrayDrops } from "./strayDrops";
import { TopBar } from "./TopBar";
import { useStartUp } from "./useStartUp";

/** The whole window: everything that stays while the stages change. */
export function App() {
  const opened = useStore((state) => state.ui.opened);
  const { version, guide } = useStartUp();
  const [recovery, closeRecovery] = useRecovery();
  useEffect(() => window.tirvaMenu.on(onMenuCommand), []);
  useEffect(watchGestures, []);
  useEffect(refuseStrayDrops, []);
  return (
    <div className={styles.window}>
      <FramePart>
        <TopBar />
      </FramePart>
      <FramePart>
        <Stepper />
      </FramePart>
      <main className={styles.main}>
        <FramePart>{recovery && <RecoveryOffer {...recovery} onClose={closeRecovery} />}</FramePart>
        {/* A screen knows rooms, cameras and elements of its project, which another one doesn't have. */}
        <StageScreen key={opened} />
        <Messages />
      </main>
      <FramePart>
        <ChatColumn />
      </FramePart>
      <FramePart>
        <StatusBar version={version} />
      </FramePart>
      <FramePart>
        <Dialogs guide={guide} />
      </FramePart>
    </div>
  );
}

/** Each of them alone: the menu, saving and opening outlive any other's fault. */
function FramePart({ children }: { children: ReactNode }) {
  const opened = useStore((state) => state.ui.opened);
  return (
    <ScreenGuard part="Αυτό το μέρος του παραθύρου" opened={opened}>
      {children}
    </ScreenGuard>
  );
}

function StageScreen() {
  // While the screen of another stage is loading, the last one stays.
  const stage = useDeferredValue(useStore((state) => state.ui.stage));
  const screen = useFocusWithStage(stage);
  const Screen = SCREENS[stage];
  return (
    <div ref={screen} tabIndex={-1} className={styles.screen}>
      <Suspense>
        <ScreenGuard key={stage} part="Αυτό το στάδιο">
          <Screen />
        </ScreenGuard>
      </Suspense>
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
