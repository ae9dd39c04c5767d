/*
 * Lays down what the page can ask of the host: a table from member names to channel names, and the
 * types that follow from it. The table keeps its channel names as literal types, so each one can
 * be looked up in `Requests` for its arguments and its answer. `makeBridge` walks the same table
 * at run time and turns each entry into a function. A further request thus needs its channel in
 * `Requests` and a line in the table, but no wrapper of its own.
 */
import type { PushChannel, Pushes } from "../shared/channels/pushes";
import type { RequestChannel, Requests } from "../shared/channels/requests";

/** The page's names for the host's request channels. */
export const MEMBERS = {
  dxf: { open: "dxf:open", readPath: "dxf:readPath", dwgConverter: "dwg:converter" },
  model: { open: "model:open" },
  folder: { pick: "folder:pick", read: "folder:read" },
  snapshots: {
    autosave: "snap:autosave",
    autosaveInfo: "snap:autosaveInfo",
    readAutosave: "snap:readAutosave",
    clearAutosave: "snap:clearAutosave",
    add: "snap:add",
    list: "snap:list",
    read: "snap:read",
    remove: "snap:remove",
    clear: "snap:clear",
  },
  terms: { status: "terms:status", accept: "terms:accept" },
  prefs: { get: "prefs:get", set: "prefs:set", pickFile: "prefs:pickFile" },
  usage: { get: "usage:get", reset: "usage:reset", setPricing: "usage:setPricing" },
  textures: {
    list: "textures:list",
    pickFolder: "textures:pickFolder",
    getFolder: "textures:getFolder",
    load: "textures:load",
  },
  hdri: { open: "hdri:open", read: "hdri:read" },
  files: { openText: "files:openText" },
  project: {
    save: "project:save",
    open: "project:open",
    exportText: "project:exportText",
    exportBinary: "project:exportBinary",
    exportObj: "project:exportObj",
  },
  claude: {
    getSettings: "claude:getSettings",
    setModels: "claude:setModels",
    setEngine: "claude:setEngine",
    test: "claude:test",
    interpret: "claude:interpret",
    artDirect: "claude:artDirect",
    critique: "claude:critique",
    extractSheet: "claude:extractSheet",
    analyseSite: "claude:analyseSite",
    studyFolder: "claude:studyFolder",
    tracePlan: "claude:tracePlan",
    mapSheets: "claude:mapSheets",
    readSite: "claude:readSite",
    reviewWalls: "claude:reviewWalls",
    nameFurniture: "claude:nameFurniture",
    checkPlan: "claude:checkPlan",
    furnishRooms: "claude:furnishRooms",
    fitElevations: "claude:fitElevations",
    chat: "claude:chat",
    imagePrompt: "claude:imagePrompt",
  },
  account: {
    startLogin: "account:startLogin",
    verifyLogin: "account:verifyLogin",
    logout: "account:logout",
    status: "account:status",
    setApiBase: "account:setApiBase",
    credits: "account:credits",
    buy: "account:buy",
  },
  library: {
    catalog: "library:catalog",
    install: "library:install",
    installed: "library:installed",
    bundled: "library:bundled",
    pickFolder: "library:pickFolder",
    setFolder: "library:setFolder",
    fetchAll: "library:fetchAll",
    fetchCancel: "library:fetchCancel",
    fetchStatus: "library:fetchStatus",
    diskFree: "library:diskFree",
    hdris: "library:hdris",
    models: "library:models",
    model: "library:model",
  },
  site: { fetchSatellite: "site:fetchSatellite", satelliteAvailable: "site:satelliteAvailable" },
  refs: { pickImages: "refs:pickImages", fetchLink: "refs:fetchLink" },
  image: {
    getSettings: "image:getSettings",
    setSettings: "image:setSettings",
    test: "image:test",
    generate: "image:generate",
  },
  app: { trelvixLink: "app:trelvixLink", version: "app:version", openExternal: "app:openExternal", stay: "app:stay" },
} as const satisfies Record<string, Record<string, RequestChannel>>;

/**
 * Arguments are taken over unchanged, while the result is wrapped in a promise, because the answer
 * has to come from the host.
 */
type Call<C extends RequestChannel> = (...args: Parameters<Requests[C]>) => Promise<ReturnType<Requests[C]>>;
/**
 * Ties the listener's payload to its channel, so a listener can't be given the wrong shape
 * unnoticed. Calling the returned function ends the subscription.
 */
type Subscribe<P extends PushChannel> = (listener: (payload: Pushes[P]) => void) => () => void;
/**
 * Taken from the value, so that names and channels are written down only once.
 */
type Members = typeof MEMBERS;

/** The only way in which the page reaches the host. */
export type Tirva = {
  /**
   * The outer key picks the group and the inner one the member: `account.credits` has the literal
   * type "account:credits" and so becomes `Call<"account:credits">`. The condition is there to
   * narrow the looked-up type to what `Call` accepts; `never` isn't reached, as `satisfies` admits
   * request channels only.
   */
  readonly [Group in keyof Members]: {
    readonly [Member in keyof Members[Group]]: Members[Group][Member] extends RequestChannel
      ? Call<Members[Group][Member]>
      : never;
  };
} & {
  /** The path on disk of a dropped file; "" when it has none. */
  readonly folder: { pathOf(file: File): string };
  /**
   * The intersection adds to the group from the table, so `account` keeps its requests as well.
   * Such extra members have to be put in by hand in `makeBridge`, where a cast keeps the compiler
   * from noticing one that is left out.
   */
  readonly account: { onCharge: Subscribe<"account:charge"> };
  readonly library: { onFetchProgress: Subscribe<"library:fetchProgress">; onProgress: Subscribe<"library:progress"> };
};

/**
 * Stands apart from `Tirva`, because `makeBridge` returns it as an object of its own beside
 * `tirva`.
 */
export interface TirvaMenu {
  on: Subscribe<"menu">;
}
