/*
 * Edits how a model's file is read: one choice for IFC, units, axes and materials for meshes.
 * Nothing is read again while choosing: each control reports its change to the owner of the
 * options, who passes them back in. Only the button below starts the import, with all of the
 * options at once.
 */
import { Button } from "../../components/Button";
import { Check, Select } from "../../components/controls";
import { Field } from "../../components/Field";
import { reimport } from "../../models/modelCommands";
import type { ModelImportOptions } from "../../models/modelImport";
import { useIsBusy, useStore } from "../../store/store";
import styles from "./ImportStage.module.css";

interface ModelOptionsProps {
  options: ModelImportOptions;
  onChange(patch: ModelImportOptions): void;
}

/** How the file is read the next time: whoever wrote it may have meant it otherwise. */
export function ModelOptions({ options, onChange }: ModelOptionsProps) {
  // Decides which choices are shown. Cuts count as on unless csg is exactly false, so the box is
  // ticked before anybody has chosen.
  const source = useStore((state) => state.project.source);
  const isBusy = useIsBusy();
  return (
    <div className={styles.options}>
      {source === "ifc" ? (
        <Check checked={options.csg !== false} title={CUTS} onChange={(csg) => onChange({ csg })}>
          Boolean αποκοπές (CSG) — αετώματα / κλίσεις στέγης
        </Check>
      ) : (
        <MeshOptions options={options} onChange={onChange} />
      )}
      <Button disabled={isBusy} onClick={() => reimport(options)}>
        Επανεισαγωγή
      </Button>
    </div>
  );
}

/**
 * Shown as the tooltip of the box for cuts.
 */
const CUTS =
  "IfcBooleanClippingResult / ημίχωροι (αποκοπές τοίχων από στέγες, αετώματα, κεκλιμένες πλάκες) λύνονται με CSG. Αν απενεργοποιηθεί, χρησιμοποιείται ο πρώτος τελεστέος χωρίς αποκοπή (γρηγορότερο).";

/**
 * Each value is the length of one unit in metres, written as text because it also serves as the
 * value of the list. "auto" is no number, so it is told apart before it is converted.
 */
const UNITS = [
  ["auto", "αυτόματα"],
  ["1", "m"],
  ["0.01", "cm"],
  ["0.001", "mm"],
] as const;

/**
 * The literal types let a chosen value go into upAxis without a cast.
 */
const UP_AXES = [
  ["auto", "αυτόματα"],
  ["z", "Z πάνω (ArchiCAD, Rhino, Revit, AutoCAD)"],
  ["y", "Y πάνω (SketchUp, Blender, 3ds Max, glTF)"],
] as const;

/**
 * Choices for files that come without a class of their own for each part, where units and the
 * upward axis may have to be told.
 */
function MeshOptions({ options, onChange }: ModelOptionsProps) {
  // Defaults only for display: an option that nobody touched stays absent from what is passed to
  // the import.
  const { unitScale, upAxis = "auto", swapXY = false, useSceneMaterials = false } = options;
  // From the stored number back to an entry of the list: 0.01 equals Number("0.01") and selects
  // cm. Number("auto") is NaN, which equals nothing, so an absent scale finds no entry and falls
  // back to "auto". The other way round, choosing "auto" stores undefined and clears an earlier
  // scale.
  const unit = UNITS.find(([value]) => Number(value) === unitScale)?.[0] ?? "auto";
  return (
    <>
      <Field label="Μονάδες αρχείου">
        <Select
          value={unit}
          options={UNITS}
          onChange={(value) => onChange({ unitScale: value === "auto" ? undefined : Number(value) })}
        />
      </Field>
      <Field
        label="Άξονας ύψους"
        title="OBJ από ArchiCAD / Rhino / Revit / AutoCAD: Z. Από SketchUp / Blender / 3ds Max και όλα τα GLB: Y."
      >
        <Select value={upAxis} options={UP_AXES} onChange={(value) => onChange({ upAxis: value })} />
      </Field>
      <Check checked={swapXY} onChange={(value) => onChange({ swapXY: value })}>
        εναλλαγή X/Y (στροφή κάτοψης 90°)
      </Check>
      <Check checked={useSceneMaterials} onChange={(value) => onChange({ useSceneMaterials: value })}>
        υλικά Tirva κατά όνομα (τοίχος/γυαλί/στέγη…)
      </Check>
    </>
  );
}
