/*
 * Connects the requests for picking and for reading project files with the functions that do the
 * work, both wrapped by `withFileErrors`.
 */
import type { Preferences } from "../../shared/channels/records";
import type { FolderRequests } from "../../shared/channels/requests";
import { withFileErrors } from "../errors/fileErrors";
import type { Handlers } from "../shell/handlers";
import type { Shell } from "../shell/shell";
import { pickFolder } from "./pickFolder";
import { readFolder } from "./readFolder";

/**
 * Preferences come from a function, so each read asks for them anew.
 */
export const folderHandlers = (shell: Shell, preferences: () => Preferences): Handlers<FolderRequests> =>
  withFileErrors<Handlers<FolderRequests>>({
    "folder:pick": (mode) => pickFolder(shell, mode),
    "folder:read": (paths) => readFolder(paths, preferences()),
  });
