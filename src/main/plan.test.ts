/*
 * Checks which page addresses the plan accepts; the working directory must hold package.json, as
 * the plan reads its version.
 */
import { expect, it } from "vitest";
import { shellPlan } from "./plan";

it.each([
  ["http://localhost:5173/", "http://localhost:5173/"],
  ["http://192.168.1.7:5173/", null],
  ["http://localhost.evil.example/", null],
  ["", null],
])("takes the page from %j only on this machine", (address, taken) => {
  expect(shellPlan(process.cwd(), { TIRVA_PAGE_ADDRESS: address }).page.devAddress).toBe(taken);
});
