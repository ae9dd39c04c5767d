import { join } from "node:path";
import type { SnapshotRequests } from "../../shared/channels/requests";
import { withFileErrors } from "../errors/fileErrors";
import type { Handlers } from "../shell/handlers";
import { openAutosave } from "./autosave";
import { openHistory } from "./history";

export function snapshotHandlers(userData: string): Handlers<SnapshotRequests> {
  const autosaves = join(userData, "autosave");
  const history = openHistory(join(userData, "snapshots"), autosaves);
  const autosave = openAutosave(autosaves, history);
  return withFileErrors<Handlers<SnapshotRequests>>({
    "snap:autosave": autosave.autosaveProject,
    "snap:autosaveInfo": autosave.autosaveInfo,
    "snap:readAutosave": autosave.readAutosave,
    "snap:clearAutosave": autosave.clearAutosave,
    "snap:add": history.addSnapshot,
    "snap:list": history.listSnapshots,
    "snap:read": history.readSnapshot,
    "snap:remove": history.deleteSnapshot,
    "snap:clear": history.clearSnapshots,
  });
}
