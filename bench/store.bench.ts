import { jsonInPieces } from "../src/renderer/lib/jsonInPieces";
import { useStore } from "../src/renderer/store/store";
import { parseDxf } from "../src/shared/dxf/parse";
import type { Project, RenderRecord } from "../src/shared/project/project";
import type { Benches } from "./bench";
import { heapMegabytes } from "./heapMegabytes";
import { largeDrawing } from "./largeDrawing";

const store = () => useStore.getState();

function projectOf(drawing: string): Project {
  store().newProject();
  store().loadDxf(drawing, "plan.dxf");
  return store().project;
}

const drawing = largeDrawing(180_000);
const image = `data:image/png;base64,${"iVBORw0KGgo".repeat(100_000)}`;
const renders = Array.from({ length: 24 }, (_, i) => ({ id: `R${i}`, dataUrl: image }) as RenderRecord);
/** With a drawing of 20 MB and 24 renders: nothing that the user does may cost by its size. */
const large: Project = { ...projectOf(drawing), renders };

projectOf(largeDrawing(2_000));
store().rebuildBim();
store().ensureScene();
const office = store().project;

/** Of another record of the drawing nothing is known yet. */
const unread = (): Project => ({
  ...office,
  floors: office.floors.map((floor) => ({ ...floor, dxf: { ...floor.dxf } })),
});

function rebuiltAfter(edit: () => void, project = office): void {
  store().loadProject(project);
  edit();
  store().rebuildBim();
}

export default {
  "A hundred actions on a large project, beside reading its drawing": {
    run: () => {
      store().loadProject(large);
      for (let i = 0; i < 50; i++) {
        store().updateParams({ storeyHeight: 3 + i / 100 });
        store().updateInterpretation((old) => ({ ...old, storeysGuess: i }));
      }
    },
    yardstick: () => parseDxf(drawing, "plan.dxf"),
    bar: 0.05,
  },
  "Sixty steps back on it": {
    count: () =>
      heapMegabytes(() => {
        store().loadProject(large);
        for (let i = 0; i < 60; i++) store().updateParams({ storeyHeight: 3 + i / 100 });
      }),
    unit: "MB",
    bar: 5,
  },
  "Its text in pieces, beside making it in one": {
    run: () => {
      for (const _ of jsonInPieces(large));
    },
    yardstick: () => JSON.stringify(large),
    bar: 1.5,
  },
  "Another storey height for a hundred rooms, beside reading them anew": {
    run: () => rebuiltAfter(() => store().updateParams({ storeyHeight: 3 + Math.random() })),
    yardstick: () => rebuiltAfter(() => {}, unread()),
    bar: 0.25,
  },
} satisfies Benches;
