/*
 * Follows a user's whole way through the app: refused files, a large drawing, a house from a
 * dropped plan, an upper storey of its own, a folder of drawings, and recovery after a restart.
 * The tests run on one app and build on each other: the house made in the third gets its new
 * storey in the fourth, is renamed and left in the fifth, and is looked for among the older copies
 * in the last. Most drawings arrive by dropping, and results are checked in the project file that
 * the app saves.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
import { arc, dxf, line, polyline, text } from "../src/shared/dxf/fixtures/drawing";
import { drawnPlan } from "../src/shared/reading/fixtures/drawnPlan";
import { type App, startApp } from "./app";
import { dropFile } from "./dropFile";

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

/** Two rooms of 10 × 8 m with a door between them, drawn in centimetres although the header says millimetres. */
const HOUSE = dxf({
  units: 4,
  entities: [
    polyline("0 0, 1000 0, 1000 800, 0 800", "ΤΟΙΧΟΙ", { closed: true }),
    polyline("25 25, 975 25, 975 775, 25 775", "ΤΟΙΧΟΙ", { closed: true }),
    ...["500 25, 500 300", "510 25, 510 300", "500 390, 500 775", "510 390, 510 775"].map((ends) => line(ends, "M1")),
    ...["500 300, 510 300", "500 390, 510 390"].map((ends) => line(ends, "M1")),
    line("510 300, 600 300", "ΠΟΡΤΕΣ"),
    arc("510 300", 90, 0, 90, "ΠΟΡΤΕΣ"),
    text("ΣΑΛΟΝΙ", "200 400", "ΚΕΙΜΕΝΑ", 20),
    text("ΚΟΥΖΙΝΑ", "700 500", "ΚΕΙΜΕΝΑ", 20),
  ],
});

/**
 * A function and not a constant, because app is set only in beforeAll, and because a call after
 * the restart then asks the page that app has at that time.
 */
const offerOfCopy = () => app.page.getByRole("region", { name: "Επαναφορά αυτόματης αποθήκευσης" });
const drop = (name: string, content: string) => dropFile(app.page, name, content);

/** The project as the user saves it. */
const saved = (name: string) => app.saveProject(join(app.userData, name));

it("refuses what holds no drawing, and leaves the project as it was", async () => {
  const { page } = app;
  // The extension and the content both belong to a picture, so nothing here can be read as a
  // drawing.
  await drop("όψη.jpg", "\xff\xd8\xff\xe0 JFIF");
  await page.getByRole("alert").getByText("Δεν βρέθηκε σχέδιο").waitFor();
  await page.keyboard.press("Control+O");
  // This one comes through the open dialog instead of a drop, and gets a message of its own.
  await app.choosePath(join(app.userData, "tirva-config.json"));
  await page.getByRole("alert").getByText("Δεν βρέθηκαν αρχεία που να μπορεί να διαβάσει η Tirva").waitFor();
  await page.getByRole("button", { name: "Εισαγωγή μοντέλου" }).click();
});

it("reads a large drawing beside the page", async () => {
  const { page } = app;
  // 20,000 horizontal lines, one unit apart; the page has to show exactly this count once they are
  // read.
  const rows = Array.from({ length: 20_000 }, (_, i) => line(`0 ${i}, 100 ${i}`));
  await drop("Μεγάλο.dxf", dxf({ units: 5, entities: rows }));
  await page.getByText("20000 οντότητες").waitFor();
  // Clears the large drawing away, so that the next test's plan starts a project instead of
  // joining this one.
  await page.keyboard.press("Control+N");
});

it("leads from a dropped plan over its interpretation and parameters to a building", async () => {
  const { page } = app;
  await drop("Μονοκατοικία.dxf", HOUSE);
  await app.asBuilding();
  // The outline is 1000 × 800 units. Read as millimetres, as the header says, that is 1.0 × 0.8 m;
  // as centimetres it is the 10.0 × 8.0 m waited for below.
  await page.getByLabel("Μονάδα σχεδίου").selectOption("cm");
  await page.getByText("10.0 × 8.0 m").waitFor();
  // The layer name M1 says nothing of its use, though it holds the lines of the wall between the
  // rooms, so the role is chosen by hand.
  await page.getByLabel("Ρόλος: M1").selectOption("wall_partition");
  await page.getByText("χειροκίνητη επεξεργασία").waitFor();
  await page.getByRole("button", { name: "Αποδοχή ερμηνείας → Παράμετροι" }).click();

  await page.getByLabel("Όροφοι (αντίγραφα κάτοψης)").fill("2");
  await page.getByLabel("Ύψος ορόφου (m)").fill("");
  // Typed key by key into the field that fill has emptied and focused, so that the half-finished
  // values on the way are met as well. The decimal comma must give 3.25.
  await page.keyboard.type("3,25");
  await page.getByLabel("Τύπος").selectOption("gable");
  await page.getByLabel("Κορφιάς").selectOption("short");
  // Going to the short side and back must leave no trace: the comparison of the roof below has no
  // entry for the ridge.
  await page.getByLabel("Κορφιάς").selectOption("long");
  await page.getByLabel("Γείσο πάνω από πλάκα (m)").fill("");
  await page.keyboard.type("-0.5");
  // The negative value is typed only to be replaced. With 0 the compared roof has no entry for the
  // eaves either.
  await page.getByLabel("Γείσο πάνω από πλάκα (m)").fill("0");
  await page.getByRole("button", { name: "Δημιουργία BIM →" }).click();
  // The button is there during the earlier steps too, so the wait is for the moment when it is
  // marked as the current one.
  await page.getByRole("button", { name: "Μοντέλο BIM" }).and(page.locator("[aria-current]")).waitFor();

  const { name, params, bim } = await saved("μονοκατοικία.tirva.json");
  expect(name).toBe("Μονοκατοικία");
  expect(params).toMatchObject({ storeys: 2, storeyHeight: 3.25 });
  // Unlike toMatchObject, toEqual also fails on a further entry with a value, which is how
  // leftovers of the choices above would show.
  expect(params?.roof).toEqual({ type: "gable", pitchDeg: 25, overhang: 0.5, parapet: 0.6 });
  expect(bim?.storeys.map(({ elevation }) => elevation)).toEqual([0, 3.25]);
  expect(bim?.roof?.type).toBe("gable");
  // Each storey is a copy of the same plan with one door and two rooms, so two storeys give 2 and
  // 4.
  expect(bim?.stats).toMatchObject({ doors: 2, spaces: 4 });
  // The roof hangs over by half a metre.
  expect(bim?.bbox).toMatchObject({ minX: -0.5, maxX: 10.5, minY: -0.5, maxY: 8.5 });
});

it("gives the upper storey a plan of its own", async () => {
  const { page } = app;
  await page.getByRole("button", { name: "Εισαγωγή μοντέλου" }).click();
  // The same house with one room renamed, so that the room names alone tell which plan a storey
  // was built from.
  await drop("όροφος.dxf", HOUSE.replaceAll("ΣΑΛΟΝΙ", "ΓΡΑΦΕΙΟ"));
  await page.getByRole("status").getByText("Προστέθηκε ο όροφος: 1ος όροφος").waitFor();
  // Unit and role are set again because they belong to the new drawing, whose header says
  // millimetres as well.
  await page.getByLabel("Μονάδα σχεδίου").selectOption("cm");
  await page.getByLabel("Ρόλος: M1").selectOption("wall_partition");

  // Typing a name is one step back, and neither that nor a click into the field goes to another floor.
  await page.getByRole("button", { name: "Εισαγωγή μοντέλου" }).click();
  const names = page.getByRole("textbox", { name: "Όνομα ορόφου" });
  await names.first().fill("Κάτω");
  // A real click and real keys instead of fill, since it is the click into the field that must not
  // change the floor.
  await names.last().click();
  await page.keyboard.press("Control+A");
  await page.keyboard.type("Σοφίτα");
  // The upper floor's file name still being shown proves that the page has stayed on that floor.
  await page.getByText("όροφος.dxf", { exact: true }).waitFor();
  // Six letters were typed, yet one undo has to bring the whole old name back.
  await page.getByRole("button", { name: "↶" }).click();
  expect(await names.last().inputValue()).toBe("1ος όροφος");

  await page.getByRole("button", { name: "Παράμετροι" }).click();
  const upper = page.getByRole("combobox", { name: "1ος όροφος" });
  // The upper storey has to use its own plan, not a copy of the ground floor.
  expect(await upper.locator("option:checked").textContent()).toBe("1ος όροφος");
  await page.getByRole("button", { name: "Δημιουργία BIM →" }).click();
  await page.getByRole("heading", { name: "Μοντέλο BIM" }).waitFor();
  const { bim } = await saved("διώροφο.tirva.json");
  // The storey number goes in front of each name, so that a room on the wrong storey fails the
  // comparison; sorting makes the order of the spaces irrelevant.
  const rooms = bim?.spaces.map(({ storey, name }) => `${storey} ${name}`);
  expect(rooms?.sort()).toEqual(["0 ΚΟΥΖΙΝΑ", "0 ΣΑΛΟΝΙ", "1 ΓΡΑΦΕΙΟ", "1 ΚΟΥΖΙΝΑ"]);
});

it("makes the storeys of a dropped folder one house, which one step back takes away", async () => {
  const { page } = app;
  // A name of its own makes this project recognisable in the offers of copies, here and in the
  // last test.
  await page.getByRole("textbox", { name: "Όνομα έργου" }).fill("Μονοκατοικία με σοφίτα");
  await page.keyboard.press("Control+N");
  // What the new project took the place of, and no file holds.
  await offerOfCopy().getByText("Βρέθηκε αυτόματη αποθήκευση: Μονοκατοικία με σοφίτα").waitFor();
  await offerOfCopy().getByRole("button", { name: "Όχι" }).click();
  const folder = join(app.userData, "Οικία στη Σύρο");
  mkdirSync(folder);
  const plans = ["ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ", "ΚΑΤΟΨΗ Α΄ ΟΡΟΦΟΥ"].flatMap((title, i) =>
    drawnPlan(20 * i, 0, [5, 4, 3], 8, title),
  );
  const frame = polyline("-2 -4, 40 -4, 40 12, -2 12", "ΠΛΑΙΣΙΟ", { closed: true });
  writeFileSync(join(folder, "σχέδια.dxf"), dxf({ units: 6, entities: [frame, ...plans] }));
  // A broken file beside the good one: it has to be reported by name without keeping the house
  // from being made.
  writeFileSync(join(folder, "χαλασμένο.dxf"), "0\nSECTI");
  // A folder can't be dropped by a script in the page, so the drag is sent to the browser itself
  // over the DevTools protocol, with the folder's path.
  const session = await page.context().newCDPSession(page);
  const data = { items: [], files: [folder], dragOperationsMask: 1 };
  // The order is that of a real drag: in, over, and only then the drop.
  for (const type of ["dragEnter", "dragOver", "drop"] as const) {
    await session.send("Input.dispatchDragEvent", { type, x: 700, y: 400, data });
  }
  await page.getByRole("alert").getByText("Το αρχείο «χαλασμένο.dxf» δεν αναλύθηκε").waitFor();
  await app.asBuilding();
  await page
    .getByRole("navigation", { name: "Κατόψεις" })
    .getByRole("button", { name: "1ος όροφος" })
    .first()
    .waitFor();
  const { name, floors } = await saved("σύρος.tirva.json");
  expect(name).toBe("Οικία στη Σύρο");
  // The upper plan is drawn from x = 20, so an offset of -20 lays it exactly over the ground floor
  // at 0.
  expect(floors.map((floor) => [floor.name, ...floor.offset])).toEqual([
    ["Ισόγειο", 0, 0],
    ["1ος όροφος", -20, 0],
  ]);
  await page.getByRole("button", { name: "Μοντέλο BIM" }).click();
  await page.getByRole("heading", { name: "Σύνοψη" }).waitFor();
  await page.getByRole("button", { name: "↶" }).click();
  await page.getByText("Σχέδια που βρέθηκαν").waitFor();
  // With nothing left to undo, the whole import was one step, and looking at the model added none.
  expect(await page.getByRole("button", { name: "↶" }).isDisabled()).toBe(true);
});

it("offers the work back after a crash, and what another project left before it", async () => {
  await app.page.keyboard.press("Control+N");
  // The key takes the way of the menu, and a drawing that falls before it has come through goes with the old project.
  await app.page.getByRole("button", { name: "↷", disabled: true }).waitFor();
  await drop("Αποθήκη.dxf", HOUSE);
  await app.asBuilding();
  await saved("αποθήκη.tirva.json");
  await app.restart();
  const offer = offerOfCopy();
  await offer.getByText("Αποθήκη").waitFor();
  await offer.getByText(/παλαιότερ/).click();
  // The filter takes a part of the name, so the longer name given in the previous test fits too.
  const older = offer.getByRole("listitem").filter({ hasText: "Μονοκατοικία" });
  await older.getByRole("button", { name: "Επαναφορά" }).click();
  await app.page.getByText("Επαναφέρθηκε η αυτόματη αποθήκευση: Μονοκατοικία").waitFor();
  await app.page.getByRole("heading", { name: "Μοντέλο BIM" }).waitFor();
  // Once a copy is restored, the offer has to go away by itself.
  await offer.waitFor({ state: "detached" });
});
