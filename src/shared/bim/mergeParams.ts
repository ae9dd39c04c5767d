import type { BuildParams, RoofParams } from "./params";

/** What an edit changes of the parameters. An optional field given as undefined is removed. */
export type ParamsPatch = Partial<Omit<BuildParams, "roof" | "location" | "balcony" | "stairs">> & {
  roof?: Partial<RoofParams>;
  location?: Partial<BuildParams["location"]>;
  balcony?: Partial<BuildParams["balcony"]>;
  stairs?: Partial<BuildParams["stairs"]>;
};

export function mergeParams(base: BuildParams, patch: ParamsPatch): BuildParams {
  const stairs = overlay(base.stairs, patch.stairs);
  return overlay(base, {
    ...patch,
    roof: overlay(base.roof, patch.roof),
    location: overlay(base.location, patch.location),
    extra: overlay(base.extra, patch.extra),
    balcony: overlay(base.balcony, patch.balcony),
    stairs: { ...stairs, flip: overlay(base.stairs.flip, patch.stairs?.flip) },
  });
}

/** The same patch as somebody's own word: a storey height that comes alone counts more than what drawings tell. */
export const ownWord = (patch: ParamsPatch): ParamsPatch =>
  patch.storeyHeight === undefined ? patch : { ownHeight: patch.storeyHeights ? undefined : true, ...patch };

/** The base with the given fields laid over it; what has no value then is gone. */
export function overlay<T extends object>(base: T, ...patches: readonly (Partial<T> | undefined)[]): T {
  const fields = Object.entries(Object.assign({}, base, ...patches));
  return Object.fromEntries(fields.filter(([, value]) => value !== undefined)) as T;
}
