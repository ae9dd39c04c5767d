import { convexHull } from "../geometry/hull";
import type { Point } from "../geometry/vector";
import { perRecord } from "../perRecord";
import { withoutFlatBorder } from "./border";
import { dedupePoints, delaunay } from "./delaunay";
import { lengthOf, resample, thinned } from "./polylines";
import { SampleIndex } from "./sampleIndex";
import { TinIndex } from "./tinIndex";
import type { HeightSample, SiteData } from "./types";

/** The natural ground, in survey metres and with the survey's heights. */
export interface Ground {
  samples: readonly HeightSample[];
  /** Around the samples. */
  hull: readonly Point[];
  method: "tin" | "idw" | "flat";
  /** Of the triangulation, when it gives the heights. */
  triangles?: number;
  /** 0 everywhere without samples. */
  heightAt(x: number, y: number): number;
}

/** Metres between the samples along a contour. */
const CONTOUR_STEP = 2;
/** Kilometres of contours are sampled more coarsely. */
const MOST_SAMPLES = 50_000;
/** Points that lie nearer than this tell a house nothing more, metres: so many of them count as one. */
const DENSE = 0.5;

/**
 * Remembered for each survey: it follows neither from where the building stands nor from how it is turned, so moving it
 * triangulates nothing anew.
 */
export const groundOf = perRecord(readGround);

function readGround(data: SiteData, wanted: "tin" | "idw"): Ground {
  const length = data.contours.reduce((sum, { points }) => sum + lengthOf(points), 0);
  const step = Math.max(CONTOUR_STEP, length / MOST_SAMPLES);
  const all = [
    ...data.contours.flatMap(({ points, z }) =>
      thinned(resample(points, step), step / 2).map(([x, y]) => ({ x, y, z })),
    ),
    ...data.spots.map(({ p: [x, y], z }) => ({ x, y, z })),
  ];
  const samples = all.length > MOST_SAMPLES ? dedupePoints(all, DENSE) : all;
  const hull = convexHull(samples.map(({ x, y }): Point => [x, y]));
  if (hull.length === 0) return { samples, hull, method: "flat", heightAt: () => 0 };
  const index = new SampleIndex(samples);
  const tin = wanted === "tin" ? new TinIndex(withoutFlatBorder(delaunay(samples))) : null;
  if (!tin?.triangleCount) return { samples, hull, method: "idw", heightAt: (x, y) => index.idw(x, y) };
  return {
    samples,
    hull,
    method: "tin",
    triangles: tin.triangleCount,
    heightAt: (x, y) => tin.heightAt(x, y) ?? tin.nearestHullHeight(x, y) ?? index.idw(x, y),
  };
}
