/*
 * Answers the two requests for sky images. Opening reads the first path chosen in the dialog, or
 * answers null when none was chosen, and both run inside withFileErrors.
 */
import type { LibraryRequests } from "../../shared/channels/requests";
import { withFileErrors } from "../errors/fileErrors";
import type { Handlers } from "../shell/handlers";
import type { Shell } from "../shell/shell";
import { OPEN_HDRI, readHdri } from "./hdri";

type Channels = Pick<LibraryRequests, "hdri:open" | "hdri:read">;

export const hdriHandlers = (shell: Shell): Handlers<Channels> =>
  withFileErrors<Channels>({
    async "hdri:open"() {
      const [path] = await shell.choosePaths(OPEN_HDRI);
      return path ? readHdri(path) : null;
    },
    "hdri:read": readHdri,
  });
