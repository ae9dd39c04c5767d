/*
 * Runs the analysis of the surroundings against a stubbed bridge and a real store. Before each
 * test a project is opened with ten photographs and four known surroundings, and the assistant's
 * answer is fixed. The tests then look at what was sent and at what reached the project.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { house, params } from "../../shared/scene/fixtures/house";
import type { SurroundingItem } from "../../shared/scene/surroundings";
import type { SitePhoto } from "../../shared/site/sitePhotos";
import { pressAi } from "../account/runAiAction";
import { open } from "../store/fixtures/opened";
import { store } from "../store/store";
import { analyseSite } from "./analyseSite";

const ask = vi.fn();
/**
 * The text follows from direction and kind, so a test can tell items apart by these two alone.
 */
const item = (dir: SurroundingItem["dir"], kind: SurroundingItem["kind"], source: SurroundingItem["source"]) => ({
  ...{ dir, kind, source },
  text: `${dir} ${kind}`,
});
/**
 * Two more than a request takes, so that the cut shows.
 */
const photos = Array.from(
  { length: 10 },
  (_, i): SitePhoto => ({
    id: `${i}`,
    dataUrl: "data:image/jpeg;base64,AA",
    direction: "N",
    kind: "outward",
    label: "",
  }),
);
const ai = () => store().project.ai;

// The project must be open before `setAi`, which writes into the one that is open.
beforeEach(() => {
  vi.stubGlobal("window", { tirva: { claude: { analyseSite: ask } } });
  open({ bim: house(), params });
  store().setAi({
    site: { photos },
    surroundings: {
      ...{ neighbourhood: "Χωριό", locked: true, source: "mixed" },
      items: [
        item("N", "road", "user"),
        item("S", "garden", "user"),
        item("W", "sea", "claude"),
        item("W", "open", "survey"),
      ],
    },
  });
  ask.mockReset().mockResolvedValue({
    ...{ neighbourhood: "", notes: "Καθαρή εικόνα.", model: "m" },
    items: [item("N", "road", "claude"), item("N", "trees", "claude"), item("E", "neighbour", "claude")],
  });
});

it("completes what the user has said of the surroundings", async () => {
  expect(await pressAi(analyseSite)).toBe(true);
  // Eight of ten photographs go out, stripped of their data URL prefix, along with the four known
  // items. There is no overlay, since the project has no satellite image.
  const { photos: sent, existing, overlayBase64, buildingText } = ask.mock.calls[0][0];
  expect([sent.length, sent[0].imageBase64, existing.items.length, overlayBase64]).toEqual([8, "AA", 4, undefined]);
  expect(buildingText).toMatch(/^\d storey\(s\), footprint 12\.\d × 8\.\d m, \d+ walls; north angle \d+°; lat /);
  expect(ai().surroundings).toMatchObject({ neighbourhood: "Χωριό", locked: true, source: "mixed" });
  // Both items of the user stay. The old ones from "claude" and "survey" in the west make way for
  // the new reading, and the answer's "N road" is not added beside the user's own.
  expect(ai().surroundings?.items.map(({ dir, kind }) => `${dir} ${kind}`)).toEqual([
    "N road",
    "S garden",
    "N trees",
    "E neighbour",
  ]);
  // The message counts the answer, not the merged list: three items, in N, N and E, make two
  // directions.
  expect(store().project.chat.at(-1)?.text).toContain("3 στοιχεία σε 2 κατευθύνσεις. Καθαρή εικόνα.");
  expect(ai().site?.analysedAt).toBeDefined();
});

it("tells nothing to a project that was opened meanwhile", async () => {
  // Opens another project while the request is under way, so the answer arrives when its own
  // project is gone.
  ask.mockImplementation(async () => {
    open({ name: "Άλλο" });
    return { neighbourhood: "", items: [], notes: "", model: "" };
  });
  expect(await pressAi(analyseSite)).toBe(false);
  expect([ai().surroundings, store().project.chat]).toEqual([undefined, []]);
});
