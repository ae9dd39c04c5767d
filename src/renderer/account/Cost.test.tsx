/*
 * Draws the cost badge to static markup, so no DOM is needed.
 */
import { renderToStaticMarkup } from "react-dom/server";
import { expect, it } from "vitest";
import { Cost } from "./Cost";

it("shows what a batch costs, and on pointing what one of it does", () => {
  // 10 credits × 3 give the 30 shown; without an account the tooltip asks for a login.
  const badge = renderToStaticMarkup(<Cost estimate={{ usd: 0.025, credits: 10 }} title="Όλες οι κάμερες" count={3} />);
  expect(badge).toContain(">≈ 30 cr.<");
  expect(badge).toMatch(/title="Όλες οι κάμερες\n.*συνδέσου.*\n3 × ≈ 10 cr\."/);
  expect(renderToStaticMarkup(<Cost estimate={{ usd: 0, credits: 0 }} />)).toBe("");
});
