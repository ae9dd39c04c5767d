import { expect, test } from "vitest";
import { fmtSize, fmtTime } from "./historyFormat";

test.each([
  [950, "1 kB"],
  [1_000_000, "1000 kB"],
  [2_500_000, "2.5 MB"],
])("%i bytes are %s", (bytes, text) => expect(fmtSize(bytes)).toBe(text));

test("a time is told in Greek", () => expect(fmtTime("2026-06-21T15:30")).toBe("21/6/2026 03:30 μ.μ."));
