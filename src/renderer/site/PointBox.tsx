/*
 * Lets the user say where the building stands, either as one text that parsePointInput understands
 * or as a pair of Greek Grid coordinates. The text goes to setPoint together with the zoom, while
 * the pair is converted here and written straight into the project's params. The box also shows
 * the place that the parent worked out, where it came from, and the estimated cost of the main
 * button.
 */
import { type ReactNode, useState } from "react";
import { round } from "../../shared/geometry/vector";
import { egsa87ToWgs84, type LatLon } from "../../shared/site/greekGrid";
import type { projectLatLon } from "../../shared/site/imagery";
import { parsePointInput, type SitePoint } from "../../shared/site/pointInput";
import type { SitePhoto } from "../../shared/site/sitePhotos";
import { useHasKey } from "../account/account";
import { Cost } from "../account/Cost";
import { addEstimates, useEstimate } from "../account/estimates";
import { Badge } from "../components/Badge";
import { Button } from "../components/Button";
import card from "../components/Card.module.css";
import { classes } from "../components/classes";
import { TextField } from "../components/controls";
import { store, useIsBusy, useStore } from "../store/store";
import { estimateAnalysis } from "./analyseSite";
import { MAP_COST } from "./mapCost";
import styles from "./SiteContextPanel.module.css";
import { setPoint } from "./siteImagery";

interface PointBoxProps {
  point: SitePoint | undefined;
  /**
   * Has no value when no position can be worked out; the position line then shows UNKNOWN.
   */
  place: ReturnType<typeof projectLatLon>;
  isDefault: boolean;
  zoom: number;
  /** Why no satellite image can be had. */
  refusal: string | null;
}

/**
 * One shared array for projects without photos. A literal in the selector would be a new reference
 * on each read, so the selection would look changed every time.
 */
const NO_PHOTOS: readonly SitePhoto[] = [];

const POINT_TITLE =
  "Ορίζει τη θέση, κατεβάζει τη δορυφορική (Google) και το Claude διαβάζει τον περιβάλλοντα χώρο ανά προσανατολισμό";

/**
 * Keyed by the source of a point, so a new kind of source needs its caption here before the badge
 * can name it.
 */
const SOURCES = { egsa87: "ΕΓΣΑ87", url: "σύνδεσμος Google Maps", latlon: "lat/lon" };

/**
 * Five decimals of latitude are about 1.1 m on the ground, six about 0.11 m.
 */
const written = ({ lat, lon }: LatLon, digits = 5) => `${lat.toFixed(digits)}, ${lon.toFixed(digits)}`;

/** Where the building stands on the earth. Folds once the user has said it. */
export function PointBox({ point, place, isDefault, zoom, refusal }: PointBoxProps) {
  const hasModel = useStore(({ project }) => project.bim !== null);
  const isBusy = useIsBusy();
  const [text, setText] = useState("");
  // Parsed on every render, so the button and the preview beside it follow the typing. The raw
  // text, not this result, is what goes to setPoint.
  const found = parsePointInput(text);
  const hasKey = useHasKey();
  const photos = useStore(({ project }) => project.ai.site?.photos ?? NO_PHOTOS);
  // The picture is there by the time it is read.
  const analysis = useEstimate(() => estimateAnalysis(true, photos));
  // Without a key the analysis is left out of the price and only the map cost is shown. The
  // estimate above is still requested either way, because a hook can't be called conditionally.
  const cost = hasKey ? addEstimates(MAP_COST, analysis) : MAP_COST;
  // The details element opens or folds when point appears or goes away. In between, the user's own
  // folding stays, because React doesn't write an attribute whose value hasn't changed.
  return (
    <details className={classes(card.card, styles.point, point && styles.set)} open={!point}>
      <summary>
        <h3>📍 Σημείο αντί για τοπογραφικό</h3>
        {point && (
          <Badge tone="good">
            ορίστηκε {written(point)} ({SOURCES[point.source]})
          </Badge>
        )}
      </summary>
      {!point && (
        <p className={styles.text}>
          δεν χρειάζεται τοπογραφικό: ένα σημείο φτάνει για τη δορυφορική και τον περιβάλλοντα χώρο
        </p>
      )}
      <TextField
        aria-label="Σημείο"
        placeholder="37.98376, 23.72754  ·  ή σύνδεσμος Google Maps  ·  ή ΕΓΣΑ87: 476543 4203210"
        title="Δεξί κλικ στο Google Maps πάνω στο οικόπεδο → αντιγραφή συντεταγμένων → επικόλληση εδώ"
        value={text}
        onChange={(event) => setText(event.target.value)}
        onKeyDown={(event) => event.key === "Enter" && text.trim() && setPoint(text, zoom)}
      />
      <div className={styles.line}>
        <Button
          disabled={!found || !hasModel || isBusy || refusal !== null}
          title={refusal ?? POINT_TITLE}
          onClick={() => setPoint(text, zoom)}
        >
          📍 Σημείο → δορυφορική → περιβάλλον <Cost estimate={cost} />
        </Button>
        {found && <span className={styles.found}>→ {written(found)}</span>}
      </div>
      {!point && (
        <p className={styles.faint}>
          Πώς: άνοιξε το Google Maps, δεξί κλικ πάνω στο οικόπεδο, κλικ στις συντεταγμένες (αντιγράφονται), επικόλληση
          εδώ. Το αποτύπωμα του κτιρίου μπαίνει στο σημείο· σύρε το μετά για ακρίβεια και όρισε τον βορρά της κάτοψης
          στις Παραμέτρους.
        </p>
      )}
      <hr />
      <p className={styles.text}>
        Θέση: {place ? `${written(place, 6)} (${originOf(place.source, point)})` : UNKNOWN}{" "}
        {isDefault && (
          <Badge
            tone="warn"
            title="Η θέση είναι η προεπιλογή (κέντρο Αθήνας) — όρισε το πραγματικό σημείο πριν κατεβάσεις δορυφορική"
          >
            ⚠ προεπιλογή — δώσε σημείο
          </Badge>
        )}
      </p>
      <GridFields />
    </details>
  );
}

const UNKNOWN = "άγνωστη — δώσε σημείο παραπάνω (ή ΕΓΣΑ87 / lat-lon στις Παραμέτρους → Τοποθεσία)";

/**
 * The survey is tested first, so it is named even when a point exists. A place from the params can
 * have been typed there or have come from a point, and only the presence of the point tells the
 * two apart.
 */
function originOf(source: "params" | "egsa87", point: SitePoint | undefined): string {
  if (source === "egsa87") return "από τοπογραφικό ΕΓΣΑ87";
  return point ? "από το σημείο" : "από τις Παραμέτρους";
}

/** The place by its coordinates in the Greek Grid, as a survey's table has them. Buys nothing. */
function GridFields(): ReactNode {
  const [easting, setEasting] = useState("");
  const [northing, setNorthing] = useState("");
  const place = () => {
    // Accepts a decimal comma: "476543,25" becomes 476543.25. Only the first comma is replaced, so
    // "476,543,25" gives NaN and is turned away by the next check.
    const [e, n] = [easting, northing].map((text) => Number(text.replace(",", ".")));
    // A blank field would pass this check, since Number("") is 0; the button stays disabled until
    // both fields hold something.
    if (!Number.isFinite(e) || !Number.isFinite(n)) return;
    const { lat, lon } = egsa87ToWgs84(e, n);
    const { updateParams, toast } = store();
    // Rounded to the same six decimals that the toast shows. The name is replaced together with
    // the coordinates, so the old place's name doesn't stay on the new position.
    updateParams({ location: { lat: round(lat, 6), lon: round(lon, 6), name: "Προσαρμοσμένη" } });
    toast(`Θέση: ${written({ lat, lon }, 6)}`);
  };
  return (
    <div className={styles.line}>
      <TextField
        className={styles.grow}
        aria-label="ΕΓΣΑ87 E"
        placeholder="ΕΓΣΑ87 E"
        value={easting}
        onChange={(event) => setEasting(event.target.value)}
      />
      <TextField
        className={styles.grow}
        aria-label="ΕΓΣΑ87 N"
        placeholder="ΕΓΣΑ87 N"
        value={northing}
        onChange={(event) => setNorthing(event.target.value)}
      />
      <Button
        disabled={!easting.trim() || !northing.trim()}
        title="Συντεταγμένες ΕΓΣΑ87 (π.χ. από το τοπογραφικό) → θέση του κτιρίου"
        onClick={place}
      >
        → θέση
      </Button>
    </div>
  );
}
