/*
 * Builds the menu with mock functions in place of the real work, then checks its layout on both
 * platforms and what its entries call.
 */
import { expect, it, vi } from "vitest";
import { applicationMenu } from "./menu";

const work = () => ({ send: vi.fn(), open: vi.fn(), buyCredits: vi.fn() });

it.each([false, true])("has no gaps and gives each shortcut to one entry (macOS: %s)", (isMac) => {
  const menus = applicationMenu(isMac, work());
  for (const { entries } of menus) {
    expect(entries[0]).not.toBe("separator");
    expect(entries.at(-1)).not.toBe("separator");
    // Looks for two separators in a row, which an empty group would leave behind.
    expect(entries.filter((entry, at) => entry === "separator" && entries[at + 1] === "separator")).toEqual([]);
  }
  // `Object` wraps the string "separator", which has no accelerator; such entries add nothing to
  // the list.
  const shortcuts = menus.flatMap(({ entries }) => entries.flatMap((entry) => Object(entry).accelerator ?? []));
  expect(new Set(shortcuts).size).toBe(shortcuts.length);
});

it("sends commands to the page and opens the maker's pages", () => {
  const { send, open, ...rest } = work();
  // Off macOS the file menu comes first.
  const [file] = applicationMenu(false, { send, open, ...rest });
  for (const entry of file?.entries ?? []) if (entry !== "separator" && "run" in entry) entry.run();
  expect(send.mock.calls.flat()).toContain("save-project");
  expect(open.mock.calls[0]?.[0]).toContain("utm_campaign=menu");
});
