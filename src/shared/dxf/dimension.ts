import type { DimensionEntity } from "./model";

const LINEAR = 0;
const ALIGNED = 1;

/** The measured length of a linear or aligned dimension, 0 for the other kinds. */
export function dimensionLength({ dimType, measurement, angle, p1, p2 }: DimensionEntity): number {
  if (dimType !== LINEAR && dimType !== ALIGNED) return 0;
  if (measurement !== undefined && measurement > 0) return measurement;
  const dx = p2[0] - p1[0];
  const dy = p2[1] - p1[1];
  // A linear dimension measures along its own line, not from point to point.
  return dimType === ALIGNED ? Math.hypot(dx, dy) : Math.abs(dx * Math.cos(angle) + dy * Math.sin(angle));
}
