import { useState } from "react";
import type { Project } from "../../../shared/project/project";
import { painted } from "../../lib/painted";
import { rememberOpened } from "../../store/opened";
import { store } from "../../store/store";
import { tellFailure } from "./tellFailure";

/** Exports that take seconds: only one of them runs at a time. */
export type LongExport = "ifc" | "glb" | "obj" | "elevations" | "pdf";

/** Answers whether a file was saved. */
export type Save = (project: Project) => Promise<boolean>;

export interface Exports {
  running: LongExport | null;
  run(kind: LongExport, save: Save): void;
}

export function useExports(): Exports {
  const [running, setRunning] = useState<LongExport | null>(null);
  const run = async (kind: LongExport, save: Save) => {
    setRunning(kind);
    await runExport(kind, save);
    setRunning(null);
  };
  return { running, run: (kind, save) => void run(kind, save) };
}

export const runExport = (kind: LongExport, save: Save): Promise<void> =>
  tellFailure(async () => {
    const isOpen = rememberOpened(store);
    const { project } = store();
    await painted();
    const isSaved = await save(project);
    // A sheet of elevations is only a help on the way. And another project may be open by now.
    if (isSaved && kind !== "elevations" && isOpen()) store().completeStage("export");
  });
