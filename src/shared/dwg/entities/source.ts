import { type CommonData, entityHandles } from "../commonData";
import type { ReadContext } from "../context";
import type { EntityCommon } from "../document";
import type { ObjectStreams } from "../objectStreams";

/** An entity whose common data have been read: its own follow. */
export interface EntitySource extends ObjectStreams {
  ctx: ReadContext;
  common: CommonData;
}

/** The last step of every reader: an entity's own handles, if it has any, follow in the handle stream. */
export function finish<Fields>({ handles, common }: EntitySource, fields: Fields): Fields & EntityCommon {
  const { h, mode, color, invisible } = common;
  const { owner, layer } = entityHandles(handles, common);
  return { ...fields, h, mode, color, invisible, owner, layer };
}
