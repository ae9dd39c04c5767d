import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
import { type BackendStandIn, startBackend } from "../src/main/backend/standIn";
import { type App, startApp } from "./app";
import { dropFile } from "./dropFile";
import { ROOM_PLAN } from "./roomPlan";
import { signIn } from "./signIn";

let app: App;
let backend: BackendStandIn;
beforeAll(async () => {
  backend = await startBackend();
  app = await startApp();
  // Needs both: the backend to sign in to, and the application that does it.
  await signIn(app, backend);
});
afterAll(() => Promise.all([app?.stop(), backend?.stop()]));

/** The stand-in makes the calls that a message names. */
const CHANGES = `Πέτρα στην όψη, τζάκι και μια πόρτα
/tool update_scene {"patch":{"materials":{"exteriorWall":{"name":"Πέτρα","pattern":"stone","baseColor":"#a08c74","roughness":0.9,"metalness":0,"patternScale":1}}}}
/tool add_annotation {"x":1.2,"y":3,"text":"τζάκι από πέτρα"}
/tool add_opening {"kind":"door","x":7.9,"y":3,"width":1}`;

it("changes the project with its tools, and one step back takes the answer back", async () => {
  const { page } = app;
  const chat = page.getByRole("complementary", { name: "Claude" });
  await dropFile(page, "Σπίτι.dxf", ROOM_PLAN);
  await app.asBuilding();
  await page.getByRole("button", { name: "Αποδοχή ερμηνείας → Παράμετροι" }).click();
  await page
    .getByRole("button", { name: /Μοντέλο BIM/ })
    .first()
    .click();
  const box = chat.getByLabel("Μήνυμα προς το Claude");
  await box.fill(CHANGES);
  await box.press("Enter");
  // One line sums up the three calls in the order of the message, so waiting for it makes sure
  // that all of them have run before the project is saved.
  await chat.getByText(/⚙ Σκηνή: materials · Σημείωση #1 .* · Προστέθηκε πόρτα 1 m στο \(7.90, 3.00\)/).waitFor();
  // Saved projects lie in the user data, which stop() deletes, so they need no cleanup of their
  // own. Their names differ because a file that exists already counts as saved.
  const changed = await app.saveProject(join(app.userData, "a.tirva.json"));
  expect(changed.scene?.materials.exteriorWall.name).toBe("Πέτρα");
  expect(changed.annotations).toHaveLength(1);
  expect(changed.bim?.openings.map(({ kind }) => kind).sort()).toEqual(["door", "window"]);

  // A single step back has to undo the material, the note and the door together, since they came
  // with one answer.
  await page.getByTitle(/^Αναίρεση/).click();
  await page.getByText("0 / 1", { exact: true }).waitFor();
  const before = await app.saveProject(join(app.userData, "b.tirva.json"));
  expect(before.scene?.materials.exteriorWall.name).not.toBe("Πέτρα");
  expect(before.annotations).toEqual([]);
});

it("checks the model against its drawing with two pictures, and mends it", async () => {
  const { page } = app;
  // Set before the click, so that the check's request already finds this answer waiting.
  backend.answerTool("add_opening", { kind: "window", x: 0.1, y: 3, width: 1.2 });
  await page.getByRole("button", { name: /Έλεγχος BIM από Claude/ }).click();
  await page.getByText("⚙ Προστέθηκε παράθυρο 1.2 m στο (0.10, 3.00)").waitFor();
  await page.getByText("0 / 2", { exact: true }).waitFor();
  const { messages } = backend.requests.findLast(({ path }) => path.endsWith("/messages"))?.body ?? {};
  // Counts the image blocks in the serialised text, however deep they are nested in the messages.
  expect(JSON.stringify(messages).match(/"type":"image"/g)).toHaveLength(2);
});

it("says that no answer came, and asks again with one click", async () => {
  const chat = app.page.getByRole("complementary", { name: "Claude" });
  const box = chat.getByLabel("Μήνυμα προς το Claude");
  // The fault has to be in place before the message is sent.
  backend.fault("too many for an hour");
  await box.fill("Πόσοι χώροι είναι;");
  await box.press("Enter");
  await chat.getByText("Δεν ήρθε απάντηση.").waitFor();
  await chat.getByRole("button", { name: "Ξανά" }).click();
  await chat.getByText("Σε ακούω.").waitFor();
  // Asking again must reuse the question that is already in the chat, not add it a second time.
  expect(await chat.getByText("Πόσοι χώροι είναι;").count()).toBe(1);
});

it("stays open once for an answer that is paid for, and says why", async () => {
  const { page } = app;
  const box = page.getByLabel("Μήνυμα προς το Claude");
  backend.fault("late");
  await box.fill("Τι ύψος έχει;");
  await box.press("Enter");
  // Leaving too early would prove nothing: the exit is chosen only once the page shows that an
  // answer is pending.
  await page.getByText("Το Claude απαντά…").first().waitFor();
  await page.getByRole("menuitem", { name: "Αρχείο" }).click();
  await page.getByRole("menuitem", { name: "Έξοδος" }).click();
  const warning = page.getByRole("alert").getByText("αν κλείσεις τώρα, χάνεται");
  await warning.waitFor();
  // The late answer does arrive, which shows that the application stayed open, and the warning
  // then goes by itself.
  await page.getByText("Το Claude απαντά…").first().waitFor({ state: "detached" });
  await warning.waitFor({ state: "detached" });
});

it("keeps an answer from a project that it wasn't made for", async () => {
  const { page } = app;
  const box = page.getByLabel("Μήνυμα προς το Claude");
  backend.fault("late");
  // Used unhandled, this message would add a material, a note and a door, so an empty project at
  // the end shows that none of its calls reached it.
  await box.fill(CHANGES);
  await box.press("Enter");
  await page.getByText("Το Claude απαντά…").first().waitFor();
  // Typed after sending, to see that neither the new project nor the dropped answer clears a
  // question that is half written.
  await box.fill("μισή ερώτηση");
  await page.keyboard.press("Control+N");
  await page.getByText("Το Claude απαντά…").first().waitFor({ state: "detached" });
  await page.getByRole("alert").getByText("η απάντηση του AI δεν χρησιμοποιήθηκε").waitFor();
  expect(await box.inputValue()).toBe("μισή ερώτηση");
  const { chat, scene, annotations } = await app.saveProject(join(app.userData, "c.tirva.json"));
  expect([chat, scene, annotations]).toEqual([[], null, []]);
});
