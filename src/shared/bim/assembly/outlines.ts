import type { Ring } from "../../geometry/polygon";
import type { PlanAnalysis } from "../analysis/types";

/** The outlines of a plan's buildings; none when it has no outline. */
export const outlines = ({ slabRings, slabRing }: PlanAnalysis): Ring[] => slabRings ?? (slabRing ? [slabRing] : []);
