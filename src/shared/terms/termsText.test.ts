import { expect, it } from "vitest";
import { TERMS } from "./termsText";

const blocks = TERMS.flatMap((section) => section.blocks);
const texts = blocks.flatMap((block) => ("ul" in block ? block.ul : "p" in block ? [block.p] : []));

it("cites only sections that are there", () => {
  const headings = blocks.flatMap((block) => ("h" in block ? [block.h.split(" ")[0]] : []));
  const numbers = new Set([...TERMS.map(({ n }) => String(n)), ...headings]);
  const cited = texts.flatMap((text) => [...text.matchAll(/§(\d+(?:\.\d+)?)/g)].map(([, number]) => number));
  expect(cited).toContain("4.4");
  expect(cited.filter((number) => !numbers.has(number!))).toEqual([]);
});
