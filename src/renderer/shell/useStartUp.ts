import { useEffect, useState } from "react";
import { greekNumber } from "../../shared/text/greekNumber";
import { readTerms, reloadAccount, useAccount, watchPurchases } from "../account/account";
import { startBilling, useBilling } from "../account/billingStore";
import { holdForAnswers } from "../account/paidAnswers";
import { provideLibrary } from "../library/libraryResolve";
import { followLibrary } from "../library/libraryStatus";
import { startAutosave } from "../projects/autosave";
import { store, useStore } from "../store/store";

/** Each answer of the host is applied alone, whenever it arrives; one that fails leaves its piece as it was. */
export function useStartUp() {
  const [version, setVersion] = useState("");
  const [wantsLogin, setWantsLogin] = useState(false);
  const guide = useGuideChoice();
  useEffect(() => {
    let shown = true;
    const apply = <Answer>(answer: Promise<Answer>, use: (value: Answer) => void) =>
      answer.then((value) => shown && use(value)).catch(() => undefined);

    readTerms();
    apply(reloadAccount(), ({ hasKey }) => setWantsLogin(!hasKey));
    apply(window.tirva.app.version(), setVersion);
    startBilling();
    const stopChargeNews = tellCharges();
    const stopPurchases = watchPurchases();
    const stopAutosave = startAutosave();
    const stopHolding = holdForAnswers();
    provideLibrary();
    const unfollowLibrary = followLibrary();
    return () => {
      shown = false;
      stopChargeNews();
      stopPurchases();
      stopAutosave();
      stopHolding();
      unfollowLibrary();
    };
  }, []);

  // At a first start the gate, the guide and the login all want to open, and their answers come in any order.
  const locked = useAccount((account) => account.locked);
  const guideShown = useGuideShown();
  const isTurn = wantsLogin && !locked && guide.isKnown && !guideShown;
  useEffect(() => {
    if (!isTurn) return;
    setWantsLogin(false);
    store().openSettings(true);
  }, [isTurn]);

  return { version, guide };
}

/** One that was asked for waits until the terms are accepted. */
export function useGuideShown(): boolean {
  const accepted = useAccount(({ terms }) => terms?.accepted ?? false);
  return useStore(({ ui }) => ui.guideOpen) && accepted;
}

/** Whether the guide opens by itself, as the user left it last. */
function useGuideChoice() {
  const [choice, setChoice] = useState<string | undefined>();
  const [isKnown, setKnown] = useState(false);
  const read = () =>
    window.tirva.prefs.get().then(({ onboarding }) => {
      setChoice(onboarding);
      return onboarding;
    });
  // biome-ignore lint/correctness/useExhaustiveDependencies: read at the start, and whenever the guide ends
  useEffect(() => {
    read()
      .then((onboarding) => onboarding !== "off" && store().openGuide(true))
      .catch(() => undefined)
      .finally(() => setKnown(true));
  }, []);
  return { choice, isKnown, readAgain: () => void read().catch(() => undefined) };
}

/** Says what each call has cost, as soon as the backend tells it. */
const tellCharges = (): (() => void) =>
  useBilling.subscribe(({ lastCharge }, before) => {
    if (!lastCharge || lastCharge === before.lastCharge) return;
    const { charged, balance } = lastCharge;
    store().toast(`Χρέωση ${greekNumber(charged)} cr. · υπόλοιπο ${greekNumber(balance)} cr.`);
  });
