import { type CommonData, type CommonHandles, entityHandles } from "../commonData";
import type { ReadContext } from "../context";
import type { EntityCommon } from "../document";
import type { ObjectStreams } from "../objectStreams";

/** An entity whose common data have been read: its own follow. */
export interface EntitySource extends ObjectStreams {
  ctx: ReadContext;
  common: CommonData;
}

/** The last step of every reader: an entity's own handles, if it has any, follow in the handle stream. */
export const finish = <Fields>({ handles, common }: EntitySource, fields: Fields): Fields & EntityCommon => ({
  ...fields,
  ...commonFields(common, entityHandles(handles, common)),
});

export function finishVertex<Fields>({ handles, common, ctx }: EntitySource, fields: Fields) {
  const links = entityHandles(handles, common);
  return { ...fields, ...commonFields(common, links), ...(ctx.r2004 ? {} : { next: links.next }) };
}

const commonFields = ({ h, mode, color, invisible }: CommonData, { owner, layer }: CommonHandles): EntityCommon => ({
  h,
  mode,
  color,
  invisible,
  owner,
  layer,
});
