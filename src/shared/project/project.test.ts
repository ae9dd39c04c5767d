import { expect, test } from "vitest";
import { DEFAULT_PARAMS } from "../bim/params";
import { points } from "../fixtures/points";
import { migrateProject } from "./migrateProject";
import type { Project } from "./project";
import { emptyProject, newFloorId } from "./projectRecord";
import { stageAvailable, stageNumber, visibleStages } from "./stageRules";

const reading = { dxf: { fileName: "plan.dxf" }, interpretation: { layers: [] } };

test("a record of the first version becomes a project with one floor", () => {
  const project = migrateProject({ version: 1, name: "Σπίτι", dxfText: "0\nEOF", ...reading });
  expect(project).toMatchObject({ version: 5, name: "Σπίτι", dxf: null, interpretation: null, activeFloorId: "f1" });
  expect(project.floors).toEqual([
    { id: "f1", name: "Ισόγειο", dxfText: "0\nEOF", offset: [0, 0], rotationDeg: 0, ...reading },
  ]);
  expect(project).not.toHaveProperty("dxfText");
});

test("what an older record lacks is filled in, what it has stays", () => {
  const stored = {
    id: "abc",
    updatedAt: "2024-01-01T00:00:00.000Z",
    chat: null,
    floors: [{ id: "f7", ...reading }],
    activeFloorId: "",
    params: { storeys: 2, roof: { type: "hip" }, balcony: { thickness: 0.2 } },
    later: "unknown",
  };
  const project = migrateProject(stored);
  expect(project).toMatchObject({
    id: "abc",
    updatedAt: stored.updatedAt,
    chat: [],
    activeFloorId: "f7",
    later: "unknown",
  });
  expect(project.ai).toEqual({ styleSheet: "", seed: expect.any(Number), lockSeed: true, negative: "" });
  expect(project.params).toEqual({
    ...DEFAULT_PARAMS,
    storeys: 2,
    roof: { ...DEFAULT_PARAMS.roof, type: "hip" },
    balcony: { ...DEFAULT_PARAMS.balcony, thickness: 0.2 },
  });
});

const model = { storeys: [], walls: [], openings: [], slabs: [], spaces: [] };

test.each([
  null,
  "text",
  [],
  { floors: {} },
  { floors: [{ id: "f1" }] },
  { bim: [] },
  { bim: {} },
  { bim: { ...model, walls: null } },
  { bim: { ...model, spaces: [null] } },
  { bim: { ...model, furniture: {} } },
  { plan3d: {} },
])("a damaged record is refused with one sentence: %j", (stored) =>
  expect(() => migrateProject(stored)).toThrow("Το αρχείο δεν περιέχει έγκυρο έργο ή έχει καταστραφεί."),
);

test("a model of an older version gets the lists that came later", () => {
  expect(migrateProject({ bim: model }).bim).toMatchObject({ ...model, furniture: [], railings: [] });
});

test("a room with a corner beyond the moon is left out, wherever on earth the others lie", () => {
  const room = (far: number) => ({ polygon: points(`476500 4203200, 476504 4203200, ${far} 4203204`) });
  const { bim } = migrateProject({ bim: { ...model, spaces: [room(476504), room(1e9)] } });
  expect(bim?.spaces).toEqual([room(476504)]);
});

test("images that other rooms' views had taken over go back to the view of their room", () => {
  const cameras = ["int-0 Χώρος 1", "int-1 MASTER", "int-2 WC", "int-3 WC"].map((view) => {
    const [, id, room] = /(\S+) (.*)/.exec(view) ?? [];
    return { id, room };
  });
  const images = ["int-0 MASTER", "int-1 Χώρος 1", "int-1 WC", "cam-1 MASTER", "int-1 "].map((image) => {
    const [cameraId, ...room] = image.split(" ");
    return { cameraId, room: room.join(" ") };
  });
  const { aiImages } = migrateProject({ scene: { cameras }, aiImages: images });
  expect(aiImages.map(({ cameraId }) => cameraId)).toEqual(["int-1", "int-1", "int-1", "cam-1", "int-1"]);
});

test("floor ids run on over all projects and skip those in use", () => {
  const taken = (...ids: string[]) => ({ floors: ids.map((id) => ({ id })) }) as Project;
  const seq = Number(newFloorId(taken()).slice(1));
  expect(newFloorId(taken(`f${seq + 1}`, `f${seq + 2}`))).toBe(`f${seq + 3}`);
  expect(newFloorId(taken())).toBe(`f${seq + 4}`);
});

const project = (fields: object): Project => ({ ...emptyProject(), ...fields }) as Project;
const KINDS = {
  empty: project({}),
  drawing: project({ floors: [{}] }),
  plan3d: project({ floors: [{}], plan3d: {}, bim: {} }),
  model: project({ source: "ifc", bim: {} }),
};

test.each([
  ["empty", "import plan3d bim scene render ai export", "import plan3d"],
  ["drawing", "import plan3d interpret params bim scene render ai export", "import plan3d interpret params bim"],
  ["plan3d", "import plan3d scene render ai export", "import plan3d interpret params bim scene render export"],
  ["model", "import plan3d params bim scene render ai export", "import plan3d params bim scene render export"],
] as const)("stages of a project made as %s", (kind, shown, open) => {
  const all = visibleStages(KINDS.drawing, "import");
  expect(visibleStages(KINDS[kind], "import").join(" ")).toBe(shown);
  expect(all.filter((stage) => stageAvailable(KINDS[kind], stage)).join(" ")).toBe(open);
});

test("the stage on screen always has a number", () => {
  expect(stageNumber(KINDS.plan3d, "bim", "bim")).toBe(3);
  expect(stageNumber(KINDS.plan3d, "scene", "bim")).toBe(0);
});
