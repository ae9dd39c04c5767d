/*
 * Checks how the gateway asks for a tool call, tries again and reports failures, by running the
 * plan check against a fixture backend that can be told to misbehave. start logs in afresh for
 * each test, and its ask gives either the result or the text that describes the error. The tests
 * compare that with the requests the backend received and with the charges.
 */
import { inspect } from "node:util";
import { expect, it } from "vitest";
import type { CheckPlanRequest } from "../../shared/ai/planReading";
import type { FaultName } from "../backend/faults";
import { describeError } from "../errors/describeError";
import { logIn } from "../fixtures/account";
import { openGateway } from "./gateway";
import { checkPlan } from "./planCheck";
import { runToolOperation } from "./toolOperation";

const PIXEL = "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";

const QUESTION: CheckPlanRequest = {
  name: "σπίτι.dwg",
  title: "Ισόγειο",
  planImageBase64: PIXEL,
  imageBase64: PIXEL,
  gridStepM: 1,
  walls: [{ n: 1, lengthM: 4, thickness: 0.25 }],
  ...{ openings: [], rooms: [], outside: [], freeEnds: [], stairs: [] },
};

async function start() {
  const app = await logIn();
  const gateway = openGateway(app.settings, app.account);
  const token = app.account.accountToken();
  // A failure resolves to a string instead of rejecting, so a test can tell it from a result by
  // its type.
  const ask = (model?: string) =>
    runToolOperation(gateway, checkPlan, { ...QUESTION, model }).catch((error) => {
      // With showHidden and unlimited depth the search also covers non-enumerable properties and
      // nested objects, so the account token must not turn up at any level of the error.
      expect(inspect(error, { depth: null, showHidden: true })).not.toContain(token);
      return describeError(error, true);
    });
  // Keeps only calls to the messages endpoint, so that other requests of the app don't disturb the
  // counts.
  const bodies = () => app.backend.requests.filter(({ path }) => path.endsWith("/messages")).map(({ body }) => body!);
  return { ...app, gateway, ask, bodies };
}

it("asks for a call in words, since the usual models can't be forced", async () => {
  const { ask, bodies, charges, gateway } = await start();
  expect(await ask()).toMatchObject({ ok: true, model: "claude-sonnet-5-5" });
  expect(bodies()).toMatchObject([{ tool_choice: { type: "auto" }, output_config: { effort: "high" } }]);
  expect(bodies()[0].system).toContain('MUST respond by calling the "submit_plan_check" tool');
  expect(charges()).toHaveLength(1);
  expect(gateway.tokenUsage()).toMatchObject({ "claude-sonnet-5-5": { calls: 1 } });
});

it("forces a model that takes it, and remembers one that doesn't", async () => {
  const { ask, bodies, backend } = await start();
  await ask("claude-haiku-5-5");
  expect(bodies()[0].tool_choice).toEqual({ type: "tool", name: "submit_plan_check" });
  // The wording matters: the gateway recognises a refused tool choice by a 400 whose message has
  // words such as "tool_choice" or "thinking". Nothing in it matches the pattern for effort, which
  // would be handled first, by sending the request again without effort.
  const message = "Thinking may not be enabled when tool_choice forces tool use.";
  backend.answerNext({ status: 400, body: { error: { message } } }, "/anthropic/v1/messages");
  await ask("claude-haiku-5-5");
  await ask("claude-haiku-5-5");
  // Three questions make four requests: the second was refused and sent again with "auto", and the
  // third began with "auto".
  expect(bodies().map(({ tool_choice }) => (tool_choice as { type: string }).type)).toEqual([
    "tool",
    "tool",
    "auto",
    "auto",
  ]);
});

const RIGHT = "ok";
const NO_CALL = "Το Claude δεν επέστρεψε έλεγχο (χωρίς tool call).";
const CUT_OFF = "Ο έλεγχος του μοντέλου κόπηκε (όριο απάντησης).";
const NO_CONNECTION = "Δεν υπάρχει σύνδεση με τον server του Trelvix.";

/** What the user gets, the requests that were sent, and how many of them were charged. */
it.each<[FaultName, string, number, number]>([
  ["session ended", "Η σύνδεση με το Trelvix έληξε — συνδέσου ξανά", 1, 0],
  ["no credits", "η κλήση χρειάζεται έως 1.200 cr., υπόλοιπο 300 cr.", 1, 0],
  ["no credits, unexplained", "Ανεπαρκή credits — αγόρασε πακέτο", 1, 0],
  ["too many", "Προσωρινό όριο ρυθμού (429).", 2, 0],
  ["too many for an hour", "Προσωρινό όριο ρυθμού (429).", 1, 0],
  ["server error", "Σφάλμα διακομιστή (500): η βάση δεν απαντά.", 2, 0],
  ["not set up", "Δεν χρεώθηκαν credits. Δεν είναι προσωρινό", 2, 0],
  ["overloaded 529", "Προσωρινό σφάλμα διακομιστή (529).", 2, 0],
  ["login page", "Η απάντηση δεν ήρθε από τον server του Trelvix", 1, 0],
  ["cut before the head", NO_CONNECTION, 1, 0],
  ["cut within", NO_CONNECTION, 1, 1],
  ["early end", "κόπηκε στη μέση και δεν χρησιμοποιήθηκε. Αν χρεώθηκε, φαίνεται στο υπόλοιπο", 1, 1],
  ["drips", RIGHT, 1, 1],
  ["refusal", "Το Claude δεν απάντησε σε αυτό το αίτημα", 1, 1],
  ["text first", RIGHT, 2, 2],
  ["only thinking", NO_CALL, 2, 2],
  ["nothing", NO_CALL, 2, 2],
  ["limit before the call", CUT_OFF, 3, 3],
  ["limit within the call", CUT_OFF, 1, 1],
  ["effort refused", RIGHT, 2, 1],
  ["wrong types", RIGHT, 1, 1],
])("meets: %s", async (fault, told, sent, charged) => {
  const { ask, bodies, charges, backend } = await start();
  // The fault is set to stay, so the counts show where the gateway gives up. In "limit before the
  // call" it steps the effort down from high to low, three charged requests in all; in "only
  // thinking" it reminds once, which makes two.
  backend.fault(fault, { times: Number.POSITIVE_INFINITY });
  const answer = await ask();
  // A result whose ok is false becomes false here and fails the comparison, so RIGHT stands only
  // for a success.
  expect(typeof answer === "string" ? answer : answer.ok && RIGHT).toContain(told);
  expect([bodies().length, charges().length]).toEqual([sent, charged]);
});

it("sends an answer back as it came, and a reminder behind it", async () => {
  const { ask, bodies, backend } = await start();
  backend.fault("text first");
  await ask();
  // The first answer was plain text, which may go back as the assistant's turn, so the reminder
  // forms a user turn of its own instead of being added to the first question.
  const [, told] = bodies();
  expect(told.messages).toMatchObject([
    { role: "user" },
    { role: "assistant", content: [{ type: "text", text: "Το είδα." }] },
    { role: "user", content: [{ text: 'Call the "submit_plan_check" tool now with your answer.' }] },
  ]);
});

it("says what is missing before anything is sent", async () => {
  const { ask, bodies, account } = await start();
  await account.logout();
  expect(await ask()).toContain("Δεν υπάρχει σύνδεση με λογαριασμό Trelvix");
  // The empty list shows that the sentence came before any call to the messages endpoint.
  expect(bodies()).toEqual([]);
});
