import { parseProject } from "../../shared/project/parseProject";
import { answerInPieces } from "../lib/answerInPieces";

answerInPieces(async (stored: Blob) => ({ project: parseProject(await stored.text()) }));
