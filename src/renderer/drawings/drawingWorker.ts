import { readSheets } from "../../shared/project/readSheets";
import { answerFromWorker } from "../lib/answerFromWorker";

answerFromWorker(([text, fileName]: [string, string]) => readSheets(text, fileName));
