/*
 * Maps the type number of an entity to the reader that makes a record of its own data. A number
 * without an entry gives undefined, which a caller has to expect. Where two numbers share a
 * reader, it tells them apart by the type in the source: 8 is an array of insertions, 22 an
 * aligned dimension and 32 a trace.
 */
import type { DwgEntity } from "../document";
import { hatchLoops } from "../hatch";
import { readArc, readCircle, readEllipse, readLine, readPoint, readSpline } from "./curves";
import { readDimension, readInsert } from "./inserts";
import {
  readLightPolyline,
  readMultiline,
  readPolyline2d,
  readPolyline3d,
  readVertex2d,
  readVertex3d,
} from "./polylines";
import { readFace, readSolid } from "./solids";
import { type EntitySource, finish } from "./source";
import { readAttribute, readAttributeDefinition, readParagraphs, readText } from "./texts";

/** The entities that are converted, by the number of their type. */
export const ENTITY_READERS: ReadonlyMap<number, (source: EntitySource) => DwgEntity> = new Map<
  number,
  (source: EntitySource) => DwgEntity
>([
  [1, readText],
  [2, readAttribute],
  [3, readAttributeDefinition],
  [7, readInsert],
  [8, readInsert],
  [10, readVertex2d],
  [11, readVertex3d],
  [15, readPolyline2d],
  [16, readPolyline3d],
  [17, readArc],
  [18, readCircle],
  [19, readLine],
  [21, readDimension],
  [22, readDimension],
  [27, readPoint],
  [28, readFace],
  [31, readSolid],
  [32, readSolid],
  [35, readEllipse],
  [36, readSpline],
  [44, readParagraphs],
  [47, readMultiline],
  [77, readLightPolyline],
  [78, readHatch],
]);

/**
 * Being a function declaration, it can be named in the table above it. The end of the data is
 * passed on only for formats before 2010.
 */
function readHatch(source: EntitySource): DwgEntity {
  const { data, strings, ctx, end } = source;
  return finish(source, "HATCH", hatchLoops(data, strings, ctx.r2004, ctx.r2010 ? undefined : end));
}
