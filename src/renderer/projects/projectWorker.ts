/*
 * Parses a stored project beside the page and answers with it under `project`, which readProject
 * unwraps.
 */
import { parseProject } from "../../shared/project/parseProject";
import { answerFromWorker } from "../lib/answerFromWorker";

answerFromWorker(async (stored: Blob) => ({ project: parseProject(await stored.text()) }));
