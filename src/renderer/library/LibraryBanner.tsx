import { useState } from "react";
import type { FetchProgress } from "../../shared/channels/library";
import { Button } from "../components/Button";
import { useAnswer } from "../components/useAnswer";
import { countText, DownloadProgress } from "./DownloadProgress";
import styles from "./LibraryBanner.module.css";
import { LibraryDownloadDialog } from "./LibraryDownloadDialog";
import { libraryMissing, useLibraryState } from "./libraryStatus";

/** In a narrow column. */
const SHORT_PHASES: Partial<Record<FetchProgress["phase"], string>> = {
  materials: "υλικά",
  hdri: "ουρανοί",
  models: "μοντέλα",
};

/** Offers the library where it is missed, until the user has it or wants to hear no more of it. */
export function LibraryBanner() {
  const state = useLibraryState();
  const [isOpen, setOpen] = useState(false);
  const [isPutAway, putAway] = useState(false);
  const wasHidden = useAnswer<boolean | null>(readHidden, null);
  const { summary, status } = state;
  if (wasHidden === null || !summary) return null;

  const hide = () => {
    putAway(true);
    window.tirva.prefs.set({ libraryBannerHidden: "1" }).catch(() => undefined);
  };
  const isOffered = libraryMissing(state) && !wasHidden && !isPutAway;
  return (
    <>
      {status?.running ? (
        <Running progress={status.progress} onOpen={() => setOpen(true)} />
      ) : (
        isOffered && <Offer onOpen={() => setOpen(true)} onHide={hide} />
      )}
      {isOpen && <LibraryDownloadDialog onClose={() => setOpen(false)} />}
    </>
  );
}

const readHidden = (): Promise<boolean> =>
  window.tirva.prefs.get().then(
    ({ libraryBannerHidden }) => libraryBannerHidden === "1",
    () => false,
  );

const Running = ({ progress, onOpen }: { progress: FetchProgress | null; onOpen(): void }) => (
  <div className={styles.banner}>
    <DownloadProgress
      progress={progress}
      action={
        <Button small onClick={onOpen}>
          λεπτομέρειες
        </Button>
      }
    >
      Λήψη βιβλιοθήκης: {(progress && SHORT_PHASES[progress.phase]) ?? "κατάλογος"}
      {countText(progress)}
    </DownloadProgress>
  </div>
);

const Offer = ({ onOpen, onHide }: { onOpen(): void; onHide(): void }) => (
  <section className={styles.banner}>
    <strong>📚 Βιβλιοθήκη υλικών, ουρανών HDRI & 3D μοντέλων — προαιρετική λήψη</strong>
    <p>
      Δεν περιλαμβάνεται στην εγκατάσταση. Με τη βιβλιοθήκη το Claude ντύνει το κτίριο με{" "}
      <strong>πραγματικά σκαναρισμένα υλικά</strong> (CC0), οι θέες φωτίζονται από πραγματικούς ουρανούς και τα έπιπλα
      της κάτοψης γίνονται πραγματικά 3D μοντέλα. Βασική επιλογή ≈ 2 GB · ολόκληρη ≈ 16 GB (1K) ή ≈ 40 GB (2K) —
      κατεβαίνει στο παρασκήνιο και συνεχίζει αν διακοπεί.
    </p>
    <div className={styles.actions}>
      <Button tone="primary" small onClick={onOpen}>
        ⬇ Λήψη βιβλιοθήκης…
      </Button>
      <Button
        small
        title="Δεν θα ξαναεμφανιστεί εδώ· η λήψη μένει διαθέσιμη στις Ρυθμίσεις → Βιβλιοθήκη"
        onClick={onHide}
      >
        Απόκρυψη
      </Button>
    </div>
  </section>
);
