import { readFloor } from "../../shared/project/readFloor";
import { answerFromWorker } from "../lib/answerFromWorker";

// The page has the text already.
answerFromWorker(([text, fileName]: [string, string]) => ({ ...readFloor(text, fileName), dxfText: "" }));
