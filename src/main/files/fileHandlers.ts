/*
 * Answers the page's requests for files by joining a dialog, a reader or a writer to each channel.
 * Opening goes through a dialog to a path and then to the reader for that kind; saving and
 * exporting leave the dialog to their own modules. The whole table is wrapped once, so a failure
 * on any channel reaches the caller as the user's sentence, while a cancelled dialog is a plain
 * null.
 */
import { basename } from "node:path";
import type { Preferences } from "../../shared/channels/records";
import type { FileRequests } from "../../shared/channels/requests";
import { decodeTextBuffer } from "../../shared/text/decode";
import { findOdaConverter } from "../dwg/odaConverter";
import { withFileErrors } from "../errors/fileErrors";
import type { Handlers } from "../shell/handlers";
import type { OpenRequest, Shell } from "../shell/shell";
import { OPEN_DRAWING, readDxfPath } from "./drawings";
import { exportFile, exportObj } from "./exports";
import { OPEN_MODEL, openModel } from "./models";
import { openProject, saveProject } from "./projects";
import { readPlain } from "./readPlain";

/**
 * Preferences come from a function that is called anew for each request needing them, so a later
 * change counts without building the handlers again.
 */
export const fileHandlers = (shell: Shell, preferences = (): Preferences => ({})): Handlers<FileRequests> =>
  withFileErrors<Handlers<FileRequests>>({
    "dxf:open": () => openWith(shell, OPEN_DRAWING, (path) => readDxfPath(path, preferences())),
    "dxf:readPath": (path) => readDxfPath(path, preferences()),
    "dwg:converter": () => findOdaConverter(preferences()),
    "model:open": () => openWith(shell, OPEN_MODEL, openModel),
    "files:openText": (title, extensions) =>
      openWith(shell, { title, what: "file", filters: [{ name: title, extensions }] }, async (path) => ({
        path,
        name: basename(path),
        text: decodeTextBuffer(await readPlain(path)),
      })),
    "project:save": (project, suggestedName) => saveProject(shell, project, suggestedName),
    "project:open": () => openProject(shell),
    "project:exportText": (text, defaultName, filters) => exportFile(shell, text, defaultName, filters),
    "project:exportBinary": (base64, defaultName, filters) =>
      exportFile(shell, Buffer.from(base64, "base64"), defaultName, filters),
    "project:exportObj": (obj, mtl, defaultName) => exportObj(shell, obj, mtl, defaultName),
  });

/** Null when cancelled. */
async function openWith<T>(shell: Shell, request: OpenRequest, read: (path: string) => Promise<T>): Promise<T | null> {
  // A cancelled dialog gives an empty list, so the path is undefined and nothing is read.
  const [path] = await shell.choosePaths(request);
  return path ? read(path) : null;
}
