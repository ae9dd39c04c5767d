/*
 * Builds the page's whole interface from the table of members and one transport. A call goes
 * through `requestWithTexts`, which sends long texts after it in pieces, and its answer through
 * `fetchStored`, which brings in the blobs. Pushed messages take the shorter way, straight from
 * the transport to the listener.
 */
import type { PushChannel, Pushes } from "../shared/channels/pushes";
import type { RequestChannel } from "../shared/channels/requests";
import { fetchStored } from "./storedAnswers";
import { requestWithTexts } from "./textPieces";
import { MEMBERS, type Tirva, type TirvaMenu } from "./tirva";

/** All that differs between the shells, as the page sees it. */
export interface Transport {
  /** Rejects with the host's message, unchanged. */
  request(channel: string, args: readonly unknown[]): Promise<unknown>;
  /** Returns what ends exactly this subscription. */
  listen(channel: string, listener: (payload: unknown) => void): () => void;
  /**
   * May throw: `makeBridge` turns that into "".
   */
  pathOf(file: File): string;
}

export function makeBridge(transport: Transport): { tirva: Tirva; tirvaMenu: TirvaMenu } {
  const call =
    (channel: RequestChannel) =>
    (...args: unknown[]) =>
      requestWithTexts(transport.request, channel, args).then(fetchStored);
  const subscribe =
    <P extends PushChannel>(channel: P) =>
    (listener: (payload: Pushes[P]) => void) =>
      transport.listen(channel, (payload) => listener(payload as Pushes[P]));

  // Building from entries loses the exact types, hence the cast to `Tirva` at the end.
  const groups = Object.fromEntries(
    Object.entries(MEMBERS).map(([group, members]) => [
      group,
      Object.fromEntries(Object.entries(members).map(([member, channel]) => [member, call(channel)])),
    ]),
  );
  const pathOf = (file: File): string => {
    try {
      return transport.pathOf(file);
    } catch {
      return "";
    }
  };
  // These three groups replace the ones spread before them, so each spreads its own requests
  // again; otherwise `folder` would lose `pick` and `read`.
  return {
    tirva: {
      ...groups,
      folder: { ...groups.folder, pathOf },
      account: { ...groups.account, onCharge: subscribe("account:charge") },
      library: {
        ...groups.library,
        onFetchProgress: subscribe("library:fetchProgress"),
        onProgress: subscribe("library:progress"),
      },
    } as unknown as Tirva,
    tirvaMenu: { on: subscribe("menu") },
  };
}
