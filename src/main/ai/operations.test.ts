import { expect, it } from "vitest";
import { logIn } from "../fixtures/account";
import { aiHandlers } from "./aiHandlers";
import { FULL, LEAST } from "./fixtures/requests";
import { openGateway } from "./gateway";

/** What a screen finds in the answers that are made from the requests. */
const FOUND = {
  "claude:interpret": { layers: [{ name: "TOIXOI", role: "wall" }], source: "claude" },
  "claude:artDirect": { exposure: 1.1, materials: { exteriorWall: { name: "Ζεστός σοβάς" } }, night: true },
  "claude:critique": { score: 7, adjustments: { exposure: 1.05 } },
  "claude:extractSheet": { room: { room: "ΣΑΛΟΝΙ", items: [{ offset: 0 }, { fromNote: 1 }], fromImageIds: ["AI1"] } },
  "claude:chat": { text: "Έγινε.", toolCalls: [{ name: "add_opening", input: { kind: "door", x: 1 } }] },
  "claude:imagePrompt": { notesHonoured: [1], room: expect.stringContaining("ΣΑΛΟΝΙ"), settings: {} },
  "claude:analyseSite": { items: expect.objectContaining({ length: 8 }) },
  "claude:studyFolder": {
    sheets: [
      { id: "s1", origin: "cad", sizeM: [12, 8] },
      { id: "s2", storey: null },
    ],
  },
  "claude:tracePlan": { rooms: [{ name: "ΣΑΛΟΝΙ", position: [4, 5] }], walls: expect.objectContaining({ length: 5 }) },
  "claude:mapSheets": { drawings: [{ pieces: [1], kind: "plan", storey: 0 }, { pieces: [2] }], ignored: [] },
  "claude:readSite": { boundary: 1, building: 2, roads: [3] },
  "claude:reviewWalls": { wrong: [], accept: [3], verdicts: expect.objectContaining({ length: 3 }) },
  "claude:nameFurniture": {
    items: [
      { n: 1, is: "bed" },
      { n: 2, is: "chair" },
    ],
  },
  "claude:checkPlan": { ok: true },
  "claude:furnishRooms": { items: [{ room: "S0-0", kind: "sofa", center: [2.5, 2] }] },
  "claude:fitElevations": { done: true, effort: "medium" },
};

it("asks everything, with all there is to say and with the least", async () => {
  const { settings, account, charges } = await logIn();
  const handlers = aiHandlers(openGateway(settings, account), account) as unknown as Record<
    string,
    (request: unknown) => Promise<unknown>
  >;
  for (const [channel, found] of Object.entries(FOUND)) {
    expect(await handlers[channel](FULL[channel as keyof typeof FULL]), channel).toMatchObject(found);
    expect(await handlers[channel](LEAST[channel as keyof typeof LEAST]), channel).toBeTruthy();
  }
  expect(charges()).toHaveLength(32);
});
