/*
 * Shows the layers of a survey in a table where the user can correct what each one holds, and the
 * unit of the drawing below it. The rows come from the stored interpretation, while colour and
 * entity count are looked up by layer name in the drawing itself. Choices go straight to the
 * store, which rewrites the interpretation; the component keeps no copy and shows the change when
 * the new site arrives as its prop.
 */
import { useState } from "react";
import { type DrawingUnit, UNIT_TO_METERS } from "../../shared/dxf/units";
import { type ProjectSite, SITE_LAYER_ROLES, type SiteLayer, type SiteLayerRole } from "../../shared/site/types";
import { Button } from "../components/Button";
import { Select } from "../components/controls";
import { Swatch } from "../components/Swatch";
import { Table } from "../components/Table";
import { NameInDrawing } from "../drawings/NameInDrawing";
import { store } from "../store/store";
import styles from "./SitePanel.module.css";

const ROLE_LABEL: Readonly<Record<SiteLayerRole, string>> = {
  contour: "Ισοϋψείς",
  spot: "Υψόμετρα (σημεία)",
  boundary: "Όρια οικοπέδου",
  building: "Περίγραμμα κτιρίου",
  road: "Δρόμοι",
  tree: "Δέντρα",
  text: "Κείμενα/ετικέτες",
  ignore: "Αγνόηση",
};
const ROLES = SITE_LAYER_ROLES.map((role) => [role, ROLE_LABEL[role]] as const);

/**
 * These are offered for any survey. The unit in force is put before them and the Set drops the
 * repeat: "mm" gives mm, m, cm.
 */
const UNITS: readonly DrawingUnit[] = ["m", "cm", "mm"];

const SHORT_LIST = 14;
/** A layer that the user has set aside needs no more looking at; one that was only guessed at does. */
const isOpen = ({ role, confidence = 1 }: SiteLayer) => role !== "ignore" || confidence < 0.5;

/** What the survey's layers hold, and its unit, for the user to correct. */
export function SurveyLayers({ site: { dxf, interpretation } }: { site: ProjectSite }) {
  const [showsAll, setShowsAll] = useState(false);
  const { layers, units } = interpretation;
  // With 30 layers, 10 of them confidently ignored, 20 are open and 14 are shown. The button below
  // compares with the full list, so it also appears when only ignored layers are hidden.
  const rows = showsAll ? layers : layers.filter(isOpen).slice(0, SHORT_LIST);
  const drawn = new Map(dxf.layers.map((layer) => [layer.name, layer]));
  return (
    <div>
      <Table className={styles.layers} columns={["Layer", "Ρόλος", { number: "#", whole: "Οντότητες" }]}>
        {rows.map(({ name, role }) => (
          <tr key={name}>
            <td>
              <Swatch color={drawn.get(name)?.color ?? "#888"}>
                <NameInDrawing>{name}</NameInDrawing>
              </Swatch>
            </td>
            <td>
              <Select
                value={role}
                options={ROLES}
                onChange={(chosen) => setRole(name, chosen)}
                aria-label={`Ρόλος του ${name}`}
              />
            </td>
            <td className="number">{drawn.get(name)?.total}</td>
          </tr>
        ))}
      </Table>
      {rows.length < layers.length && (
        <div>
          <Button small onClick={() => setShowsAll(true)}>
            Όλα τα layers ({layers.length})
          </Button>
        </div>
      )}
      <div className={styles.units}>
        Μονάδες τοπογραφικού: {units.unit} (×{units.toMeters})
        <Select
          aria-label="Μονάδες τοπογραφικού"
          className={styles.unit}
          value={units.unit}
          // Feet and inches come from the drawing alone.
          options={[...new Set([units.unit, ...UNITS])].map((unit) => [unit, unit])}
          onChange={setUnit}
        />
      </div>
    </div>
  );
}

/**
 * The user's word counts as certain. A layer guessed as "ignore" at 0.3 is listed; choosing a role
 * sets 1, so one that is then ignored leaves the short list and the next open one moves up.
 */
function setRole(name: string, role: SiteLayerRole): void {
  store().updateSiteInterpretation((old) => ({
    ...old,
    layers: old.layers.map((layer) => (layer.name === name ? { ...layer, role, confidence: 1 } : layer)),
  }));
}

/**
 * The unit and its factor are replaced together, since whoever reads `toMeters` doesn't look at
 * the unit again.
 */
const setUnit = (unit: DrawingUnit): void =>
  store().updateSiteInterpretation((old) => ({
    ...old,
    units: { unit, toMeters: UNIT_TO_METERS[unit], source: "user" },
  }));
