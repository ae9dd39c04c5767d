/*
 * Checks that block names in several languages and spellings lead to the right kind of furniture,
 * or to none.
 */
import { expect, it } from "vitest";
import { labelsOfNames } from "./blockNames";
import type { FurnitureCandidate } from "./candidates";

it("knows furniture by the names of its blocks", () => {
  // The length in metres goes in with the name. Near misses are here on purpose: Preference
  // contains the same "ref" as FIXT-SNGREF30, yet must get no label.
  const names: [name: string, long: number, label: string | undefined][] = [
    ["ΚΡΕΒΆΤΙ ΔΙΠΛΟ", 2, "bed"],
    ["Bed - 1040 x 1981mm - Twin", 2, "bed"],
    ["Bedside Table", 0.5, "nightstand"],
    ["Bedroom tag", 0.9, undefined],
    ["Σπίτι$0$τραπεζαρία-6", 1.8, "table"],
    ["Vanity Counter Top w Round Sink Hole", 1.5, "basin"],
    ["Base Cabinet with Counter", 1.2, "kitchen"],
    ["Dining Chair", 0.5, "chair"],
    ["Table 12 seats with chairs", 3.2, "table"],
    ["NIPTHRAS 60", 0.6, "basin"],
    ["Water Closet - Flush Tank", 0.7, "wc"],
    ["Walk-in closet", 1.8, "wardrobe"],
    ["FIXT-OVALBATH", 0.5, "basin"],
    ["bath 170", 1.7, "bath"],
    ["Adirondack_chair", 0.87, "armchair"],
    ["CHAIR01", 0.45, "chair"],
    ["FIXT-SNGREF30", 0.76, "fridge"],
    ["Preference", 0.76, undefined],
    ["A$C41E80", 1, undefined],
  ];
  // Numbers start at 0 here, so that each label is found under the index of its name. Only the
  // first size is read for a label.
  const candidates = names.map(([name, long], n) => ({ n, name, size: [long, 0.4] }) as FurnitureCandidate);
  // A candidate without a name gets no entry at all.
  const labels = labelsOfNames([...candidates, { n: 99, size: [2, 1] } as FurnitureCandidate]);
  expect(names.map(([name], n) => [name, labels[n]])).toEqual(names.map(([name, , label]) => [name, label]));
  expect(labels[99]).toBeUndefined();
});
