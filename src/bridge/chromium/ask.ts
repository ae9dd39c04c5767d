import type { WindowRequests } from "../../shared/channels/window";

/** A request to the half of the window that lives in the host. */
export type Ask = <Channel extends keyof WindowRequests>(
  channel: Channel,
  ...args: Parameters<WindowRequests[Channel]>
) => Promise<ReturnType<WindowRequests[Channel]>>;
