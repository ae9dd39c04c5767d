import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { loadImage } from "@napi-rs/canvas";
import { afterAll, beforeAll, expect, it } from "vitest";
import { type BackendStandIn, startBackend } from "../src/main/backend/standIn";
import type { Project } from "../src/shared/project/project";
import { type App, startApp } from "./app";
import { dropFile } from "./dropFile";
import { ROOM_PLAN } from "./roomPlan";
import { signIn } from "./signIn";

let app: App;
let backend: BackendStandIn;
beforeAll(async () => {
  backend = await startBackend();
  app = await startApp();
  await signIn(app, backend);
  await openRoom();
});
afterAll(() => Promise.all([app?.stop(), backend?.stop()]));

const stage = (name: string) =>
  app.page.getByRole("navigation", { name: "Στάδια" }).getByRole("button", { name }).click();
const step = (name: string) => app.page.getByRole("button", { name }).and(app.page.locator(":enabled"));
const save = (name: string): Promise<Project> => app.saveProject(join(app.userData, `${name}.tirva.json`));

/** A room with a sofa, seen by two cameras. */
async function openRoom(): Promise<void> {
  const { page } = app;
  await dropFile(page, "Σπίτι.dxf", ROOM_PLAN);
  await app.asBuilding();
  await page.getByRole("button", { name: "Αποδοχή ερμηνείας → Παράμετροι" }).click();
  await stage("Μοντέλο BIM");
  await page.getByText("ΣΑΛΟΝΙ").first().waitFor();
  await stage("Σκηνή & Υλικά");
  await page.getByRole("tab", { name: "Φως & έκθεση" }).click();
  await page.getByLabel("Ποιότητα προεπισκόπησης / περιήγησης").selectOption("fast");
  const project = await save("σπίτι");
  const { scene } = project;
  const inside = scene?.cameras.find(({ type }) => type === "interior");
  if (!scene || !inside) throw new Error("The room has no camera");
  const second = { ...inside, id: "second", name: "Από το παράθυρο", position: [4, 0.8, 1.5], target: [4, 5, 1.2] };
  const sofa = { id: "A1", text: "λινός καναπές", kind: "sofa", storey: 0, position: [4.5, 5], z: 0, room: "ΣΑΛΟΝΙ" };
  const body = { placeholder: true, size: { w: 2.2, d: 0.9, h: 0.8 }, rotationDeg: 0, createdAt: "" };
  const path = join(app.userData, "δύο θέες.tirva.json");
  const cameras = [...scene.cameras, second];
  const furnished = {
    ...project,
    annotations: [{ ...sofa, ...body }],
    scene: { ...scene, cameras, activeCameraId: inside.id },
  };
  writeFileSync(path, JSON.stringify(furnished));
  await page.getByRole("button", { name: "Άνοιγμα έργου" }).click();
  await app.choosePath(path);
  await stage("AI εικόνα");
  await page.getByLabel("Μέγεθος").selectOption("1024 × 768 (SD 1.5)");
}

/** What was asked of the services since the last time. */
function asked(): string[] {
  const paths = backend.requests.map(({ path }) => path).filter((path) => /messages|edits/.test(path));
  backend.requests.length = 0;
  return paths.map((path) => (path.includes("edits") ? "image" : "Claude"));
}

it("makes a photograph of a view, and corrects it once when it contradicts the first one", async () => {
  const { page } = app;
  asked();
  await step("1. Λήψη βάσης").click();
  await page.getByText("«λινός καναπές»").waitFor();
  await step("2. Prompt από Claude").click();
  await step("3. Δημιουργία εικόνας").dblclick();
  await page.getByText("AI εικόνες (1)").waitFor();
  await step("4. Αξιολόγηση").waitFor();
  expect(asked()).toEqual(["Claude", "image", "Claude"]);

  await page.getByRole("button", { name: "Θέα 3D" }).click();
  await page.getByLabel("Κάμερα", { exact: true }).selectOption("Από το παράθυρο");
  const issues = [{ severity: "high", description: "Ασυνέπεια: άλλος καναπές" }];
  backend.answerTool("critique_render", { score: 4, summary: "", issues, adjustments: {} });
  await step("2. Prompt από Claude").click();
  await step("3. Δημιουργία εικόνας").click();
  await page.getByText("AI εικόνες (3)").waitFor();
  await step("4. Αξιολόγηση").waitFor();
  expect(asked()).toEqual(["Claude", "image", "Claude", "Claude", "image", "Claude"]);

  const { aiImages, ai } = await save("εικόνες");
  const [third, second, first] = aiImages;
  expect([third, second, first].map(({ excluded }) => !!excluded)).toEqual([false, true, false]);
  expect([second, third].map(({ consistencyFrom }) => consistencyFrom)).toEqual([[first.id], [first.id]]);
  expect(ai.rooms?.ΣΑΛΟΝΙ.fromImageIds).toEqual([first.id, third.id]);
});

it("changes an image where a comment points, and saves it", async () => {
  const { page } = app;
  await page.getByText("💬 Σχόλια πάνω σε αυτή την εικόνα").click();
  await page.getByRole("button", { name: "Σχόλιο σε σημείο της εικόνας" }).click();
  await page.keyboard.type("πιο ανοιχτό ξύλο");
  await step("Διόρθωση της εικόνας με τα σχόλια (1)").click();
  await page.getByText("AI εικόνες (4)").waitFor();
  await step("4. Αξιολόγηση").waitFor();
  expect(asked()).toEqual(["Claude", "image", "Claude"]);
  const path = join(app.userData, "εικόνα.png");
  await page.getByRole("button", { name: "PNG" }).click();
  await app.choosePath(path);
  await page.getByRole("status").getByText(path).waitFor();
  expect((await loadImage(path)).width).toBeGreaterThan(1000);
});

it("stops a batch after the call under way, and keeps what came", async () => {
  const { page } = app;
  backend.fault("late", { at: "/openai/v1/images/edits" });
  await step("▶ Όλοι οι χώροι").click();
  await page.getByText("Δημιουργία εικόνας (OpenAI μέσω Trelvix)…").first().waitFor();
  await page.getByRole("button", { name: "Διακοπή" }).click();
  await page.getByText(/Batch ολοκληρώθηκε \(1\/2\)/).waitFor();
  expect(asked()).toEqual(["Claude", "image"]);
  expect((await save("batch")).aiImages).toHaveLength(5);
});

it("keeps an image from a project that it wasn't made for", async () => {
  const { page } = app;
  backend.fault("late", { at: "/openai/v1/images/edits" });
  await step("3. Δημιουργία εικόνας").click();
  await page.getByText("Δημιουργία εικόνας (OpenAI μέσω Trelvix)…").first().waitFor();
  await page.keyboard.press("Control+N");
  await page.getByRole("alert").getByText("η απάντηση του AI δεν χρησιμοποιήθηκε").waitFor();
  const { aiImages, chat, renders } = await save("νέο");
  expect([aiImages, chat, renders]).toEqual([[], [], []]);
});
