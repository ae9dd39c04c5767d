/*
 * Buttons that export the plan as an image, a PDF or a 3D model. The chosen size goes to PNG and
 * JPG only; the PDF and the models do not take it. All the exports wait for a model in the project
 * and for any running work on the plan to end.
 */
import { useState } from "react";
import { Button } from "../../components/Button";
import { Select } from "../../components/controls";
import { PLAN_IMAGE_SIZES, type PlanImageSize } from "../../plan3d/planExports";
import { usePlan3D } from "../../plan3d/progress";
import { exportImage, exportModel, exportPdf } from "../../plan3d/savePlan";
import { useStore } from "../../store/store";
import { Reminder } from "../../terms/Reminder";
import styles from "./Workspace.module.css";

/**
 * Pairs of value and label for the select: a size of 2000 and 1000 would read 2000 × 1000. The
 * const assertion keeps the values narrow enough for setSize.
 */
const SIZES = (["2k", "4k"] as const).map((size) => [size, PLAN_IMAGE_SIZES[size].join(" × ")] as const);

/** The plan as a picture, as pages and as a model for other programs. */
export function PlanFiles({ title }: { title: string }) {
  const [size, setSize] = useState<PlanImageSize>("2k");
  // Zero without a plan; the number only decides the tooltip of the PDF button.
  const pages = useStore(({ project }) => project.plan3d?.sheets.length ?? 0);
  const hasModel = useStore(({ project }) => project.bim !== null);
  const isBusy = usePlan3D(({ busy }) => busy !== null);
  const disabled = isBusy || !hasModel;
  return (
    <footer className={styles.files}>
      <div className={styles.line}>
        <Button disabled={disabled} onClick={() => exportImage("png", size, title)}>
          Εικόνα PNG
        </Button>
        <Button disabled={disabled} onClick={() => exportImage("jpg", size, title)}>
          JPG
        </Button>
        <Select value={size} options={SIZES} aria-label="Μέγεθος εικόνας" onChange={(choice) => setSize(choice)} />
        <Button
          disabled={disabled}
          title={pages > 1 ? "Μία σελίδα ανά όροφο" : "Μία σελίδα A4"}
          onClick={() => exportPdf()}
        >
          PDF
        </Button>
        <Button disabled={disabled} onClick={() => exportModel("glb", title)}>
          Μοντέλο GLB
        </Button>
        <Button disabled={disabled} onClick={() => exportModel("obj", title)}>
          OBJ
        </Button>
      </div>
      <Reminder kind="export" />
    </footer>
  );
}
