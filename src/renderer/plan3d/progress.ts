import { create } from "zustand";
import { whenOpened } from "../store/whenOpened";

/** What the screens of the 3D plan tell of the work that goes on. */
export interface Plan3DProgress {
  /** What runs now. */
  busy: string | null;
  error: string | null;
  /** A line for each plan that was read. */
  log: string[];
}

export const usePlan3D = create<Plan3DProgress>()(() => ({ busy: null, error: null, log: [] }));

whenOpened(() => usePlan3D.setState({ error: null, log: [] }));
