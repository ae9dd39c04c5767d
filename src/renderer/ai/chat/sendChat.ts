import type { ChatRequest, ChatResult } from "../../../shared/ai/chat";
import type { ChatMessage } from "../../../shared/project/project";
import type { StageId } from "../../../shared/project/stages";
import { messageOf } from "../../../shared/text/messageOf";
import { runAiAction } from "../../account/runAiAction";
import { buildModel } from "../../building/buildModel";
import { inStepOfItsOwn, keepingStale, withoutStep } from "../../store/steps";
import { store } from "../../store/store";
import { applyToolCall } from "../applyToolCall";
import { chatLine } from "../chatLine";
import { promptReferences } from "../context/promptReferences";
import { stageContext } from "../context/stageContext";
import { type Asked, askedNow } from "../tools/asked";
import { unchangedWalls, withdrawUnplaced } from "../tools/drawingTools";

type ToolCalls = ChatResult["toolCalls"];

/**
 * Asks the assistant, and lets it change the project: one answer is one step back, and its question goes along, so that
 * it isn't asked again with the next one. It stays in the log when no answer comes. `images` are PNG in base64.
 */
export async function sendChat(text: string, stage: StageId, images?: string[], withReferences = false): Promise<void> {
  const references = withReferences ? promptReferences() : [];
  const attached = images ? " 🖼" : references.length > 0 ? ` 📎${references.length}` : "";
  const asked = text + attached;
  // Who asks again after a failure doesn't say it twice.
  const last = store().project.chat.at(-1);
  const isSaid = last?.role === "user" && last.text === asked;
  const question = isSaid ? last : chatLine({ role: "user", text: asked, stage });
  await runAiAction("Το Claude απαντά…", async (ai) => {
    const seen = askedNow();
    const request: ChatRequest = {
      messages: turnsOf(store().project.chat),
      stage,
      context: stageContext(stage),
      images,
      references: references.length > 0 ? references : undefined,
    };
    const answer = await ai.answer(window.tirva.claude.chat(request));
    const steps = store().history;
    const applied = applyAll(answer.toolCalls, seen);
    const hasStep = store().history !== steps;
    const results = await ai.answer(applied);
    const toolCalls = answer.toolCalls.map(({ name }, i) => ({ name, input: results[i].line }));
    // The assistant has written its words before its tools were at work.
    const isDone = hasStep && results.some(({ isVain }) => !isVain);
    const outcome = toolCalls.length > 0 && (isDone ? !answer.text && "Έγινε." : "Δεν άλλαξε τίποτα στο έργο.");
    const text = [answer.text, outcome].filter(Boolean).join("\n") || "…";
    const told = chatLine({ role: "assistant", text, stage, toolCalls });
    if (hasStep) store().tieChat([question, told]);
  });
}

const MOST_TURNS = 16;

/**
 * What was said last, with the roles taking turns from the user on: so the service wants it. Of its tools the assistant
 * is told what became of them.
 */
export function turnsOf(log: readonly ChatMessage[]): ChatRequest["messages"] {
  const turns: ChatRequest["messages"] = [];
  for (const { role, text, toolCalls = [] } of log.filter((line) => line.role !== "system").slice(-MOST_TURNS)) {
    const results = toolCalls.length > 0 && `[tools: ${toolCalls.map(({ input }) => input).join(" · ")}]`;
    const content = [text || "(tool call)", results].filter(Boolean).join("\n");
    const last = turns.at(-1);
    if (last?.role === role) last.content += `\n${content}`;
    else turns.push({ role: role as "user" | "assistant", content });
  }
  return turns[0]?.role === "user" ? turns : [{ role: "user", content: "(έναρξη συνομιλίας)" }, ...turns];
}

/** Tools that change what the model is built from. */
const REBUILDING: ReadonlySet<string> = new Set([
  "set_layer_roles",
  "set_block_roles",
  "set_wall_thickness",
  "update_params",
  "set_floor_alignment",
  "add_opening",
  "remove_opening",
  "rename_room",
]);

interface Result {
  line: string;
  /** The new model shows nothing of it. */
  isVain?: boolean;
}

/** Answers what each call did. */
async function applyAll(calls: ToolCalls, asked: Asked): Promise<Result[]> {
  if (calls.length === 0) return [];
  const results = inStepOfItsOwn(() => calls.map((call): Result => ({ line: applyOne(call, asked) })));
  const { bim: before } = store().project;
  if (!before || !calls.some(({ name }) => REBUILDING.has(name))) return results;
  const bim = await buildModel();
  if (!bim) return results;
  const withdrawn = (input: ToolCalls[number]["input"]) =>
    withoutStep(() => keepingStale(() => withdrawUnplaced(input, asked, bim)));
  return results.map((result, i) => {
    const { name, input } = calls[i];
    const line =
      (name === "add_opening" && withdrawn(input)) || (name === "set_wall_thickness" && unchangedWalls(before, bim));
    return line ? { line, isVain: true } : result;
  });
}

/** One that fails leaves the others alone. */
function applyOne({ name, input }: ToolCalls[number], asked: Asked): string {
  try {
    return applyToolCall(name, input, asked);
  } catch (error) {
    return `Σφάλμα στο ${name}: ${messageOf(error)}`;
  }
}
