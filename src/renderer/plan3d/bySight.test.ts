/*
 * Runs whole jobs on 3D plans (creating, rechecking, rereading, furnishing) through the store,
 * with the assistant's calls mocked. Before each test a new project is opened and the mocks get
 * answers that change nothing; a test then replaces the answer or the state it is about, runs the
 * job, and reads the sheets, the model, the history and the recorded calls. Jobs on an existing
 * plan first create one, whose sheet gets the id p1 from its place in the reading order.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { CheckPlanRequest, FurnishRoomsRequest } from "../../shared/ai/planReading";
import type { ClaudeSettings } from "../../shared/channels/records";
import { parseDxf } from "../../shared/dxf/parse";
import type { Point } from "../../shared/geometry/vector";
import type { FolderItem } from "../../shared/reading/study/records";
import { useAccount } from "../account/account";
import { useBilling } from "../account/billingStore";
import "../plan2d/fixtures/canvas";
import { open, planOf } from "../store/fixtures/opened";
import { store } from "../store/store";
import { recheckSheet, rereadWithClaude } from "./aiActions";
import { createPlan3D } from "./createPlan3D";
import { furnishEmptyRooms } from "./furnishRooms";
import { usePlan3D } from "./progress";

// Work that waits for the next frame goes on from a timer, as nothing is painted here.
vi.stubGlobal("requestAnimationFrame", (work: () => void) => setTimeout(work));

/** The plan's walls, a decimetre off. */
const WALLS: [Point, Point, number][] = [
  [[0, 0.2], [8.2, 0.2], 0.25],
  [[0, 4.1], [8.2, 4.1], 0.25],
  [[0.2, 0], [0.2, 4.2], 0.25],
  [[8.1, 0], [8.1, 4.2], 0.25],
  [[5, 0], [5, 4.2], 0.1],
];
/**
 * The 0.25 m walls count as exterior and the 0.1 m partition doesn't. The one name lies left of
 * the partition at x = 5, so the room on its right stays without a name.
 */
const trace = {
  ...{ widthM: 8.25, depthM: 4.25, openings: [], stairs: [], balconies: [], columns: [] },
  ...{ scaleEvidence: "", confidence: 0.9, notes: "", model: "m" },
  walls: WALLS.map(([a, b, thickness]) => ({ a, b, thickness, exterior: thickness > 0.2 })),
  rooms: [{ name: "ΣΑΛΟΝΙ", position: [2, 2] as Point }],
};
/**
 * With ok true, checkSheet makes no step whatever the lists hold. A test that wants a change has
 * to set ok to false as well as fill a list.
 */
const noChange = {
  ...{ ok: true, removeWalls: [], addWalls: [], removeOpenings: [], addOpenings: [], removeStairs: [], addStairs: [] },
  ...{ notes: "", model: "m" },
};

/**
 * The order of the keys counts: the first test compares the numbers of calls as a list in this
 * order.
 */
const claude = {
  tracePlan: vi.fn(),
  reviewWalls: vi.fn(),
  checkPlan: vi.fn(),
  nameFurniture: vi.fn(),
  furnishRooms: vi.fn(),
};

/**
 * Can be handed to map as it is: the index becomes the storey, so four titles give plans on
 * storeys 0 to 3, which are read in that order.
 */
const item = (title: string, storey: number): FolderItem =>
  ({
    sheet: { id: title, title, file: `${title}.dxf`, storey, kind: "plan", use: true },
    dxf: parseDxf(planOf()),
    toMeters: 1,
  }) as FolderItem;
const bySight = { forceClaude: true };
const sheets = () => store().project.plan3d?.sheets ?? [];

beforeEach(() => {
  open();
  vi.stubGlobal("window", { tirva: { claude, account: { credits: async () => null } } });
  // Together with the billing mode below, this lets the jobs ask the assistant. The tests without
  // an account and without credits each take away one of the two.
  useAccount.setState({ settings: { hasKey: true, interpretModel: "mock" } as ClaudeSettings });
  useBilling.setState({ mode: "none", balance: null });
  usePlan3D.setState({ busy: null, error: null, log: [] });
  // Resetting drops the answers together with the counts, so the default answers have to be set
  // after this loop.
  for (const call of Object.values(claude)) call.mockReset();
  claude.tracePlan.mockResolvedValue(trace);
  claude.reviewWalls.mockResolvedValue({ wrong: [], accept: [], missing: [], verdicts: [], notes: "", model: "m" });
  claude.checkPlan.mockResolvedValue(noChange);
});

it("builds from what was seen, laid on the drawing's lines, and checks it once when nothing is wrong", async () => {
  await createPlan3D([item("Ισόγειο", 0)], "Σπίτι", bySight);
  expect(usePlan3D.getState()).toMatchObject({ busy: null, error: null });
  const [sheet] = sheets();
  // The partition splits the house, which makes two spaces.
  expect([sheet.mode, store().project.bim?.spaces.length]).toEqual(["claude", 2]);
  expect(sheet.notes[0]).toMatch(/^Τοίχοι με ανάγνωση από το Claude: 5 τοίχοι, 100 %/);
  expect(Object.values(claude).map((call) => call.mock.calls.length)).toEqual([1, 1, 1, 0, 0]);
  // The rooms sent come from the model's closed spaces and not from the trace, so there are two
  // although the trace names only one.
  const [{ rooms, walls }] = claude.checkPlan.mock.calls[0];
  expect([walls.length, rooms.length, rooms.flatMap(({ names }: { names: string[] }) => names)]).toEqual([
    5,
    2,
    ["ΣΑΛΟΝΙ"],
  ]);
});

// The last value of a row is 0 where too few walls are left and the layers are used instead, and 1
// where the trace still serves. Bad openings, stairs or room names don't cost a plan its walls.
it.each([
  ["walls that lie elsewhere", { walls: trace.walls.map((wall) => ({ ...wall, a: [900, 900], b: [950, 900] })) }, 0],
  ["walls without length", { walls: trace.walls.map((wall) => ({ ...wall, b: wall.a })) }, 0],
  ["no walls", { walls: [] }, 0],
  [
    "a thousand openings",
    { openings: Array.from({ length: 1000 }, (_, i) => ({ kind: "door", position: [i, 0.2], width: 0.9 })) },
    1,
  ],
  [
    "a stair and a room beside the sheet",
    { stairs: [{ polygon: [[99, 9]] }], rooms: [{ name: "Χ", position: [1e9, 0] }] },
    1,
  ],
])("builds from what is usable of %s, or from the layers and says why", async (_, answer, count) => {
  claude.tracePlan.mockResolvedValue({ ...trace, ...answer });
  await createPlan3D([item("Ισόγειο", 0)], "Σπίτι", bySight);
  expect(sheets().map(({ mode }) => mode)).toEqual([count === 0 ? "layers" : "claude"]);
  // What follows holds only for rows that fell back on the layers.
  if (count > 0) return;
  const failure = "Η ανάγνωση των τοίχων από το Claude δεν έγινε (λιγότεροι από 3 τοίχοι στην ανάγνωση).";
  // The reason has to show in both places: at once as the error, and lastingly as the sheet's
  // first note.
  expect([store().ui.error, sheets()[0].notes[0]]).toEqual([failure, failure]);
  expect(claude.checkPlan).not.toHaveBeenCalled();
});

it("keeps the plan where a review or a check fails, and says so", async () => {
  claude.reviewWalls.mockRejectedValue(new Error("κόπηκε"));
  claude.checkPlan.mockRejectedValue(new Error("κόπηκε"));
  await createPlan3D([item("Ισόγειο", 0)], "Σπίτι", bySight);
  // Both calls fail with the same text, so two matches mean that each failure has left its own
  // note.
  expect(
    sheets()[0]
      .notes.join("\n")
      .match(/\(κόπηκε\)/g),
  ).toHaveLength(2);
});

it("tells how many walls a check has taken out", async () => {
  // Only the first check gets this answer. A further one gets the unchanged default, so the total
  // stays at one wall taken out.
  claude.checkPlan.mockResolvedValueOnce({ ...noChange, ok: false, removeWalls: [5] });
  await createPlan3D([item("Ισόγειο", 0)], "Σπίτι", bySight);
  expect(sheets()[0].notes.join(" ")).toContain("τοίχοι +0 / −1, ανοίγματα +0 / −0");
});

it("asks nothing more once it is stopped, and keeps the plans that were read", async () => {
  claude.tracePlan.mockImplementation(async () => {
    // A mock records a call before it runs it, so the count is 3 while the third plan is being
    // traced. That trace still returns, but no review or check of it may follow, and the fourth
    // plan isn't begun.
    if (claude.tracePlan.mock.calls.length === 3) store().ui.stop?.();
    return trace;
  });
  await createPlan3D(["Α", "Β", "Γ", "Δ"].map(item), "Σπίτι", bySight);
  // Files are compared because titled() gives a plan that is alone on its storey the storey's
  // label as its title.
  expect(sheets().map(({ file }) => file)).toEqual(["Α.dxf", "Β.dxf", "Γ.dxf"]);
  expect([claude.tracePlan, claude.reviewWalls, claude.checkPlan].map((call) => call.mock.calls.length)).toEqual([
    3, 2, 2,
  ]);
  expect(sheets()[2].notes.join(" ")).toContain("το σταμάτησες");
});

it.each([
  ["without an account", () => useAccount.setState({ settings: null })],
  ["without credits", () => useBilling.setState({ mode: "trelvix", balance: 0 })],
])("builds from the layers as they are %s", async (_, prepare) => {
  // Runs after beforeEach and so overrides its state. Although the options force a reading by
  // sight, the trace must not even be asked for.
  prepare();
  await createPlan3D([item("Ισόγειο", 0)], "Σπίτι", bySight);
  expect(claude.tracePlan).not.toHaveBeenCalled();
  expect(sheets()[0].mode).toBe("layers");
});

it("lays a later check over the plan as it is by then, in one step back", async () => {
  await createPlan3D([item("Ισόγειο", 0)], "Σπίτι", bySight);
  const before = store().history.length;
  claude.checkPlan.mockImplementation(async ({ walls }: CheckPlanRequest) => {
    // The walls are picked by their thickness in the request, so the answer uses the numbers that
    // were really sent.
    const thin = walls.filter(({ thickness }) => thickness < 0.2).map(({ n }) => n);
    return { ...noChange, ok: false, removeWalls: thin, notes: "Ένας τοίχος λιγότερος." };
  });
  // Both calls start before either has an answer, as with a double click.
  await Promise.all([recheckSheet("p1"), recheckSheet("p1")]);
  // The check made during creation is one of the two, so only one of the rechecks has asked.
  expect(claude.checkPlan).toHaveBeenCalledTimes(2);
  // Without the partition the two spaces become one. One undo must bring back both the wall and
  // the second space.
  expect([store().project.bim?.spaces.length, store().history.length]).toEqual([1, before + 1]);
  expect(sheets()[0].fix).toMatchObject({ rounds: 2, steps: [{}] });
  store().undo();
  expect(store().project.bim?.spaces).toHaveLength(2);
});

it("leaves another project alone that was opened meanwhile", async () => {
  await createPlan3D([item("Ισόγειο", 0)], "Σπίτι", bySight);
  let other = "";
  claude.checkPlan.mockImplementation(async () => {
    // The other project is opened while the question is under way, and its text is taken at once,
    // so that whatever the late answer changed would show in the comparison.
    open({ name: "Άλλο" });
    other = JSON.stringify(store().project);
    return { ...noChange, ok: false, removeWalls: [5] };
  });
  await recheckSheet("p1");
  expect(JSON.stringify(store().project)).toBe(other);
  expect(store().ui.error).toContain("άνοιξε άλλο έργο");
});

it("reads a plan by sight that came from its layers, where it lay", async () => {
  const far = { ...item("Ισόγειο", 0), dxf: parseDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ", 30, 20)) };
  await createPlan3D([far], "Σπίτι");
  const { bbox } = store().project.bim ?? {};
  await rereadWithClaude("p1");
  expect(sheets()[0].mode).toBe("claude");
  for (const side of ["minX", "minY", "maxX", "maxY"] as const) {
    // One digit allows less than 0.05 m, which is finer than the decimetre by which the traced
    // walls are off. Should the first model have no box, NaN makes the comparison fail instead of
    // passing unnoticed.
    expect(store().project.bim?.bbox[side]).toBeCloseTo(bbox?.[side] ?? Number.NaN, 1);
  }
});

it("leaves the user's plan as it is when it can't be read by sight", async () => {
  await createPlan3D([item("Ισόγειο", 0)], "Σπίτι");
  const [before] = sheets();
  useBilling.setState({ mode: "trelvix", balance: 0 });
  claude.tracePlan.mockRejectedValue(new Error("Ανεπαρκή credits"));
  await rereadWithClaude("p1");
  // rereadWithClaude commits only after readSheet has returned, so a failed reading touches
  // neither the sheet nor the user's overrides.
  expect([sheets()[0], store().ui.error]).toEqual([before, "Ανεπαρκή credits"]);
});

it("puts only such furniture into empty rooms as fits there", async () => {
  await createPlan3D([item("Ισόγειο", 0)], "Σπίτι");
  claude.furnishRooms.mockImplementation(async ({ rooms }: FurnishRoomsRequest) => {
    // An answer names a room by the id in the request, so the mock has to look it up there.
    const id = rooms.find(({ name }) => name === "ΣΑΛΟΝΙ")?.id;
    const piece = (kind: string, center: Point, size: Point = [2, 0.9]) => ({
      room: id,
      kind,
      center,
      size,
      angleDeg: 0,
    });
    return {
      items: [
        piece("rug", [2.5, 2], [2.4, 1.6]),
        piece("sofa", [2.5, 2]),
        piece("sofa", [2.6, 2.1]),
        piece("table", [5, 2]),
        piece("bed", [1.22, 1.2], [2, 1.5]),
        piece("ufo", [2, 1]),
      ],
      notes: "Λιτά.",
      model: "m",
    };
  });
  const message = await furnishEmptyRooms("p1", " λιτό ");
  // Of six pieces three go in and two are reported as not fitting, so one is in neither count.
  expect(message).toBe(
    "Το Claude πρότεινε 6 έπιπλα για 2 χώρους: μπήκαν 3, 2 δεν χωρούσαν στον χώρο τους ή έπεφταν πάνω σε άλλο και έμειναν έξω. Λιτά.",
  );
  expect(sheets()[0].extraFurniture.map(({ kind }) => kind)).toEqual(["rug", "sofa", "bed"]);
  // The style is sent without the spaces around it.
  expect(claude.furnishRooms.mock.calls[0][0]).toMatchObject({ style: "λιτό", gridStepM: 0.5 });
});
