import type { BimModel } from "../../bim/model";
import type { BuildParams } from "../../bim/params";
import { round } from "../../geometry/vector";
import type { IfcGeometry } from "../geometry/ifcGeometry";
import type { StepModel } from "../step/stepModel";
import { type StepValue, unwrap } from "../step/stepValues";

/** Degrees, minutes, seconds and millionths of a second, or a plain number, in degrees. */
export function dms(value: StepValue): number | null {
  const plain = unwrap(value);
  if (typeof plain === "number") return plain;
  if (!Array.isArray(plain) || plain.length === 0) return null;
  const [d = 0, m = 0, s = 0, millionths = 0] = plain.map((part) => {
    const number = unwrap(part);
    return typeof number === "number" ? number : 0;
  });
  const size = Math.abs(d) + Math.abs(m) / 60 + Math.abs(s) / 3600 + Math.abs(millionths) / 3.6e9;
  return d < 0 || (d === 0 && (m < 0 || s < 0)) ? -size : size;
}

/** Metres up to which a ground floor stands above its garden; beyond it the file means another height. */
const HIGHEST_GROUND_FLOOR = 3;

/** Where the earth round the building lies below its ground floor, as far as the file says; `zero`: that floor in the file. */
export function readGroundLevel(m: StepModel, geometry: IfcGeometry, zero: number): Pick<BimModel, "groundLevel"> {
  const building = m.ofType("IFCBUILDING")[0];
  const [reference, terrain] = [9, 10].map((place) => m.argNum(building, place, Number.NaN));
  const foot = geometry.placement(m.argRef(building, 5)).t[2];
  const groundLevel = round(foot + (terrain - reference) * geometry.scale - zero, 3);
  return groundLevel < 0 && groundLevel > -HIGHEST_GROUND_FLOOR ? { groundLevel } : {};
}

/** Where the building stands and where north lies, as far as the file says. */
export function readLocation(m: StepModel): Pick<Partial<BuildParams>, "location" | "northAngleDeg"> {
  const site = m.ofType("IFCSITE")[0];
  const lat = dms(m.arg(site, 9));
  const lon = dms(m.arg(site, 10));
  const known = lat !== null && lon !== null && Math.abs(lat) <= 90 && Math.abs(lon) <= 180 && (lat !== 0 || lon !== 0);
  const context = m.ofType("IFCGEOMETRICREPRESENTATIONCONTEXT")[0];
  const [x = 0, y = 0] = m.argNums(m.argRef(context, 5), 0);
  return {
    ...(known && { location: { lat: round(lat, 5), lon: round(lon, 5), name: m.argStr(site, 2) || "IFC site" } }),
    ...((x !== 0 || y !== 0) && { northAngleDeg: round((Math.atan2(x, y) * 180) / Math.PI, 1) }),
  };
}
