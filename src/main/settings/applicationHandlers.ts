/*
 * Answers the page's requests about preferences, the version and the shell, mostly by passing them
 * straight to `settings` or `shell`.
 */
import type { ApplicationRequests } from "../../shared/channels/requests";
import type { Handlers } from "../shell/handlers";
import type { Shell } from "../shell/shell";
import type { Settings } from "./settings";

/**
 * Picked out of the application's requests, so the compiler asks for a handler for each of these.
 */
type Channels = "prefs:get" | "prefs:set" | "prefs:pickFile" | "app:version" | "app:openExternal" | "app:stay";

export const applicationHandlers = (
  shell: Shell,
  settings: Settings,
): Handlers<Pick<ApplicationRequests, Channels>> => ({
  "prefs:get": () => settings.getPrefs(),
  // Only the acceptance itself may write these two, also when it would remove them.
  "prefs:set": ({ termsVersion, termsAcceptedAt, ...patch }) => settings.setPrefs(patch),
  // The title also names the file filter. Choosing nothing gives null, not undefined.
  async "prefs:pickFile"(title, extensions) {
    const [path] = await shell.choosePaths({ title, what: "file", filters: [{ name: title, extensions }] });
    return path ?? null;
  },
  "app:version": () => shell.version,
  "app:openExternal": (address) => shell.openInBrowser(address),
  "app:stay": () => shell.stay(),
});
