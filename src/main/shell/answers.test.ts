/*
 * Joins the page's side of a request to the host's `makeAnswers` in one process, packing and
 * unpacking the reply as a wire would. Texts come from a generator that notes pieces in the shared
 * `made` as they are asked for, which shows how far ahead they are pulled. The tests of stored and
 * paid answers call `reply` directly instead.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { requestWithTexts } from "../../bridge/textPieces";
import type { StoredAnswer } from "../../shared/channels/storedAnswer";
import type { TextPieces } from "../../shared/channels/textPieces";
import { unpack } from "../../shared/channels/wire";
import { makeAnswers } from "./answers";

/** The page's end and the host's, with a work that reads a long text. */
function bothEnds(read: (text: TextPieces) => unknown) {
  const { answer, reply, pageLeft } = makeAnswers();
  // The name comes back beside the result, which shows that a plain argument passes unchanged next
  // to a text.
  answer("project:save", (text, name) => Promise.resolve(read(text as TextPieces)).then((result) => [result, name]));
  const request = async (channel: string, args: readonly unknown[]) => {
    // `reply` resolves even for failed work, so the flag has to be turned back into a rejection
    // here.
    const [ok, value] = unpack((await reply(channel, args)).join(""));
    if (ok) return value;
    throw new Error(value as string);
  };
  return { save: (text: Iterable<string>) => requestWithTexts(request, "project:save", [text, "a"]), pageLeft };
}

let made: string[];
/**
 * A piece is noted before it is yielded, so `made` counts what was asked for, read or not. An
 * `Error` among the pieces makes the text break off at that point.
 */
function* text(...pieces: (string | Error)[]) {
  for (const piece of pieces) {
    if (piece instanceof Error) throw piece;
    made.push(piece);
    yield piece;
  }
}
const whole = async (text: TextPieces) => {
  let read = "";
  for await (const piece of text) read += piece;
  return read;
};

beforeEach(() => {
  made = [];
  vi.stubGlobal("addEventListener", () => {});
  vi.stubGlobal("removeEventListener", () => {});
});

test("a long text is made only a few pieces ahead of the work that reads it", async () => {
  const { save } = bothEnds(async (text) => {
    await vi.waitFor(() => expect(made).toHaveLength(4));
    // Four of the seven pieces are made, the empty one included. The pause gives a fifth the time
    // to appear if nothing held the generator back.
    await new Promise((resolve) => setTimeout(resolve, 5));
    expect(made).toHaveLength(4);
    return whole(text);
  });
  expect(await save(text("{", '"a":', "", "1", "2", "3", "}"))).toEqual(['{"a":123}', "a"]);
});

test("a text whose end fails to come is none, and the page hears why", async () => {
  const { save } = bothEnds(whole);
  await expect(save(text("a", new Error("Πολύ μεγάλο")))).rejects.toThrow("Πολύ μεγάλο");
});

test.each([
  ["fails while it reads", (text: TextPieces) => whole(text).then(() => Promise.reject(new Error("ENOSPC")))],
  [
    "stops in the middle",
    async (text: TextPieces) => {
      // Throwing out of `for await` closes the iterator after one piece, with the rest unread.
      for await (const _ of text) throw new Error("ENOSPC");
    },
  ],
  ["never reads", () => Promise.reject(new Error("ENOSPC"))],
])("work that %s ends the text too", async (_, read) => {
  await expect(bothEnds(read).save(text("a", "b", "c"))).rejects.toThrow("ENOSPC");
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect(made.length).toBeLessThanOrEqual(3);
});

test("a large answer waits for the page, which fetches it once", async () => {
  const { answer, reply, stored } = makeAnswers();
  answer("project:open", () => new Blob(["{}"]));
  answer("model:open", () => ({ name: "a.ifc", content: new Blob(["#1"]) }));
  const ask = async (channel: string) => unpack((await reply(channel, [])).join(""));
  const [ok, value] = await ask("project:open");
  const { answerAt } = value as StoredAnswer;
  // The elements are evaluated in order: the first `stored` takes the blob out, so the second
  // finds null.
  expect([ok, await stored(answerAt)?.text(), stored(answerAt)]).toEqual([true, "{}", null]);
  // Only the blob field is exchanged for a place to fetch it from; `name` travels in the reply
  // itself.
  const [, { name, content }] = (await ask("model:open")) as [true, { name: string; content: StoredAnswer }];
  expect([name, await stored(content.answerAt)?.text()]).toEqual(["a.ifc", "#1"]);
});

test("a page that goes leaves no reader waiting", async () => {
  let failed: unknown;
  const { save, pageLeft } = bothEnds(async (text) => {
    for await (const _ of text) pageLeft();
  });
  // If `save` succeeded, `failed` would stay undefined and the check below would fail.
  await save(text("a", "b")).catch((error) => {
    failed = error;
  });
  expect(String(failed)).toContain("Η σελίδα έκλεισε");
});

test("an answer that was paid for waits for the page that comes back and asks the same", async () => {
  const { answer, reply, pageLeft } = makeAnswers();
  // One entry for each time the work really runs, in order of the calls.
  const ends: ((text: string) => void)[] = [];
  answer("claude:chat", () => new Promise((resolve) => ends.push(resolve)), true);
  const ask = async (text: string) => unpack((await reply("claude:chat", [{ text }])).join(""))[1];

  const first = ask("α");
  pageLeft();
  // It may come back before the answer is there.
  const again = ask("α");
  const other = ask("β");
  // The repeated question started no work, so index 1 belongs to "β". Had it started one, "2"
  // would go to `again` and `other` would never settle.
  ends[0]("1");
  ends[1]("2");
  expect(await Promise.all([first, again, other])).toEqual(["1", "1", "2"]);
  // Once: whoever asks on purpose wants another answer.
  const anew = ask("α");
  // A third entry exists only because the kept answer was handed out once and then forgotten.
  ends[2]("3");
  expect(await anew).toBe("3");
});
