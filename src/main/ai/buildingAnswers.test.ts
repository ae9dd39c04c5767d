/*
 * Pins what the cleaning functions for fits, surveys, surroundings and folder studies keep of a
 * model's answer. The inputs mix sound values with wrong types, numbers out of range and unknown
 * names, so each expectation shows whether a bad value costs only its field, its entry or nothing.
 */
import { expect, it } from "vitest";
import { cleanFit, effortForCap } from "./elevationFit";
import { FULL } from "./fixtures/requests";
import { cleanStudy } from "./folderStudy";
import { cleanSiteContext } from "./siteAnalysis";
import { cleanSiteReading } from "./siteReading";

// The columns are the wished effort, the token cap, then the effort, tokens and flag that result.
// The flag is set where the effort falls below the wish, as from max to high under 8192; the
// unknown wish "any" gets high without it.
it.each([
  ["max", 8192, "high", 8192, true],
  ["high", 4096, "high", 4096, false],
  ["medium", 4096, "low", 4000, true],
  ["max", 64000, "max", 64000, false],
  ["any", 64000, "high", 8192, false],
])("thinks with effort %s under %i tokens", (wish, cap, effort, maxTokens, lowered) => {
  expect(effortForCap(wish, cap)).toEqual({ effort, maxTokens, lowered });
});

// An offset of 25 or a view of 1.5 costs the whole alignment entry, and so does a sill level with
// its head. An unknown kind becomes "window", while an unknown roof type is dropped and its ridge
// stays.
it("takes from a fit what can be measured", () => {
  const opening = { view: 1, u0: 0, u1: 1, sill: 1, head: 2 };
  expect(
    cleanFit(
      {
        alignment: [{ view: 1, dx: 25 }, { view: 1, dz: -0.2 }, { view: 1.5 }],
        storeyLevels: Array.from({ length: 45 }, (_, storey) => storey * 3),
        openings: [
          { n: 1, sill: 2, head: 2 },
          { n: 2, sill: 1, head: 2 },
        ],
        remove: [3, "4"],
        add: [
          { ...opening, kind: "skylight" },
          { ...opening, u1: "1" },
        ],
        wallTops: [{ ...opening, top: 6 }],
        roof: { type: "dome", ridge: 8 },
        done: "yes",
      },
      "claude",
    ),
  ).toEqual({
    alignment: [{ view: 1, dz: -0.2 }],
    storeyLevels: expect.objectContaining({ length: 40 }),
    openings: [{ n: 2, sill: 1, head: 2 }],
    remove: [3],
    add: [{ ...opening, kind: "window" }],
    wallTops: [{ view: 1, u0: 0, u1: 1, top: 6 }],
    roof: { ridge: 8 },
    ...{ done: false, confidence: 0.5, remaining: [], notes: "", model: "claude" },
  });
});

it("lets no outline of a survey play two parts, boundary and building aside", () => {
  // Marks are checked against the outlines of the full sample request.
  const read = (fields: object) => cleanSiteReading({ ...fields }, FULL["claude:readSite"], "claude");
  const neighbours = [{ mark: 2 }, { mark: 1, storeys: 31 }, { mark: 99 }];
  // Boundary 2.4 is rounded to 2, which the building may share. Neighbour 2 and road 2 then go
  // because 2 is taken, and road 1 because neighbour 1 has it; 99 is no outline. Road 3 stays
  // twice, and 31 storeys cost only that field.
  expect(read({ boundary: 2.4, building: 2, neighbours, roads: [1, 2, 3, 3], northAngleDeg: -400 })).toEqual({
    ...{ boundary: 2, building: 2, neighbours: [{ mark: 1 }], roads: [3, 3] },
    ...{ notes: "", model: "claude" },
  });
  expect(read({ boundary: "1", northAngleDeg: -45 })).toMatchObject({ boundary: null, northAngleDeg: -45 });
});

it("keeps surroundings that have a direction and words", () => {
  const items = [
    { dir: "N", kind: "castle", text: "κάστρο", distance: 12.6, height: 7.24 },
    { dir: "north", kind: "road", text: "δρόμος" },
    { dir: "S", kind: "road" },
  ];
  // The unknown kind becomes "other" and the sizes are rounded, 12.6 to 13 and 7.24 to 7.2.
  // "north" is not an accepted direction, and the last item has no text.
  expect(cleanSiteContext({ items }, FULL["claude:analyseSite"], "claude").items).toEqual([
    { dir: "N", kind: "other", text: "κάστρο", distance: 13, height: 7.2, source: "claude" },
  ]);
});

it("studies a folder by evidence alone", () => {
  const study = (fields: object) => cleanStudy({ ...fields }, FULL["claude:studyFolder"], "claude");
  const sheets = ["s1", "doc:άδεια.pdf:p2", "doc:οικόπεδο.png", "s9"].map((id) => ({ id, storey: 31.4 }));
  const questions = [{ label: " " }, ...Array.from({ length: 7 }, () => ({ label: "Δώμα;" }))];
  const found = study({ sheets, questions });
  // Sheet s9 is dropped, and the storey 31.4 is limited to 29.
  expect(found.sheets).toMatchObject([
    { origin: "cad", file: "σπίτι.dwg", title: "Ισόγειο", storey: 29, sizeM: [12, 8] },
    { origin: "pdf", file: "άδεια.pdf", page: 2 },
    { origin: "image", file: "οικόπεδο.png" },
  ]);
  // The blank question goes, and of the seven others five remain.
  expect(found.questions.map(({ id }) => id)).toEqual([1, 2, 3, 4, 5].map((index) => `folder_${index}`));
  const building = {
    storeys: 30.4,
    storeyHeights: [3.2, 3, 12],
    floorLevels: [0, 3.2104],
    roof: { type: "shed", pitchDeg: 75 },
  };
  // Here a count of 30.4 storeys is dropped, not limited as a sheet's storey is; the heights and
  // the roof go as a whole.
  expect(study({ building }).building).toEqual({ floorLevels: [0, 3.21], evidence: [] });
});
