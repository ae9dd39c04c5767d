/*
 * Checks the presentation by what reaches the canvas and the PDF: its pages and progress, the
 * scale of the elevations, line breaks, the texts that a client reads and the layout of the areas.
 * Pages are real canvases, so text widths are truly measured. To collect texts, the tests replace
 * `fillText`, on the prototype where `buildPresentation` makes its own pages and on the page
 * itself where the test supplies it. Each puts it back before it looks at the result, since the
 * prototype is shared.
 */
import type { PresentationPart } from "./options";
import "../../../graphics/fixtures/pageCanvas";
import { createCanvas, Image } from "@napi-rs/canvas";
import { expect, it, vi } from "vitest";
import type { Annotation } from "../../../../shared/bim/annotation";
import { bimOf, spaceOf } from "../../../../shared/bim/fixtures/bimOf";
import type { BimModel, Storey } from "../../../../shared/bim/model";
import { defaultParams } from "../../../../shared/bim/params";
import { computeQuantities } from "../../../../shared/export/quantities";
import { migrateProject } from "../../../../shared/project/migrateProject";
import type { AiImage, Project } from "../../../../shared/project/project";
import { areasPages } from "./areasPages";
import { buildPresentation } from "./buildPresentation";
import { elevationsPage } from "./elevationsPage";
import { newPage, PAGE, setFont, wrapText } from "./pageFrame";

vi.stubGlobal("Image", Image);
// A timer takes the place of the display's frames, so work that waits for a frame goes on without
// a screen.
vi.stubGlobal("requestAnimationFrame", (work: () => void) => setTimeout(work));

const picture = createCanvas(16, 9).toDataURL();
const taken = { cameraId: "", createdAt: "2026-12-01T10:00:00Z", width: 16, height: 9, samples: 300 };

/**
 * `parts` is spread last and can replace even the model, as `bim: null` does below.
 */
const projectOf = (parts: Partial<Project>): Project => ({
  ...migrateProject({ name: "Κατοικία" }),
  bim: bimOf({ spaces: [spaceOf("Σαλόνι", "0 0, 4 0, 4 3, 0 3", { area: 12 })] }),
  ...parts,
});

const switches = (on: boolean) => {
  const parts: PresentationPart[] = ["plans", "elevations", "renders", "ai", "areas", "notes"];
  return Object.fromEntries(parts.map((part) => [part, on])) as Record<PresentationPart, boolean>;
};

it("makes a page for all that there is, also where a picture can't be read", async () => {
  // The second address is the picture that can't be read. It still has to get its page.
  const renders = [picture, "data:image/png;base64,AAAA"].map((dataUrl, i) => ({ ...taken, id: `R${i}`, dataUrl }));
  const names: string[] = [];
  const onProgress = (done: number, total: number, name: string) => names.push(`${done}/${total} ${name}`);
  const { pages, pdf } = await buildPresentation(projectOf({ renders }), { include: switches(true), onProgress });
  // Elevations and notes are switched on too, but there are none, so they add no page: cover, one
  // plan, two renders and the areas make five.
  expect(names).toEqual(["1/5 Εξώφυλλο", "2/5 Κάτοψη Ισόγειο", "3/5 Render", "4/5 Render", "5/5 Εμβαδά"]);
  // `/Count` is the PDF's own number of pages. Reading it as latin1 turns each byte into one
  // character, so that text can be searched for among binary data.
  expect([
    pages,
    Buffer.from(pdf)
      .toString("latin1")
      .match(/\/Count \d/)?.[0],
  ]).toEqual([5, "/Count 5"]);
  // The cover doesn't depend on the switches.
  expect((await buildPresentation(projectOf({ renders }), { include: switches(false) })).pages).toBe(1);
  await expect(buildPresentation(projectOf({ bim: null }), { include: switches(true) })).rejects.toThrow("μοντέλο");
});

it("draws the sides of a building at one scale over the whole width, however much paper lies round them", async () => {
  // Two papers of equal size with bars 200 and 100 pixels wide and 20 high. The white around them
  // must not influence the scale.
  const elevations = [200, 100].map((width) => {
    const paper = createCanvas(400, 300);
    const ctx = paper.getContext("2d");
    ctx.fillStyle = "white";
    ctx.fillRect(0, 0, 400, 300);
    ctx.fillStyle = "black";
    ctx.fillRect(50, 100, width, 20);
    return { label: "", dataUrl: paper.toDataURL() };
  });
  const page = newPage().getContext("2d")!;
  const draw = vi.spyOn(page, "drawImage");
  // The unreadable third picture must not keep the other two from being drawn.
  await elevationsPage([...elevations, { label: "", dataUrl: "data:image/png;base64,AAAA" }]).draw(page);
  // With nine arguments to `drawImage`, those from index 5 are the target's x, y, width and
  // height.
  const drawn = draw.mock.calls.map((call) => call.slice(5).map(Number));
  const [[left, , long, height], [right, , short]] = drawn;
  // One common scale keeps the proportions of the bars: 200 / 100 = 2 and 200 / 20 = 10.
  expect([long / short, long / height]).toEqual([expect.closeTo(2), expect.closeTo(10)]);
  // The first bar begins at the left margin and the second ends at the right one, so no paper is
  // left beside them.
  expect([left, right + short]).toEqual([PAGE.margin, expect.closeTo(PAGE.width - PAGE.margin)]);
});

it("breaks a name of one long word after its signs", () => {
  const page = newPage().getContext("2d")!;
  setFont(page, { size: 64, bold: true });
  // The first word offers signs to break after; the second has none and has to break between
  // letters.
  for (const word of ["ΚΑΤΟΨΗ_ΙΣΟΓΕΙΟΥ_ΤΕΛΙΚΟ", "Ω".repeat(40)]) {
    const lines = wrapText(page, word, 596);
    // Joining the lines gives the word back, so nothing was lost and no hyphen added.
    expect(lines.join("")).toBe(word);
    expect(lines.every((line) => page.measureText(line).width <= 596)).toBe(true);
    // The last line is left out, as it ends where the word does.
    if (word.includes("_")) expect(lines.slice(0, -1).every((line) => line.endsWith("_"))).toBe(true);
  }
});

it("tells the client only what concerns a picture, in Greek, and nothing squeezed or cut off without a sign", async () => {
  // The two pins made from this differ in number, text and `mandatory`, and only the mandatory one
  // may reach the page.
  const pin = { kind: "fireplace", z: 0, status: "visible" as const, visible: true };
  const pins = [
    { ...pin, n: 1, text: "Τζάκι στο σαλόνι", mandatory: true },
    { ...pin, n: 2, text: "Μπλε παντζούρια", mandatory: false },
  ];
  const image = { ...taken, id: "A", dataUrl: picture, prompt: "", backend: "AI", pins } as unknown as AiImage;
  const note = { id: "N", storey: 0, position: [1, 1], z: 0, text: "Εδώ", kind: "fireplace" } as unknown as Annotation;
  const name = "Διώροφη κατοικία με υπόγειο και πισίνα ".repeat(8);
  const written: string[] = [];
  // `buildPresentation` creates its own pages, so the spy sits on the prototype that their
  // contexts share.
  const write = vi.spyOn(newPage().getContext("2d")!.constructor.prototype, "fillText");
  write.mockImplementation((...[text, , , maxWidth]: unknown[]) => {
    // With a fourth argument the canvas would squeeze a text into that width.
    expect(maxWidth).toBeUndefined();
    written.push(String(text));
  });
  await buildPresentation(projectOf({ name, aiImages: [image], annotations: [note] }), { include: switches(true) });
  write.mockRestore();
  const all = written.join("\n");
  expect(all).toContain("1. Τζάκι στο σαλόνι");
  expect(all).not.toContain("Μπλε παντζούρια");
  // The note's kind is stored as "fireplace" and has to appear in Greek.
  expect(all).toContain("· τζάκι");
  // The repeated name is too long for its place, so at least one shortened line must end with the
  // sign of omission.
  expect(written.filter((text) => text.startsWith("Διώροφη") && text.endsWith("…")).length).toBeGreaterThan(0);
});

it("titles pictures by what they show, also when their view has gone, and says which are older than the house", async () => {
  // The first camera id can itself serve as a title, while the second is a bare id without a view
  // and gets the general one. The dates become 3 and 2 December, both at ten.
  const [inside, old] = ["Εσωτερική: ΜΠΑΝΙΟ", "int-4"].map((cameraId, i) => {
    return { ...taken, id: `R${i}`, cameraId, dataUrl: picture, createdAt: `2026-12-0${3 - i}T10:00:00Z` };
  });
  const written: string[] = [];
  const write = vi.spyOn(newPage().getContext("2d")!.constructor.prototype, "fillText");
  write.mockImplementation((...[text]: unknown[]) => void written.push(String(text)));
  // Midnight of 3 December lies between the two renders, so just the second is older than the
  // drawing.
  const stageStamps = { import: "2026-12-03T00:00:00Z" };
  await buildPresentation(projectOf({ renders: [inside, old], stageStamps }), { include: switches(true) });
  write.mockRestore();
  expect(written).toEqual(expect.arrayContaining(["Εσωτερική: ΜΠΑΝΙΟ", "Φωτορεαλιστική απόδοση"]));
  expect(written.filter((text) => text.includes("πριν από το τελευταίο σχέδιο"))).toHaveLength(1);
});

/** Storeys with so many rooms each, the last of them with a long name. */
function tower(storeys: number, rooms: number): BimModel {
  const floors = Array.from({ length: storeys }, (_, index): Storey => {
    return { index, name: `${index + 1}ος όροφος`, elevation: 3 * index, height: 3 };
  });
  const spaces = floors.flatMap(({ index }) =>
    Array.from({ length: rooms }, (_, i) =>
      spaceOf(
        `Γραφείο ${i}${i + 1 < rooms ? "" : " με θέα στον κήπο, στη θάλασσα και στο βουνό"}`,
        "0 0, 30 0, 30 40, 0 40",
        {
          storey: index,
          area: 1200.25,
        },
      ),
    ),
  );
  return bimOf({ storeys: floors, spaces });
}

it.each([
  ["one column", 1, 12, 1],
  ["two columns", 2, 22, 1],
  ["further pages", 5, 30, 3],
])("lists every room in %s, no text over another", (_, storeys, rooms, count) => {
  // The last case has 150 rooms, five heads and the sum: 156 rows. At 31 lines or fewer a column
  // they need at least six columns, hence three pages. The middle case has 47 rows, too many for
  // one column.
  const bim = tower(storeys, rooms);
  const page = newPage().getContext("2d")!;
  const pages = areasPages(bim, computeQuantities(bim, defaultParams()), page);
  const all: string[] = [];
  for (const { draw } of pages) {
    const boxes: { text: string; left: number; right: number; y: number }[] = [];
    // The width is measured within the call, while the font of this text is still set.
    const write = vi.spyOn(page, "fillText").mockImplementation((text, x, y) => {
      boxes.push({ text, left: x, right: x + page.measureText(text).width, y });
    });
    // The drawing has to be finished when `draw` returns, as the spy is removed right after.
    void draw(page);
    write.mockRestore();
    for (const [i, a] of boxes.entries()) {
      expect(a.right, a.text).toBeLessThanOrEqual(PAGE.width - PAGE.margin);
      const over = boxes.slice(i + 1).find((b) => Math.abs(a.y - b.y) < 20 && a.left < b.right && b.left < a.right);
      expect(over?.text, a.text).toBeUndefined();
    }
    all.push(...boxes.map(({ text }) => text));
  }
  expect(pages).toHaveLength(count);
  // A wrapped name counts once, because only its first line begins with this word.
  expect(all.filter((text) => text.startsWith("Γραφείο"))).toHaveLength(storeys * rooms);
  // The sum may stand on one page only, however many there are.
  expect(all.filter((text) => text === "Σύνολο")).toHaveLength(1);
});
