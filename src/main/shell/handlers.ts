import type { Requests } from "../../shared/channels/requests";

/**
 * The work behind request channels. Each subject exports a function that answers the handlers of its own group:
 * `export const snapshotHandlers = (folder: string): Handlers<SnapshotRequests> => ({ "snap:list": … })`.
 */
export type Handlers<Group = Requests> = {
  [Channel in keyof Group]: Group[Channel] extends (...args: infer Args) => infer Result
    ? (...args: Args) => Result | Promise<Result>
    : never;
};
