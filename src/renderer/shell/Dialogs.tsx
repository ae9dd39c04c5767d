/*
 * Draws the dialogs that the store's flags, the guide and the account's terms call for. `loaded`
 * wraps each one in its own guard and its own Suspense, with its code fetched on first use.
 * Closing goes back through the store: `onClose` clears the flag, the next render leaves the
 * dialog out, and its guard goes with it. A dialog that throws takes the same way out, with a
 * message in the error line.
 */
import { Component, type ComponentType, lazy, type ReactNode, Suspense } from "react";
import { messageOf } from "../../shared/text/messageOf";
import { takeTerms, useAccount } from "../account/account";
import { store, useStore } from "../store/store";
import { useGuideShown } from "./useStartUp";

/** Loaded when it is first shown. Each waits alone: one that is still loading hides no other. */
function loaded<Props extends object>(load: () => Promise<ComponentType<Props>>) {
  // `lazy` wants a module with a default export, while `load` gives the bare component.
  const Loaded = lazy(async () => ({ default: await load() }));
  return (props: Props & { onClose?(): void }) => (
    <DialogGuard onBroken={props.onClose}>
      <Suspense>
        <Loaded {...props} />
      </Suspense>
    </DialogGuard>
  );
}

interface GuardProps {
  /** It counts as closed: its button opens it anew. */
  onBroken?(): void;
  children: ReactNode;
}

/** A fault in a dialog leaves the window, and with it the project, at hand. */
class DialogGuard extends Component<GuardProps, { isBroken: boolean }> {
  /**
   * Nothing sets this back to false. A dialog can be shown again because closing unmounts the
   * guard, and opening mounts a new one.
   */
  override state = { isBroken: false };

  static getDerivedStateFromError = () => ({ isBroken: true });

  override componentDidCatch(error: unknown) {
    // This runs the dialog's own `onClose`, where it was given one.
    this.props.onBroken?.();
    store().setError(`Ο διάλογος δεν μπορεί να εμφανιστεί: ${messageOf(error)}`);
  }

  override render() {
    return this.state.isBroken ? null : this.props.children;
  }
}

/**
 * These are made once, outside any component: made during a render, each would be a new component
 * type, and React would mount the dialog anew and lose its state.
 */
const HistoryDialog = loaded(async () => (await import("../projects/HistoryDialog")).HistoryDialog);
const TermsDialog = loaded(async () => (await import("../terms/TermsDialog")).TermsDialog);
const TermsGate = loaded(async () => (await import("../terms/TermsGate")).TermsGate);
const HelpDialog = loaded(async () => (await import("../guide/HelpDialog")).HelpDialog);
const OnboardingDialog = loaded(async () => (await import("../guide/OnboardingDialog")).OnboardingDialog);
const SettingsDialog = loaded(async () => (await import("../settings/SettingsDialog")).SettingsDialog);

interface DialogsProps {
  guide: { choice: string | undefined; readAgain(): void };
}

/** Everything that may lie over the window; the last one opened lies on top. */
export function Dialogs({ guide }: DialogsProps) {
  const { openSettings, openHelp, openGuide, openHistory, openTerms } = store();
  const settingsOpen = useStore(({ ui }) => ui.settingsOpen);
  const helpOpen = useStore(({ ui }) => ui.helpOpen);
  const historyOpen = useStore(({ ui }) => ui.historyOpen);
  const termsOpen = useStore(({ ui }) => ui.termsOpen);
  const guideShown = useGuideShown();
  // While the terms aren't known there is no gate; it needs terms that are there and not accepted.
  const terms = useAccount((account) => account.terms);
  const closeGuide = () => {
    openGuide(false);
    guide.readAgain();
  };
  return (
    <>
      {settingsOpen && <SettingsDialog onClose={() => openSettings(false)} />}
      {helpOpen && <HelpDialog onClose={() => openHelp(false)} />}
      {guideShown && <OnboardingDialog startupPref={guide.choice} onClose={closeGuide} />}
      {historyOpen && <HistoryDialog onClose={() => openHistory(false)} />}
      {termsOpen && <TermsDialog status={terms} onClose={() => openTerms(false)} />}
      {terms && !terms.accepted && <TermsGate status={terms} onAccepted={takeTerms} />}
    </>
  );
}
