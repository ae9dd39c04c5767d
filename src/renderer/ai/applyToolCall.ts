import { type Asked, askedNow, type Tool } from "./tools/asked";
import { DRAWING_TOOLS } from "./tools/drawingTools";
import { NOTE_TOOLS } from "./tools/noteTools";
import { SCENE_TOOLS } from "./tools/sceneTools";
import { SITE_TOOLS } from "./tools/siteTools";

const TOOLS = new Map<string, Tool>(
  [DRAWING_TOOLS, SCENE_TOOLS, NOTE_TOOLS, SITE_TOOLS].flatMap((tools) => Object.entries(tools)),
);

/** Each tool does one thing to the project and says in Greek what it did. None of them rebuilds the model. */
export const applyToolCall = (
  name: string,
  input: Readonly<Record<string, unknown>>,
  asked: Asked = askedNow(),
): string => TOOLS.get(name)?.(input, asked) ?? `Άγνωστο εργαλείο ${name}`;
