/*
 * Shows the settings as one long page of sections, beside a list that leads through it. The Claude
 * models and the 3D engine are gathered in `draft` and reach the host only through `save`;
 * sections such as the DWG one store their own choices at once. Opening the dialog reads the
 * preferences and the account anew, and a login or logout does so again, together with the image
 * settings. Failures share one place in the footer, where they take that of the usual note.
 */
import { type ReactNode, useEffect, useRef, useState } from "react";
import type { TestResult } from "../../shared/channels/records";
import { messageOf } from "../../shared/text/messageOf";
import { type AiChoices, noteChoices, reloadAccount, useAccount } from "../account/account";
import { Busy } from "../components/Busy";
import { Button } from "../components/Button";
import { Modal } from "../components/Modal";
import { LibraryPanel } from "../library/LibraryPanel";
import { AccountCard } from "./AccountCard";
import { DwgSection } from "./DwgSection";
import { EngineSection } from "./EngineSection";
import { FitSection } from "./FitSection";
import { ImageSection } from "./ImageSection";
import { Choice, Lines, Note } from "./Lines";
import { LoginForm } from "./LoginForm";
import { MODELS, modelChoices } from "./models";
import { OfficeSection } from "./OfficeSection";
import { PromotionSection } from "./PromotionSection";
import { readPreferences, usePreferences } from "./preferences";
import { SatelliteSection } from "./SatelliteSection";
import { SectionList } from "./SectionList";
import styles from "./Settings.module.css";
import { TermsSection } from "./TermsSection";
import { useImageSettings } from "./useImageSettings";

/** What only "Αποθήκευση" stores; absent while the user hasn't touched it. */
type Draft = Partial<AiChoices>;

/**
 * Fills the controls while the account's settings are unknown. They are disabled for that time, so
 * nothing can be drafted from these values.
 */
const USUAL: AiChoices = { model: MODELS[0][0], interpretModel: MODELS[0][0], engine: "webgl" };

/** The account, and every choice that isn't a project's. */
export function SettingsDialog({ onClose }: { onClose(): void }) {
  const settings = useAccount((account) => account.settings);
  const [draft, setDraft] = useState<Draft>({});
  const [failure, setFailure] = useState<string | null>(null);
  const [test, setTest] = useState<TestResult | null>(null);
  const isAsking = useOpening();
  const [images, readImages, changeImages] = useImageSettings(setFailure);
  const unstored = usePreferences((state) => state.failure);
  // The dialog's own failure goes first; one from storing a preference shows only when there is no
  // other.
  const notStored = failure ?? unstored;
  // `SectionList` finds the sections among this element's direct children and listens to its
  // scrolling, so a wrapper around them would leave the list empty.
  const page = useRef<HTMLDivElement>(null);

  // Settings that are not known yet count as not connected.
  const connected = settings?.account.connected ?? false;
  const accountChanged = async () => {
    // The result was that of the account as it was before.
    setTest(null);
    // One failed read must not stop the others. Nor does it reject, which matters to the login
    // form: it waits for this, and would report a login that worked as a failure.
    await Promise.allSettled([reloadAccount(), readImages(), readPreferences()]);
  };
  // Merged into the latest draft, so choosing an engine keeps a model that was chosen just before.
  const change = (patch: Draft) => setDraft((before) => ({ ...before, ...patch }));
  // The later ones win. With a draft of only { engine: "webgpu" }, both models still come from the
  // settings, and from `USUAL` only while there are none.
  const { model, interpretModel, engine } = { ...USUAL, ...settings, ...draft };

  const save = async () => {
    setFailure(null);
    try {
      // The host takes both models in one call, so a change to either sends both, the untouched
      // one as it is shown. A draft with only the engine skips the call.
      if (draft.model || draft.interpretModel) {
        await window.tirva.claude.setModels(model, interpretModel);
      }
      if (draft.engine) await window.tirva.claude.setEngine(draft.engine);
    } catch (error) {
      setFailure(messageOf(error));
      // The dialog stays open and the draft is kept, so the user can try again or close without
      // saving.
      return;
    }
    // Reached only when the host has taken every change. With an empty draft there is nothing to
    // note, and saving merely closes the dialog.
    if (Object.keys(draft).length > 0) noteChoices({ model, interpretModel, engine });
    onClose();
  };

  return (
    <Modal label="Ρυθμίσεις" className={styles.dialog} onClose={onClose}>
      <SectionList page={page} />
      <div ref={page} className={styles.page} tabIndex={-1} data-first={connected || undefined}>
        <Section name="Λογαριασμός" title="Λογαριασμός trelvix — σύνδεση AI">
          <p className={styles.muted}>
            Όλη η χρήση AI (Claude, εικόνες OpenAI, δορυφορική εικόνα) γίνεται{" "}
            <strong>αποκλειστικά μέσω του λογαριασμού σου στο trelvix</strong> με προπληρωμένα credits — χωρίς API
            κλειδιά, χωρίς λογαριασμούς Anthropic/OpenAI. Κάθε ενέργεια δείχνει το κόστος της πριν εκτελεστεί.
            {!connected && " Η 3D κάτοψη, το κτίριο, ο φωτορεαλισμός και οι εξαγωγές δουλεύουν και χωρίς λογαριασμό."}
          </p>
          {settings && connected ? (
            <AccountCard account={settings.account} test={test} onTested={setTest} onLoggedOut={accountChanged} />
          ) : isAsking && !settings ? (
            <Busy>Έλεγχος λογαριασμού…</Busy>
          ) : (
            <LoginForm onLoggedIn={accountChanged} />
          )}
        </Section>
        <Section name="Μοντέλα">
          <Lines>
            <Choice
              label="Συνομιλία / art direction / αξιολόγηση"
              value={model}
              options={modelChoices(model)}
              disabled={!settings}
              onChange={(chosen) => change({ model: chosen })}
            />
            <Choice
              label="Ερμηνεία κάτοψης (vision)"
              value={interpretModel}
              options={modelChoices(interpretModel)}
              disabled={!settings}
              onChange={(chosen) => change({ interpretModel: chosen })}
            />
          </Lines>
          {test?.models && <Note>Διαθέσιμα στον λογαριασμό: {test.models.join(", ")}</Note>}
        </Section>
        <Section name="Όψεις & τομές" title="📐 Προσαρμογή στις όψεις & τομές">
          <FitSection />
        </Section>
        <Section name="AI εικόνα" title="AI εικόνα — μηχανή δημιουργίας εικόνας">
          <ImageSection settings={images} onChange={changeImages} />
        </Section>
        <Section name="Δορυφορική εικόνα" title="Δορυφορική εικόνα (Google Maps)">
          <SatelliteSection />
        </Section>
        <Section name="Βιβλιοθήκη" title="Βιβλιοθήκη (υλικά PBR · ουρανοί HDRI · 3D μοντέλα — CC0)">
          <LibraryPanel />
        </Section>
        <Section name="Απόδοση 3D" title="Μηχανή απόδοσης 3D">
          <EngineSection engine={engine} disabled={!settings} onChange={(chosen) => change({ engine: chosen })} />
        </Section>
        <Section name="Γραφείο" title="Γραφείο (για PDF παρουσίασης)">
          <OfficeSection />
        </Section>
        <Section name="trelvix">
          <PromotionSection />
        </Section>
        <Section name="DWG">
          <DwgSection />
        </Section>
        <Section name="Όροι χρήσης">
          <TermsSection />
        </Section>
      </div>
      <footer className={styles.foot}>
        {notStored ? (
          <p role="alert" className={styles.failed}>
            {notStored}
          </p>
        ) : (
          <Note>Τα μοντέλα Claude και η μηχανή 3D αλλάζουν με την «Αποθήκευση»· όλα τα άλλα αμέσως.</Note>
        )}
        <Button onClick={onClose}>Κλείσιμο</Button>
        {/* Without an account the login is the step that leads on. */}
        <Button tone={connected ? "primary" : "plain"} onClick={save}>
          Αποθήκευση
        </Button>
      </footer>
    </Modal>
  );
}

/** Asks for everything that may have changed since the last time; whether the account's answer is still on its way. */
function useOpening(): boolean {
  // True from the first render, so that while no settings are known the wait is shown and not, for
  // a moment, the login form.
  const [isAsking, setAsking] = useState(true);
  useEffect(() => {
    // A failure left from an earlier opening would otherwise show in the footer straight away.
    usePreferences.setState({ failure: null });
    // Not waited for: only the account's answer decides when the wait ends.
    readPreferences();
    // A failed reload ends the wait too. If there are still no settings, the login form then takes
    // its place.
    reloadAccount()
      .catch(() => undefined)
      .finally(() => setAsking(false));
  }, []);
  return isAsking;
}

/**
 * `name` is what the list at the side shows, read from `data-name`, and also the heading when no
 * longer `title` is given. The list uses the names as keys, so no two sections may share one.
 */
const Section = ({ name, title = name, children }: { name: string; title?: string; children: ReactNode }) => (
  <section data-name={name}>
    <h2>{title}</h2>
    {children}
  </section>
);
