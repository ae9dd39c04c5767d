import { openPlan } from "../../drawings/drawingCommands";
import { findDropped } from "../../drawings/dropped";
import { isModel, openDroppedModel } from "../../models/modelCommands";
import type { ModelImportOptions } from "../../models/modelImport";
import { useStore } from "../../store/store";

/** A model alone is the building; drawings and folders are read together, as one. */
export function openDropped(transfer: DataTransfer, options: ModelImportOptions = {}): void {
  const files = [...transfer.files];
  const { ui, setError, toast } = useStore.getState();
  if (files.length === 0) return;
  if (ui.busy) {
    toast(`Άφησε ξανά το αρχείο όταν τελειώσει αυτό που τρέχει: ${ui.busy}`);
    return;
  }
  if (files.some(({ name }) => /\.json$/i.test(name))) {
    setError("Ένα αποθηκευμένο έργο ανοίγει με το «Άνοιγμα έργου», πάνω δεξιά.");
    return;
  }
  const hasFolder = [...transfer.items].some((item) => item.webkitGetAsEntry()?.isDirectory);
  const hasDrawing = hasFolder || files.some(({ name }) => /\.(dxf|dwg)$/i.test(name));
  const model = hasDrawing ? undefined : files.find(isModel);
  if (model) openDroppedModel(model, options);
  else openPlan(findDropped(transfer));
}
