/*
 * Turns the state of one stage into a kind and a Greek caption. The first check that fits wins, so
 * a bypass hides staleness and staleness hides completion.
 */
import type { Project } from "../../shared/project/project";
import type { StageId } from "../../shared/project/stages";

interface StepMarks {
  available: boolean;
  stale: boolean;
  /** The stage comes at or before the one on screen. */
  reached: boolean;
}

export interface StepState {
  kind: "bypassed" | "stale" | "done" | "open" | "closed";
  text: string;
}

/** What the side list says of a stage. */
export function stepState(project: Project, stage: StageId, { available, stale, reached }: StepMarks): StepState {
  const stamped = !!project.stageStamps[stage];
  if (stage === "interpret" && project.source !== "dxf") {
    return { kind: "bypassed", text: project.source === "ifc" ? "παράκαμψη (IFC)" : "παράκαμψη (mesh)" };
  }
  if (stale && stamped) return { kind: "stale", text: "ξεπερασμένο" };
  // The plan3d stage is done by its data, not its stamp: stamped but without that data, it falls
  // through to open or closed.
  if (stage === "plan3d" ? !!project.plan3d : stamped) return { kind: "done", text: "ολοκληρώθηκε" };
  if (available) return { kind: "open", text: reached ? "σε εξέλιξη" : "διαθέσιμο" };
  return { kind: "closed", text: "—" };
}
