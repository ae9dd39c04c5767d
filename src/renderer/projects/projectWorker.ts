import { parseProject } from "../../shared/project/parseProject";
import { answerInPieces } from "../lib/answerFromWorker";

answerInPieces(async (stored: Blob) => ({ project: parseProject(await stored.text()) }));
