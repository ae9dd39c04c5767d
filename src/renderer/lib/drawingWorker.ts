import { readFloor } from "../../shared/project/readFloor";
import { takeApart } from "./drawingPieces";

self.onmessage = ({ data: [text, fileName] }: MessageEvent<[string, string]>) => {
  // The page has the text already.
  for (const message of takeApart({ ...readFloor(text, fileName), dxfText: "" })) self.postMessage(message);
};
