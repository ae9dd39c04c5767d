/*
 * Checks which stored texts readProjectFile takes as a project and with which message it refuses
 * the others.
 */
import { expect, it } from "vitest";
import { readProjectFile } from "./readProject";

it.each([
  ['{"version":"5"}', null],
  ['\ufeff{"version":1}', null],
  ['{"version":6}', "Μη υποστηριζόμενη έκδοση αρχείου έργου."],
  ["null", "Μη υποστηριζόμενη έκδοση αρχείου έργου."],
  ['{"version":5,"floors":[', "Το αρχείο έργου είναι κατεστραμμένο"],
])("a project file with %s", async (text, message) => {
  // Far below a million bytes, so it is parsed here and no worker starts.
  const reading = readProjectFile(new Blob([text]));
  if (message) await expect(reading).rejects.toThrow(message);
  else expect(await reading).toHaveProperty("version");
});
