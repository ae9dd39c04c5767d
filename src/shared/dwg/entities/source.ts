import { type CommonData, type CommonHandles, entityHandles } from "../commonData";
import type { ReadContext } from "../context";
import type { DwgEntity, EntityCommon } from "../document";
import type { ObjectStreams } from "../objectStreams";

/** An entity whose common data have been read: its own follow. */
export interface EntitySource extends ObjectStreams {
  ctx: ReadContext;
  common: CommonData;
}

/** The last step of every reader: an entity's own handles, if it has any, follow in the handle stream. */
export function finish<Kind extends DwgEntity["t"], Fields>(
  { handles, common }: EntitySource,
  t: Kind,
  fields: Fields,
  { owner, layer, lineType }: CommonHandles = entityHandles(handles, common),
): EntityCommon & { t: Kind } & Fields {
  const { h, mode, color, invisible, lineTypeScale } = common;
  // Spreading the parts into one record would take longer than all the rest of the reading.
  return Object.assign({ t, h, mode, color, invisible, owner, layer, lineType, lineTypeScale }, fields);
}
