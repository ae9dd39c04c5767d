/*
 * Brings together the project's satellite picture, photographs and point, and decides which boxes
 * and buttons can work with them. Project data comes from the store; only the zoom is local state,
 * shared by the point box, the satellite purchase and the map link. The place worked out from
 * params, survey and model feeds those same three. Alignment and ViewCrop appear only when there
 * are both a satellite picture and a model, since they lay one against the other.
 */
import { useMemo, useState } from "react";
import { isDefaultPlace, projectLatLon, siteContextSummary } from "../../shared/site/imagery";
import { AiButton } from "../account/AiButton";
import { Cost } from "../account/Cost";
import { Button } from "../components/Button";
import { Card } from "../components/Card";
import { Check, Select } from "../components/controls";
import { useIsBusy, useStore } from "../store/store";
import { Alignment } from "./Alignment";
import { analyseSite, estimateAnalysis } from "./analyseSite";
import { MAP_COST } from "./mapCost";
import { openMap, openPortal, PORTAL } from "./mapPages";
import { PointBox } from "./PointBox";
import styles from "./SiteContextPanel.module.css";
import { SitePhotos } from "./SitePhotos";
import { buySatellite, changeImagery, importSatellite } from "./siteImagery";
import { useSatelliteAvailable } from "./useSatelliteAvailable";
import { ViewCrop } from "./ViewCrop";

/**
 * Each step of zoom halves the width covered: 380, 190, 95 m. The values are strings for the
 * select, and Number(zoom) converts them where they are used. The zoom state takes its type from
 * this list, so a value outside it doesn't compile.
 */
const ZOOMS = [
  ["18", "zoom 18 (≈380 m)"],
  ["19", "zoom 19 (≈190 m)"],
  ["20", "zoom 20 (≈95 m)"],
] as const;

/**
 * Built once and reused, since creating a formatter costs far more than formatting with it. No
 * time zone is given, so times appear in that of the machine.
 */
const WHEN = new Intl.DateTimeFormat("el-GR", {
  day: "2-digit",
  month: "2-digit",
  hour: "2-digit",
  minute: "2-digit",
});

/** The building's real surroundings without a survey: a point on the map, a picture from above, photographs. */
export function SiteContextPanel() {
  const imagery = useStore(({ project }) => project.ai.site);
  const bim = useStore(({ project }) => project.bim);
  const params = useStore(({ project }) => project.params);
  const survey = useStore(({ project }) => project.site);
  const isBusy = useIsBusy();
  const availability = useSatelliteAvailable();
  const [zoom, setZoom] = useState<(typeof ZOOMS)[number][0]>("19");

  // A project without imagery gives no satellite, no point and an empty photo list, so the code
  // below needs no separate case for it.
  const { satellite, photos = [], point } = imagery ?? {};
  // Recomputed only when one of its three sources changes. It can come out empty, which is why the
  // buttons that need a place are disabled then and their handlers test it again.
  const place = useMemo(() => projectLatLon(params, survey, bim), [params, survey, bim]);
  // All three conditions are needed: the place comes from the params, no point was given, and the
  // coordinates are the preset ones. A user who really builds at the preset place can thus give it
  // as a point and is no longer held back.
  const isDefault = place?.source === "params" && !point && isDefaultPlace(place);
  // Compared with false so that an availability that isn't known yet doesn't count as a refusal.
  // Being a const, it also narrows the type, so the message can be read wherever it is true.
  const isRefused = availability?.ok === false;
  // The needs differ from button to button: buying a picture takes a model and a place that isn't
  // the preset, importing one takes just the model, and the map link just a place. The analysis
  // wants a model and at least one picture, from above or from the ground. The check box for
  // references compares with false, so a project that never set it counts as switched on.
  return (
    <>
      <div className={styles.title}>
        <h3>🛰 Πραγματικός περιβάλλων χώρος — δορυφορική & φωτογραφίες</h3>
        <p>{siteContextSummary(imagery)}</p>
      </div>
      {!satellite && (
        <p className={styles.text}>
          Η δορυφορική εικόνα τοποθετείται πάνω στο αποτύπωμα του κτιρίου· από αυτήν και τις φωτογραφίες το Claude
          συμπληρώνει τον πίνακα περιβάλλοντος, και για <strong>κάθε θέα</strong> (εξωτερική ή μέσα από τα παράθυρα ενός
          χώρου) στέλνεται ως αναφορά το κομμάτι της εικόνας προς την κατεύθυνση που κοιτά η κάμερα — ώστε το φόντο να
          είναι οι πραγματικοί γείτονες/δρόμοι/βλάστηση, όχι «κήπος παντού».
        </p>
      )}
      <PointBox
        point={point}
        place={place}
        isDefault={isDefault}
        zoom={Number(zoom)}
        refusal={isRefused ? availability.message : null}
      />
      <Card className={styles.card}>
        <div className={styles.line}>
          <Select
            className={styles.zoom}
            aria-label="Zoom"
            title="Zoom: 18 ≈ 380 m πλάτος, 19 ≈ 190 m, 20 ≈ 95 m"
            value={zoom}
            options={ZOOMS}
            onChange={(chosen) => setZoom(chosen)}
          />
          <Button
            disabled={!place || !bim || isBusy || isRefused || isDefault}
            title={isDefault ? "Όρισε πρώτα το σημείο του οικοπέδου" : availability?.message}
            onClick={() => place && buySatellite(place, Number(zoom))}
          >
            📡 Google Maps δορυφορική <Cost estimate={MAP_COST} />
          </Button>
        </div>
        <div className={styles.line}>
          <Button
            small
            disabled={!bim || isBusy}
            title="Screenshot από Google Maps/Earth ή ορθοφωτογραφία Κτηματολογίου — βοράς πάνω"
            onClick={importSatellite}
          >
            📂 Εικόνα από αρχείο…
          </Button>
          <Button
            small
            disabled={!place}
            title="Ανοίγει το Google Maps (δορυφορική) στη θέση — για screenshot ή έλεγχο"
            onClick={() => place && openMap(place, Number(zoom))}
          >
            🌐 Google Maps
          </Button>
          <Button
            small
            title={`Ορθοφωτογραφίες Κτηματολογίου (${PORTAL}) — screenshot, μετά «Εικόνα από αρχείο»`}
            onClick={openPortal}
          >
            🗺 Κτηματολόγιο
          </Button>
        </div>
        {isRefused && <p className={styles.faint}>{availability.message}</p>}
        {satellite && bim && <Alignment satellite={satellite} bim={bim} />}
      </Card>
      <SitePhotos photos={photos} />
      <div className={styles.line}>
        <AiButton
          icon="🛰"
          title="Το Claude διαβάζει τη δορυφορική (με το αποτύπωμα, τον βορρά και την κλίμακα) και τις φωτογραφίες και συμπληρώνει τον πίνακα περιβάλλοντος ανά προσανατολισμό"
          disabled={!bim || (!satellite && photos.length === 0)}
          estimate={() => estimateAnalysis(Boolean(satellite), photos)}
          action={analyseSite}
        >
          Ανάλυση περιβάλλοντος από Claude
        </AiButton>
        {imagery?.analysedAt && (
          <span className={styles.faint}>ανάλυση {WHEN.format(new Date(imagery.analysedAt))}</span>
        )}
      </div>
      <Check
        checked={imagery?.useAsReferences !== false}
        onChange={(checked) => changeImagery({ useAsReferences: checked })}
        title="Σε κάθε prompt και κάθε εικόνα στέλνεται το κομμάτι της δορυφορικής προς την κατεύθυνση της θέας + οι ταιριαστές φωτογραφίες"
      >
        χρήση ως αναφορές σε κάθε θέα (+1–2 εικόνες εισόδου)
      </Check>
      {satellite && bim && <ViewCrop satellite={satellite} bim={bim} />}
    </>
  );
}
