import type { BuildParams } from "../../shared/bim/params";
import type { OpenedModel } from "../../shared/channels/records";
import { answerFromWorker } from "../lib/answerFromWorker";
import { importModelFile } from "./importModelFile";
import type { ModelImportOptions } from "./modelImport";
import { modelSource } from "./modelSource";

export type ModelRequest = [OpenedModel, BuildParams, ModelImportOptions];

answerFromWorker(async ([file, params, options]: ModelRequest, onProgress) =>
  importModelFile(await modelSource(file), params, { ...options, onProgress }),
);
