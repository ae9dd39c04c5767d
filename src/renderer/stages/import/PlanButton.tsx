/*
 * Leads from the import stage to the one for plans; it only changes the stage and opens no file,
 * and waits while work is going on.
 */
import { Button } from "../../components/Button";
import { store, useIsBusy } from "../../store/store";

/** Drawings have a stage of their own. */
export function PlanButton() {
  const isBusy = useIsBusy();
  return (
    <Button
      disabled={isBusy}
      title="Από κάτοψη DXF / DWG σε επιπλωμένη κάτοψη τριών διαστάσεων"
      onClick={() => store().setStage("plan3d")}
    >
      3D κάτοψη από DXF / DWG →
    </Button>
  );
}
