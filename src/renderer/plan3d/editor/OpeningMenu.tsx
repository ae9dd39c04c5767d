/*
 * Shows the controls of one clicked opening: its kind, its width and its removal. All of them end
 * in one function, which hands the sheet the opening as it stands before the change together with
 * what is wanted of it, and then closes the menu. Nothing is kept here between renders.
 */
import { midpoint } from "../../../shared/bim/walls/measures";
import { dist, round } from "../../../shared/geometry/vector";
import type { OpeningKind } from "../../../shared/interpretation/record";
import type { OpeningChange } from "../../../shared/plan3d/sheetEdits";
import type { WeldedOpening } from "../../../shared/reading/plan/weldedPlan";
import { Button } from "../../components/Button";
import { Field } from "../../components/Field";
import { NumberField } from "../../components/NumberField";
import { changeOpening } from "../sheetActions";
import styles from "./Menu.module.css";
import { MenuHead } from "./MenuHead";

interface OpeningMenuProps {
  sheetId: string;
  opening: WeldedOpening;
  onClose(): void;
}

const KINDS: readonly (readonly [kind: OpeningKind, label: string, title: string])[] = [
  ["window", "Παράθυρο", "Παράθυρο: με ποδιά"],
  ["door", "Πόρτα / μπαλκονόπορτα", "Πόρτα ή μπαλκονόπορτα: ξεκινά από το δάπεδο"],
];

/**
 * The button of the present kind is lit and does nothing when pressed, so the opening is not
 * rewritten with the kind it has.
 */
export function OpeningMenu({ sheetId, opening: { kind, a, b }, onClose }: OpeningMenuProps) {
  const width = round(dist(a, b), 2);
  // No id goes along: the opening is told by its old kind, midpoint and width, so these must be
  // taken before the change. From [1, 2] to [1.9, 2] that is position [1.45, 2] and width 0.9.
  const change = (to: OpeningChange) => {
    changeOpening(sheetId, { kind, position: midpoint(a, b), width }, to);
    onClose();
  };
  return (
    <>
      <MenuHead onClose={onClose}>Άνοιγμα:</MenuHead>
      <div className={styles.row}>
        {KINDS.map(([one, label, title]) => (
          <Button key={one} small on={one === kind} title={title} onClick={() => one !== kind && change({ kind: one })}>
            {label}
          </Button>
        ))}
        <Field inline className={styles.width} label="Πλάτος (m)">
          <NumberField
            store="leaving"
            digits={4}
            value={width}
            min={0.4}
            step={0.05}
            onChange={(metres) => change({ width: round(metres, 2) })}
          />
        </Field>
        <Button small tone="danger" onClick={() => change("remove")}>
          Αφαίρεση
        </Button>
      </div>
    </>
  );
}
