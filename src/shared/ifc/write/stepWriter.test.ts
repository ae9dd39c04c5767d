/*
 * Checks how texts, numbers and GlobalIds are written for a STEP file.
 */
import { expect, it } from "vitest";
import { ifcGuid, real, str } from "./stepWriter";

it.each([
  ["Τοίχος 3α", "'\\X2\\03A403BF03AF03C703BF03C2\\X0\\ 3\\X2\\03B1\\X0\\'"],
  ["d'Or \\ 1", "'d''Or \\\\ 1'"],
  ["Δ\r\n#7=X;", "'\\X2\\0394\\X0\\  #7=X;'"],
  ["🏠", "'\\X2\\D83CDFE0\\X0\\'"],
])("writes the text %j as %s", (text, written) => expect(str(text)).toBe(written));

// What rounds to zero within six decimals loses its sign, and large numbers get no exponent.
it.each([
  [3, "3."],
  [0.25, "0.25"],
  [-0, "0."],
  [-4e-7, "0."],
  [Number.NaN, "0."],
  [1e21, "1000000000000000000000.000000"],
])("writes the number %d as %s", (value, written) => expect(real(value)).toBe(written));

it("makes names of 22 characters that are all new", () => {
  const names = Array.from({ length: 1000 }, ifcGuid);
  // A pool holds 256 names, so 1000 of them also cover its refills.
  expect(new Set(names).size).toBe(1000);
  expect(names.filter((name) => !/^[0-3][\w$]{21}$/.test(name))).toEqual([]);
});
