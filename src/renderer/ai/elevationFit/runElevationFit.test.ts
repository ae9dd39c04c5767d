/*
 * Runs whole fits against a small drawn house, with the assistant's answers given by a mock. The
 * drawings are made from a model of that house, so they match it until an answer asks for
 * something else. What counts is read from the store afterwards: storey heights, steps in the
 * history, the conversation and the alignment of the sheets. Further tests lay two gables by their
 * titles, take a fit off again and count a folder's drawings.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import type { ElevationFit, FitElevationsRequest } from "../../../shared/ai/elevationFit";
import { buildBimFromPlans } from "../../../shared/bim/assembly/buildBim";
import { sheetLinework } from "../../../shared/bim/elevations/sheetLinework";
import { EMPTY_FIT } from "../../../shared/bim/elevations/storedFit";
import { elevationViews } from "../../../shared/bim/elevations/views";
import { drawnElevation } from "../../../shared/bim/fixtures/drawnElevation";
import { drawnHouse, houseText } from "../../../shared/bim/fixtures/drawnHouse";
import { defaultParams } from "../../../shared/bim/params";
import { parseDxf } from "../../../shared/dxf/parse";
import type { Project } from "../../../shared/project/project";
import type { FolderItem } from "../../../shared/reading/study/records";
import { pressAi } from "../../account/runAiAction";
import { beginReading, useFolder } from "../../drawings/folderImport";
import "../../plan2d/fixtures/canvas";
import { open } from "../../store/fixtures/opened";
import { store } from "../../store/store";
import { compactSheet, fitPicturesNow } from "./fitSheets";
import { clearElevationFit, runElevationFit } from "./runElevationFit";
import { showModel } from "./showModel";

// Runs frame callbacks from a timer, so that code waiting for a frame goes on where no browser
// draws one.
vi.stubGlobal("requestAnimationFrame", (work: () => void) => setTimeout(work));

/**
 * An answer that corrects nothing and isn't done; the tests spread it and add just what they need.
 */
const ANSWER: ElevationFit = {
  ...{ alignment: [], openings: [], remove: [], add: [], wallTops: [] },
  ...{ done: false, confidence: 1, remaining: [], notes: "", model: "claude-opus-5-5", effort: "high" },
};
/**
 * Lifts the upper floor only: 3.4 makes the storeys 3.4 and 3 m high, since the upper one keeps
 * its own height.
 */
const higher = (height: number): ElevationFit => ({ ...ANSWER, storeyLevels: [0, height] });

const fitElevations = vi.fn<(request: FitElevationsRequest) => Promise<ElevationFit>>();
const settings = { model: "claude-opus-5-5", effort: "high", rounds: 3 } as const;

const params = { ...defaultParams(), storeys: 2 };
const real = buildBimFromPlans([drawnHouse()], params);
/**
 * The label of a side is both the title inside its drawing and the name of its file, so a test can
 * tell from the name whether a sheet landed on its own side.
 */
const drawings = elevationViews(real).map((view) =>
  parseDxf(drawnElevation(real, view, { title: view.label, at: [20, 0] }), `${view.label}.dxf`),
);
const sheets = drawings.map((dxf, i) =>
  compactSheet({ id: `s${i}`, title: dxf.fileName, kind: "elevation" }, sheetLinework(dxf, 0.01)),
);
const run = () => runElevationFit({ settings, sheets });
const heights = () => store().project.bim?.storeys.map(({ height }) => height);

beforeEach(() => {
  open({ params });
  store().loadDxf(houseText(), "house.dxf");
  store().updateParams({ storeys: 2 });
  store().rebuildBim();
  vi.stubGlobal("window", { tirva: { claude: { fitElevations }, prefs: { get: async () => ({}) } } });
  // The reset also drops single answers that a test has left unused, which would otherwise come up
  // in the next one.
  fitElevations.mockReset();
});

it.each([0, 30])(
  "lays a drawing on the side that its title names where two look alike, with north at %i°",
  async (north) => {
    const walls = real.walls.map((wall) => ({ ...wall, openings: [] }));
    // Sheets 1 and 3 are the gables, retitled as the east and the west side. With north at 30°
    // they stand 30° off those directions, within the 44° that sideNamed allows, so both cases
    // expect the same views.
    const gables = ["Ανατολική όψη", "Δυτική όψη"].map((title, i) => ({ ...sheets[2 * i + 1], title }));
    const fit = { ...EMPTY_FIT(), sheets: gables };
    const laid = await showModel({ ...real, walls, openings: [] }, fit, north, async () => {});
    expect(laid.sheets.map(({ align }) => align?.view)).toEqual([1, 3]);
  },
);

describe("a fit", () => {
  it("shows every side with one numbering, and makes each round one step back", async () => {
    // The second answer is done, so the third round that the settings allow is never asked for.
    fitElevations.mockResolvedValueOnce(higher(3.4)).mockResolvedValueOnce({ ...higher(3.6), done: true });
    const steps = store().history.length;
    const log = await run();
    // The first request has no previous text, as the log is still empty then; the second one opens
    // with the line of round 1.
    const [{ views, round, previous }, second] = fitElevations.mock.calls.map(([request]) => request);
    expect([round, previous, second.round, second.previous?.split("\n")[0]]).toEqual([
      ...[1, undefined, 2],
      "Γύρος 1 (claude-opus-5-5, effort high): 1 διόρθωση.",
    ]);
    // Put in order, the numbers from the four views must run 1, 2, 3 and so on, without a gap or a
    // repeat.
    const numbers = views.flatMap(({ openings }) => openings.map(({ n }) => n));
    expect(numbers.toSorted((a, b) => a - b)).toEqual(Array.from(numbers.keys(), (i) => i + 1));
    expect(views.map(({ sheetTitle, label }) => sheetTitle === `${label}.dxf`)).toEqual([true, true, true, true]);

    expect(log.at(-1)).toMatch(/^BIM: \d πόρτες, \d+ παράθυρα, ύψος/);
    expect(store().project.chat.at(-1)?.text).toMatch(/^📐 Προσαρμογή στις όψεις & τομές:\n• Γύρος 1 .*\n {3}Στάθμες/);
    // Two rounds that corrected something make two steps, so the first undo leads from 3.6 to 3.4
    // and only the second to the 3 m of the start.
    expect([heights(), store().history.length - steps]).toEqual([[3.6, 3], 2]);
    store().undo();
    expect(heights()).toEqual([3.4, 3]);
    store().undo();
    expect(heights()).toEqual([3, 3]);
  });

  it("lays a drawing where the assistant says, and asks again before it ends", async () => {
    // The views are numbered from 1, as in the pictures. The first entry shifts a drawing, which
    // marks it byClaude; the second puts one on another side, which marks it viewFixed.
    const alignment = [
      { view: 1, dx: 0.5 },
      { view: 2, showsFacade: 3 },
    ];
    // The second answer neither corrects nor moves anything, so the run ends after two of its
    // three rounds although done is false, and what remains is logged as open.
    fitElevations
      .mockResolvedValueOnce({ ...ANSWER, alignment })
      .mockResolvedValueOnce({ ...ANSWER, remaining: ["γείσο"] });
    const log = await run();
    expect(fitElevations).toHaveBeenCalledTimes(2);
    const [first] = fitElevations.mock.calls[0][0].views;
    const aligned = store().project.fit?.sheets ?? [];
    expect(aligned.find(({ title }) => title === first.sheetTitle)?.align).toMatchObject({ byClaude: true });
    expect(aligned.filter(({ align }) => align?.viewFixed)).toHaveLength(1);
    expect(log).toContain("  Ανοιχτά: γείσο");
  });

  it("tells no opening as added that has no room, and takes no step for a round without corrections", async () => {
    fitElevations.mockImplementationOnce(async ({ views }) => {
      const [{ n, openings }] = views;
      // The new window takes the exact width of an opening that already stands there, so its wall
      // has no room for it.
      const [{ u0, u1 }] = openings;
      const add = [{ view: n, kind: "window" as const, u0, u1, sill: 1, head: 2.2 }];
      return { ...ANSWER, add };
    });
    const steps = store().history.length;
    // The addition that found no room is taken off the count of changes. That leaves zero, so this
    // run ends after its single answer.
    const log = await run();
    expect(log.join()).toMatch(/Δεν χώρεσε στον τοίχο του: παράθυρο/);
    fitElevations.mockResolvedValueOnce({ ...ANSWER, done: true });
    await run();
    // The first run may take a step, since the addition counts as a change until the model is
    // rebuilt. The second must not take one.
    expect(store().history.length - steps).toBeLessThan(2);
  });

  it("keeps its rounds when it is stopped, or a later one fails", async () => {
    // The stop comes while the answer is under way. That answer is still taken, and the run ends
    // at the check before the next question.
    fitElevations.mockImplementationOnce(async () => {
      store().ui.stop?.();
      return higher(3.4);
    });
    expect(await run()).toContain("Η προσαρμογή σταμάτησε: οι γύροι που έγιναν έμειναν στο μοντέλο.");
    expect([fitElevations.mock.calls.length, heights()]).toEqual([1, [3.4, 3]]);

    // Here the first round lifts the floor to 3.5 and the second one fails: the error is shown,
    // while the height and its line in the conversation stay.
    fitElevations.mockResolvedValueOnce(higher(3.5)).mockRejectedValueOnce(new Error("Δεν φτάνουν τα credits."));
    expect(await pressAi(run)).toBe(false);
    expect([store().ui.error, heights()]).toEqual(["Δεν φτάνουν τα credits.", [3.5, 3]]);
    expect(store().project.chat.at(-1)?.text).toContain("3.50");
  });

  it("changes nothing when its first round fails, nor another project that was opened on the way", async () => {
    const { project } = store();
    fitElevations.mockRejectedValueOnce(new Error("Δεν φτάνουν τα credits."));
    expect(await pressAi(run)).toBe(false);
    // Compares the object itself, not its content: a failed first round must not even replace the
    // project by an equal one.
    expect(store().project).toBe(project);

    let other: Project | undefined;
    // The project is changed while the answer is awaited. Neither the correction nor a line in the
    // conversation may reach the new one, so it must still be the very same object.
    fitElevations.mockImplementationOnce(async () => {
      store().newProject();
      other = store().project;
      return higher(3.4);
    });
    expect(await pressAi(run)).toBe(false);
    expect(store().project).toBe(other);
  });

  it("is taken off without its drawings", async () => {
    // Kept from before the fit, as its sill is what must come back once the fit is taken off.
    const window = store().project.bim?.openings.find(({ kind }) => kind === "window");
    fitElevations.mockImplementationOnce(async ({ views }) => {
      // The answer names an opening by its number in the pictures, so a window of the ground floor
      // is looked up in the views that were sent.
      const [{ n }] = views
        .flatMap(({ openings }) => openings)
        .filter(({ kind, storey }) => kind === "window" && storey === 0);
      return { ...ANSWER, openings: [{ n, sill: 1.4, head: 2.2 }], done: true };
    });
    await run();
    const sills = () => new Set(store().project.bim?.openings.map(({ sill }) => sill));
    expect(sills()).toContain(1.4);
    clearElevationFit();
    expect(sills()).toEqual(new Set([0, window?.sill]));
    // The four sheets stay for another fit, but without the place where they lay.
    expect(store().project.fit).toMatchObject({ rounds: 0, sheets: [{}, {}, {}, {}] });
    expect(store().project.fit?.sheets.some(({ align }) => align)).toBe(false);
  });
});

it("counts the elevations of this project's folder alone", () => {
  const sheet = { kind: "elevation", origin: "cad", use: true };
  beginReading("");
  useFolder.setState({ items: drawings.map((dxf) => ({ sheet, dxf, toMeters: 0.01 }) as FolderItem) });
  expect(fitPicturesNow()).toEqual({ elevations: 4, pictures: 4 });
  // Opens another project and leaves the folder's items as they are here; they must no longer
  // count.
  open();
  expect(fitPicturesNow().elevations).toBe(0);
});
