/*
 * Lets the user place the building on the survey by hand or have it placed automatically, and set
 * how the ground meets it. Values are read from the site passed in, and a field writes only its
 * own part back through `updateSite`. Between the rows stands a warning that compares the north
 * which follows from this placement with the one in the project's parameters; it changes neither.
 */
import { angDiff } from "../../shared/scene/compass";
import { northBySurvey } from "../../shared/site/imagery";
import type { ProjectSite } from "../../shared/site/types";
import { Button } from "../components/Button";
import { Select } from "../components/controls";
import { Field } from "../components/Field";
import { NumberField } from "../components/NumberField";
import { TargetSign } from "../components/TargetSign";
import { attempt } from "../store/attempt";
import { store, useStore } from "../store/store";
import styles from "./SitePanel.module.css";

/**
 * Pairs of stored value and label, in the order in which the list offers them.
 */
const METHODS = [
  ["tin", "TIN (Delaunay)"],
  ["idw", "IDW (ομαλή)"],
] as const;

/** Where the building stands on the survey, and how the ground runs up to it. */
export function SurveyPlacement({ site }: { site: ProjectSite }) {
  // A site without a stored method shows "tin"; nothing is written until the user picks one.
  // `groundLevel` may be null, which means automatic, so its field writes null when emptied, where
  // the other number fields write 0.
  const { anchor, rotationDeg, groundLevel, flattenMargin, terrainMethod = "tin" } = site;
  const { updateSite } = store();
  // The anchor is stored as a pair, so the field for X must hand back the present Y with its new
  // value, and the other way round.
  const [x, y] = anchor;
  return (
    <>
      <div className={styles.row}>
        <Field label="Anchor X">
          <Measure value={x} onChange={(value) => updateSite({ anchor: [value, y] })} />
        </Field>
        <Field label="Y">
          <Measure value={y} onChange={(value) => updateSite({ anchor: [x, value] })} />
        </Field>
        <Field label="Στροφή°" className={styles.narrow}>
          <Measure value={rotationDeg} step={0.5} onChange={(value) => updateSite({ rotationDeg: value })} />
        </Field>
        <Button
          title="Τοποθέτηση στο περίγραμμα κτιρίου του τοπογραφικού (ή στο κέντρο του οικοπέδου)"
          onClick={placeAnew}
        >
          <TargetSign /> Αυτόματη τοποθέτηση
        </Button>
      </div>
      <NorthCheck site={site} />
      <div className={styles.row}>
        <Field label="Στάθμη ±0.00 (απόλυτο υψόμετρο)" className={styles.wide}>
          <NumberField
            store="leaving"
            step={0.01}
            value={groundLevel}
            placeholder="αυτόματα"
            onChange={(value) => updateSite({ groundLevel: value })}
            empty={() => updateSite({ groundLevel: null })}
          />
        </Field>
        <Field label="Διαμόρφωση γύρω από το κτίριο (m)" className={styles.wide}>
          <Measure
            value={flattenMargin}
            step={0.5}
            min={0}
            onChange={(value) => updateSite({ flattenMargin: value })}
          />
        </Field>
        <Field
          label="Παρεμβολή"
          className={styles.method}
          title="TIN: τριγωνισμός Delaunay — ακολουθεί ακριβώς τις ισοϋψείς. IDW: εξομαλυμένη παρεμβολή αντίστροφης απόστασης."
        >
          <Select
            value={terrainMethod}
            options={METHODS}
            onChange={(method) => updateSite({ terrainMethod: method })}
          />
        </Field>
      </div>
      <p className={styles.help}>
        Το anchor είναι οι συντεταγμένες του τοπογραφικού (π.χ. ΕΓΣΑ87) που αντιστοιχούν στην αρχή (0,0) της κάτοψης· η
        στροφή ευθυγραμμίζει την κάτοψη με το οικόπεδο. Η στάθμη ±0.00 ορίζει το υψόμετρο του δαπέδου ισογείου
        (αυτόματα: έδαφος στο κέντρο + 0.30).
      </p>
    </>
  );
}

/** Degrees. The grid's own north is off by two at the borders of the country. */
const NORTH_TOLERANCE = 3;

/** A plan that was turned onto its plot has the sun of another house until its north is set, too. */
function NorthCheck({ site }: { site: ProjectSite }) {
  // Undefined as long as the project has no parameters; then there is nothing to compare with and
  // no warning.
  const set = useStore(({ project }) => project.params?.northAngleDeg);
  const north = northBySurvey(site);
  // The tolerance itself still passes: 10° by the survey against 13° in the parameters stays
  // silent, 14° gives the warning.
  if (set === undefined || north === null || angDiff(north, set) <= NORTH_TOLERANCE) return null;
  return (
    <p className={styles.warning}>
      ⚠ Κατά το τοπογραφικό ο βορράς της κάτοψης είναι {north}°, στις Παραμέτρους {set}°. Διόρθωσέ τον εκεί για σωστό
      ήλιο και προσανατολισμούς.
    </p>
  );
}

/**
 * What differs between the plain number fields. The step is 0.01 unless given; without `min` no
 * lower limit is passed on.
 */
interface MeasureProps {
  value: number;
  onChange(value: number): void;
  step?: number;
  min?: number;
}

/** Stored when it is whole: half a coordinate lies far from the survey. */
const Measure = ({ step = 0.01, ...rest }: MeasureProps) => (
  <NumberField store="leaving" step={step} empty={() => rest.value !== 0 && rest.onChange(0)} {...rest} />
);

/**
 * The text for the toast is what `autoAnchorSite` returns, so the store decides what the user is
 * told about where the building went. If it throws, `attempt` has the heading for the message.
 */
const placeAnew = () =>
  attempt("Η τοποθέτηση απέτυχε", async () => {
    const { autoAnchorSite, toast } = store();
    toast(autoAnchorSite());
  });
