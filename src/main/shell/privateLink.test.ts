/*
 * Checks that a signed address is hidden behind a link on this machine, which leads its own user
 * on and refuses another.
 */
import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { expect, it } from "vitest";
import { linkFor } from "./privateLink";

const run = promisify(execFile);
const NOBODY = 65534;

/** Only the superuser can ask as somebody else. */
it.skipIf(process.platform !== "linux" || process.getuid?.() !== 0)("leads nobody but its own user on", async () => {
  const link = await linkFor("http://shop.test/?signature=1", true);
  expect(link).not.toContain("signature");
  const ask =
    "fetch(process.argv[1], { redirect: 'manual' }).then((answer) => console.log(answer.headers.get('location')))";
  // The server looks up the user of the connection, so the question has to come from a process of
  // that user.
  const leadsTo = async (uid: number) =>
    (await run(process.execPath, ["-e", ask, link], { uid, cwd: "/" })).stdout.trim();
  // The refusal carries no `Location`, which the child prints as "null".
  expect(await leadsTo(NOBODY)).toBe("null");
  expect(await leadsTo(0)).toBe("http://shop.test/?signature=1");
});
