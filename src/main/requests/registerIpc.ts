import type { RequestChannel } from "../../shared/channels/requests";
import { fileHandlers } from "../files/fileHandlers";
import type { Settings } from "../settings/settings";
import type { Shell } from "../shell/shell";
import { snapshotHandlers } from "../snapshots/snapshotHandlers";
import { applicationHandlers } from "./applicationHandlers";
import type { Handlers } from "./handlers";

/** Every request channel with its work. One without work yet is answered by the shell, which says so. */
export function registerIpc(shell: Shell, settings: Settings): void {
  const handlers: Partial<Handlers> = {
    ...fileHandlers(shell),
    ...snapshotHandlers(shell.userData),
    ...applicationHandlers(shell, settings),
  };
  for (const channel of Object.keys(handlers) as RequestChannel[]) {
    shell.answer(channel, handlers[channel] as (...args: unknown[]) => unknown);
  }
}
