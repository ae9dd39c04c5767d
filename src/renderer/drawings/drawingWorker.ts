import { readFloor } from "../../shared/project/readFloor";
import { answerInPieces } from "../lib/answerFromWorker";

// The page has the text already.
answerInPieces(([text, fileName]: [string, string]) => ({ ...readFloor(text, fileName), dxfText: "" }));
