/*
 * Offers the run that fits the model's heights to the elevation drawings, and reports what such a
 * run has changed. The button reads the pictures and settings at render time, starts the run and
 * shows the last line of its log. The outcome reaches the note through the project's fit record,
 * not through the button. From the note the corrections can be removed again, after a question.
 */
import { useEffect, useState } from "react";
import { counted } from "../../../shared/text/counted";
import { AiButton } from "../../account/AiButton";
import { estimateFitRun, fitPicturesNow } from "../../ai/elevationFit/fitSheets";
import { clearElevationFit, runElevationFit } from "../../ai/elevationFit/runElevationFit";
import { Button } from "../../components/Button";
import { Dialog } from "../../components/Dialog";
import { LinkButton } from "../../components/LinkButton";
import { useFolder } from "../../drawings/folderImport";
import { fitSettingsNow, loadFitSettings } from "../../settings/fitSettings";
import { usePreferences } from "../../settings/preferences";
import { store, useStore } from "../../store/store";
import styles from "./ElevationFit.module.css";

/** Corrects the heights of a drawn model by its elevation drawings. */
export function FitButton() {
  // What it says follows from these.
  useFolder(({ items }) => items);
  // The values returned by these hooks are dropped. They are called for the render they cause,
  // because the pictures and settings below are fetched by plain calls during render.
  useStore(({ project }) => project.fit?.sheets);
  usePreferences(({ prefs }) => prefs);
  // Asks for the settings once, when the button is mounted. Nothing waits for the promise, so the
  // first render uses whatever fitSettingsNow gives at that moment.
  useEffect(() => {
    void loadFitSettings();
  }, []);
  // With no elevations the button is disabled and its title tells how to load them; otherwise the
  // title names their number, the model, the effort and the most rounds.
  const { elevations } = fitPicturesNow();
  const { model, effort, rounds } = fitSettingsNow();
  return (
    <AiButton
      icon="📐"
      disabled={elevations === 0}
      title={
        elevations > 0
          ? `Το Claude συγκρίνει τις ${elevations} όψεις του φακέλου με τις όψεις του μοντέλου (στην ίδια κλίμακα) και διορθώνει στάθμες ορόφων, ποδιές/ανώφλια, ύψη τοίχων, στέγη και ανοίγματα που λείπουν. Έως ${rounds} γύροι (${model}, effort ${effort}).`
          : "Χρειάζονται οι όψεις του έργου σε DXF / DWG: άνοιξέ τες μαζί με τις κατόψεις στην «3D κάτοψη»."
      }
      estimate={() => estimateFitRun()}
      action={fit}
    >
      Προσαρμογή στις όψεις
    </AiButton>
  );
}

/**
 * The last log line sums up the run for the toast, and an empty log falls back to a general
 * sentence. An error isn't caught here, so it passes to the caller and no toast appears.
 */
async function fit(): Promise<void> {
  const log = await runElevationFit();
  store().toast(log.at(-1) ?? "Η προσαρμογή ολοκληρώθηκε.");
}

/** What the elevations have changed, and the way back from it. */
export function FitNote() {
  // The record can exist without a finished round, since it also holds the sheets that FitButton
  // watches. Testing for its presence alone would show a note about zero rounds.
  const fit = useStore(({ project }) => project.fit);
  const [isAsking, ask] = useState(false);
  if (!fit || fit.rounds === 0) return null;
  // A record that names no model gets a general name, so the sentence in the note still reads
  // whole.
  const { rounds, model = "Claude", openings, added, removed, walls } = fit;
  const close = () => ask(false);
  return (
    <section className={styles.note}>
      <p>
        📐 <strong>Προσαρμοσμένο στις όψεις</strong> ({counted(rounds, "γύρος", "γύροι")}, {model}): {openings.length}{" "}
        ποδιές/ανώφλια, {added.length} ανοίγματα προστέθηκαν, {removed.length} αφαιρέθηκαν, {walls.length} ύψη τοίχων.
        Οι στάθμες ορόφων και η στέγη γράφτηκαν στις Παραμέτρους. Οι διορθώσεις εφαρμόζονται σε κάθε ανακατασκευή.{" "}
        <LinkButton onClick={() => ask(true)}>αφαίρεση</LinkButton>
      </p>
      {isAsking && (
        <Dialog
          title="Προσαρμογή στις όψεις"
          onClose={close}
          footer={
            <>
              <Button onClick={close}>Άκυρο</Button>
              <Button
                tone="primary"
                onClick={() => {
                  // The dialog is closed as well as the corrections cleared, because isAsking
                  // outlives a render that returns null. Left true, it would open the dialog again
                  // as soon as a later fit brought the note back.
                  close();
                  clearElevationFit();
                }}
              >
                Αφαίρεση
              </Button>
            </>
          }
        >
          Να αφαιρεθούν οι διορθώσεις ανοιγμάτων και τοίχων από τις όψεις; (Οι στάθμες ορόφων και η στέγη μένουν στις
          Παραμέτρους· τα σχέδια των όψεων κρατιούνται για νέα προσαρμογή.)
        </Dialog>
      )}
    </section>
  );
}
