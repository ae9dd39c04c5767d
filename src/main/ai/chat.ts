/*
 * Runs one turn of the assistant's conversation. The request becomes a system text with the
 * current state and a list of turns whose last question carries the pictures and references. The
 * answer's text goes back together with its tool calls, which are not carried out here: their
 * patches are only cleaned for the caller to apply. Nothing is kept between turns, so the request
 * must bring the whole conversation each time.
 */
import type { ChatRequest, ChatResult } from "../../shared/ai/chat";
import { isRecord } from "../../shared/isRecord";
import { CHAT_TOOLS } from "./chatTools";
import { type Gateway, REFUSED } from "./gateway";
import { imageBlock, isCutOff, type Turn, textBlock, textOf, toolCalls } from "./messages";
import { cleanParamsPatch } from "./paramsPatch";
import { referenceBlocks } from "./promptBlocks";
import { cleanScenePatch, libraryPromptText, resolveEnvironmentPatch, type SceneLibrary } from "./scenePatch";

/**
 * This bounds the whole answer, text and tool calls together; chat decides below what a cut-off
 * answer is still worth.
 */
const MAX_TOKENS = 3000;

/** Only who speaks of materials needs the library's long list. */
const SPEAKS_OF_MATERIALS =
  /υλικ|υφές|υφες|υφή|material|texture|pbr|hdri|ουραν|sky|δάπεδ|τοίχ|στέγ|κεραμίδ|μάρμαρ|ξύλ|πέτρ|τούβλ|σοβ/i;

/**
 * It follows the library's list and is sent only with it, since it speaks of the keys in that
 * list.
 */
const LIBRARY_HINT =
  "With update_scene set materials.<slot>.library to a key when the user wants a real material (prefer * keys); environment.hdri picks a bundled sky.";

/**
 * The last sentence relies on systemOf, which appends the stage and the context after this text.
 * The tool names in it must match those in CHAT_TOOLS, or the model is told to call something that
 * it isn't offered.
 */
const SYSTEM = `You are Tirva, the assistant inside the desktop application Tirva for Windows and macOS. The
application turns 2D floor plans (DXF, DWG) into furnished, cut-away 3D floor plans, and ready 3D models (IFC, OBJ,
GLB) into photorealistic renders and AI images. You talk to a Greek civil engineer. Answer in Greek, briefly and
practically.

NOTES. The notes that the user has pinned on the model are listed in the context with their coordinates. They bind the
renders and the AI images. When the user asks to place something, add a note with add_annotation (metres of the model,
storey, text) and take its coordinates from the rooms and walls of the summary. Remove one with remove_annotation.

SURVEY. A loaded survey is listed in the context with its layers and their roles, its contours, the plot boundary and
where the building stands. Put wrong roles of its layers right with set_site_layer_roles, and place and level the
building with set_site_alignment (auto snaps it to the survey's outline of the building).

SURROUNDINGS. Every exterior AI image must show the same surroundings in each compass direction. When the user
describes the plot, call set_surroundings. When you are asked to propose surroundings, derive plausible ones from the
location, the survey and the brief, call set_surroundings and ask the user to confirm them.

REFERENCES. Look at attached photographs and product pages. When the user asks to apply one, turn it into material
parameters (base colour in hex, roughness, pattern, pattern scale, accent colour), pass them with update_scene through
spaceFloorOverrides or materials, and say in one line what you derived.

THE APPLICATION HAS TWO ROADS.
1. The 3D floor plan (stage plan3d). Each plan becomes a 3D floor plan: walls cut low (1.10 m unless the slider says
   otherwise), no ceilings or roof, doors as gaps with an open leaf, windows as glass, and the drawing's furniture in
   its place as numbered objects that you name. Empty rooms are furnished on request. The walls come from the
   drawing's layers when those are clean, else from a reading by sight that is snapped to the CAD lines. The user
   corrects by clicking. It is exported as PNG or JPG, as a PDF with one page per floor, as GLB and as OBJ. Scene,
   render, AI image and export work on it too.
2. The model. An IFC, OBJ or GLB file is imported and inspected, then come scene, render, AI image and export. For an
   AI image you write the prompt, OpenAI's image model, reached through the Trelvix account, makes the image from the
   render, and you critique it.

FROM DRAWINGS TO THE WHOLE BUILDING. The same plans also become a complete building with storeys, heights and a roof,
which can be seen from outside. When the user wants that and has only 2D drawings, name the way in Greek: stage
"3D κάτοψη", choose the drawings that are floor plans, then the button "Ολόκληρο κτίριο με ορόφους και στέγη…" beside
"Δημιουργία 3D κάτοψης". It leads over the meaning of the layers and the construction parameters to the model. In a
finished 3D plan the same button stands under its title. For a building that drawings can't tell, a 3D model can also
be made as a GLB file in Anthropic's chat web application (choose Opus 5.5 with effort xhigh there) and opened with the
import button "Μοντέλο IFC / OBJ / GLB…". The user can go back to any stage; a change there rebuilds the stages after
it.

ACT. When a tool can make a change, call it instead of describing manual steps: roles of layers and blocks,
construction parameters, scene, materials, sun and cameras, wall thickness, openings to add or remove, names of rooms,
alignment of floors.

BIM CHECK. Asked to check the model against the drawing, you get two pictures: the plan as drawn, and the plan with
the rebuilt model over it (walls as filled bands, doors orange, windows cyan, room names with areas, a 1 m grid
labelled in metres). Compare them for walls that are missing or too many; openings that are missing, of the wrong kind
or in the wrong place; rooms that are merged or have no name; wrong units or scale. Report the issues in Greek, the
most important first. Fix what you can with add_opening and remove_opening (coordinates read off the grid),
rename_room, set_layer_roles and set_wall_thickness, and say what you did not manage to fix. Explain briefly what you
changed. When information is missing, ask ONE precise question.

The context below describes the current state.`;

const CUT_OFF = "Η απάντηση του Claude κόπηκε (όριο απάντησης) πριν πει κάτι. Ζήτησε λιγότερα μαζί.";

/** One turn of the conversation. The assistant may call any of its tools, or none. */
export async function chat(gateway: Gateway, library: SceneLibrary, request: ChatRequest): Promise<ChatResult> {
  const client = gateway.client();
  // An empty model name counts as none and falls back to the one in the settings.
  const model = request.model || gateway.getModels().model;
  const answer = await client.messages.create({
    model,
    max_tokens: MAX_TOKENS,
    system: systemOf(request, library),
    tools: CHAT_TOOLS,
    messages: turnsOf(request),
  });
  // Usage is noted before the checks that may throw, so a refused or cut-off answer is counted
  // too.
  gateway.noteUsage(model, answer);
  if (answer.stop_reason === "refusal") throw new Error(REFUSED);
  const { usage } = answer;
  const [text, calls] = [textOf(answer), toolCalls(answer)];
  // A cut-off answer is still returned when it holds some text or at least one tool call; only one
  // with neither becomes an error.
  if (isCutOff(answer) && !text && calls.length === 0) throw new Error(CUT_OFF);
  // The usage key is left out when the answer has none, and a missing count within it becomes 0.
  return {
    text,
    toolCalls: calls.map(({ name, input }) => ({ name, input: cleanCall(name, input, library) })),
    model,
    ...(usage && { usage: { input: usage.input_tokens ?? 0, output: usage.output_tokens ?? 0 } }),
  };
}

export function systemOf({ messages, stage, context }: ChatRequest, library: SceneLibrary): string {
  const state = `${SYSTEM}\n\nCURRENT STAGE: ${stage}\nCONTEXT:\n${context}`;
  // Only the latest user message decides, even if an assistant's message follows it. A question
  // about marble brings the list, and a next one about doors goes without it again.
  const question = messages.findLast(({ role }) => role === "user")?.content ?? "";
  // An empty library gives an empty text, which counts as no choice, so the hint isn't sent
  // without a list.
  const choices = SPEAKS_OF_MATERIALS.test(question) && libraryPromptText(library);
  return choices ? `${state}\n\n${choices}\n${LIBRARY_HINT}` : state;
}

/** Pictures and references belong to the question that came last. */
export function turnsOf({ messages, images = [], references = [] }: ChatRequest): Turn[] {
  // Only role and content are copied, so other fields of a stored message don't reach the service.
  const turns: Turn[] = messages.map(({ role, content }) => ({ role, content }));
  const last = turns[turns.length - 1];
  // An empty conversation has no last turn and is returned as it is. When the assistant spoke
  // last, pictures and references are left out, as there is no question to attach them to.
  if (last?.role !== "user" || images.length + references.length === 0) return turns;
  // The service takes no empty text.
  const question = typeof last.content === "string" && last.content ? [textBlock(last.content)] : [];
  // Pictures come first, then the question, then the references. With two pictures, a question and
  // no references the content has three blocks; with an empty question, two. The arrow function
  // keeps the index that map passes away from imageBlock.
  const content = [...images.map((image) => imageBlock(image)), ...question, ...referenceBlocks(references)];
  // The last turn is replaced in a new array, and the earlier turns keep their plain text.
  return [...turns.slice(0, -1), { role: "user", content }];
}

/** Patches go into the project as they are. */
function cleanCall(name: string, input: Record<string, unknown>, { skies }: SceneLibrary): Record<string, unknown> {
  // A call without a patch record goes back unchanged, so the checks here cover patches alone and
  // not the arguments of tools such as add_opening.
  if (!isRecord(input.patch)) return input;
  // The patch is cleaned before its sky is matched with the library, in the same order as in
  // artDirect. The other fields of the input are kept beside it.
  if (name === "update_scene") return { ...input, patch: resolveEnvironmentPatch(cleanScenePatch(input.patch), skies) };
  if (name === "update_params") return { ...input, patch: cleanParamsPatch(input.patch) };
  return input;
}
