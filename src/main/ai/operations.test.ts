/*
 * Runs the handlers of the AI channels against a backend that can be told to fail in a given way.
 * The requests come from two fixtures, one with all fields filled and one with the least, and each
 * test starts its own app, gateway and backend. Checks look at the cleaned answer, at the requests
 * that the backend recorded, or at the charges.
 */
import { expect, it } from "vitest";
import { logIn } from "../fixtures/account";
import { aiHandlers } from "./aiHandlers";
import { fitElevations } from "./elevationFit";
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
  "claude:fitElevations": { storeyLevels: [3.2], effort: "medium" },
};

type Handler = (request: unknown) => Promise<unknown>;

/**
 * The cast gives up the type of each channel, so that the tests can loop over channels by name.
 */
async function start() {
  const app = await logIn();
  const gateway = openGateway(app.settings, app.account);
  const handlers = aiHandlers(gateway, app.account) as unknown as Record<string, Handler>;
  return { ...app, gateway, handlers };
}

// `FOUND` lists what must be in the answer to the full request; further fields don't matter. The
// least request just has to give an answer. The channel goes along as the message, to tell which
// one failed.
it("asks everything, with all there is to say and with the least", async () => {
  const { handlers, charges } = await start();
  for (const [channel, found] of Object.entries(FOUND)) {
    expect(await handlers[channel](FULL[channel as keyof typeof FULL]), channel).toMatchObject(found);
    expect(await handlers[channel](LEAST[channel as keyof typeof LEAST]), channel).toBeTruthy();
  }
  // 16 channels with two requests each: one charge for every question, so a hidden repeat would
  // show here.
  expect(charges()).toHaveLength(32);
});

// A handler may answer or reject, and both end up in `told`. An answer turns into JSON that starts
// with a brace, an error message into a quoted string, so the last alternative of the pattern is
// the one sentence that is allowed: that no walls were given.
it("makes of fields that are all wrong an answer without them, or one sentence", async () => {
  const { handlers, backend } = await start();
  backend.fault("wrong types", { times: Number.POSITIVE_INFINITY });
  for (const [channel, request] of Object.entries(FULL)) {
    const told = await handlers[channel](request).catch(({ message }) => message);
    expect(JSON.stringify(told), channel).toMatch(/^\{.*"model"|^\{"materials"|δεν έδωσε τοίχους/);
    expect(JSON.stringify(told), channel).not.toContain("spaceship");
  }
});

it("fits elevations without the effort that is refused, and once more with less when nothing was left", async () => {
  const { gateway, backend } = await start();
  const ask = () => fitElevations(gateway, FULL["claude:fitElevations"]);
  // Keeps the calls to the messages path and shows the effort that each was sent with, undefined
  // when it had none.
  const efforts = () =>
    backend.requests.filter(({ path }) => path.endsWith("/messages")).map(({ body }) => body?.output_config);
  backend.fault("effort refused");
  expect(await ask()).not.toHaveProperty("effort");
  backend.fault("limit before the call");
  expect(await ask()).toMatchObject({ effort: "low" });
  // Two requests for each of the two calls so far. The refused effort is left out of the repeat,
  // but the next call starts with medium again: the refusal isn't remembered.
  expect(efforts()).toEqual([{ effort: "medium" }, undefined, { effort: "medium" }, { effort: "low" }]);
  // Both attempts, medium and low, are cut off now, and there is no third.
  backend.fault("limit before the call", { times: 2 });
  await expect(ask()).rejects.toThrow("Η προσαρμογή στις όψεις κόπηκε (όριο απάντησης)");
});

it("says why the chat has no answer", async () => {
  const { handlers, backend } = await start();
  // Should the chat answer after all, `told` gives an object and not a message, and the checks
  // below fail.
  const told = async (fault: Parameters<typeof backend.fault>[0]) => {
    backend.fault(fault);
    return handlers["claude:chat"](FULL["claude:chat"]).catch(({ message }) => message);
  };
  expect(await told("refusal")).toContain("φίλτρο ασφαλείας");
  expect(await told("limit before the call")).toContain("κόπηκε");
});
