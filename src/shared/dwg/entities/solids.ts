/*
 * Reads solids, traces and 3D faces, each with four corners, from the data stream into records.
 */
import type { Point3 } from "../bits";
import type { FaceRecord, SolidRecord } from "../document";
import { times } from "../times";
import { type EntitySource, finish } from "./source";

const TRACE = 32;

export function readSolid(source: EntitySource): SolidRecord {
  const { type, data } = source;
  data.BT();
  const elev = data.BD();
  const pts = times(4, () => data.RD2());
  return finish(source, "SOLID", { pts, elev, ext: data.BE(), trace: type === TRACE });
}

export function readFace(source: EntitySource): FaceRecord {
  const { data } = source;
  data.B();
  const isFlat = data.B() === 1;
  // The flag spares only this corner's z. The other three are read in full form, each coded
  // against the corner before it.
  const pts: Point3[] = [[data.RD(), data.RD(), isFlat ? 0 : data.RD()]];
  while (pts.length < 4) pts.push(data.DD3(pts[pts.length - 1]));
  return finish(source, "3DFACE", { pts });
}
