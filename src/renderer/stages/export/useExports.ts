import { useState } from "react";
import type { Project } from "../../../shared/project/project";
import { painted } from "../../lib/painted";
import { store } from "../../store/store";
import { tellFailure } from "./tellFailure";

/** Exports that take seconds: only one of them runs at a time. */
export type LongExport = "ifc" | "glb" | "obj" | "elevations" | "pdf";

export interface Exports {
  running: LongExport | null;
  /** `save` answers whether a file was saved. */
  run(kind: LongExport, save: (project: Project) => Promise<boolean>): void;
}

/** A sheet of elevations is a help on the way; any other file is what the stage is there for. */
const COMPLETES: readonly LongExport[] = ["ifc", "glb", "obj", "pdf"];

export function useExports(): Exports {
  const [running, setRunning] = useState<LongExport | null>(null);
  const run = async (kind: LongExport, save: (project: Project) => Promise<boolean>) => {
    const { project } = store();
    setRunning(kind);
    await tellFailure(async () => {
      await painted();
      const isSaved = await save(project);
      // Another project may be open by now.
      if (isSaved && COMPLETES.includes(kind) && store().project.id === project.id) store().completeStage("export");
    });
    setRunning(null);
  };
  return { running, run: (kind, save) => void run(kind, save) };
}
