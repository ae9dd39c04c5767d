/*
 * Sends values through `pack` and `unpack`, then through frames as well, and expects them back
 * unchanged.
 */
import { expect, it } from "vitest";
import { joinFrames, pack, sendInFrames, unpack } from "./wire";

const overTheWire = (values: readonly unknown[]) => unpack(pack(values).join(""));

it("carries texts, records and absent values", () => {
  const values = [7, "snap:autosave", '{"already":"text"}', { of: [1, "ά\n"] }, undefined, null, "", true];
  expect(overTheWire(values)).toEqual(values);
  // Inside a record JSON decides: an undefined field vanishes and infinity becomes null.
  expect(overTheWire([{ a: undefined, b: Number.POSITIVE_INFINITY }])).toEqual([{ b: null }]);
});

it("sends a large text in frames and never cuts a letter in two", () => {
  const text = `a${"𝛼".repeat(2_100_000)}`;
  const frames: string[] = [];
  sendInFrames(pack([1, text, { after: "it" }]), (frame) => frames.push(frame));
  expect(frames.length).toBeGreaterThan(2);
  expect(frames.some((frame) => /[\uD800-\uDBFF]$/.test(frame))).toBe(false);

  const received: unknown[][] = [];
  const join = joinFrames((message) => received.push(unpack(message)));
  // The added frame is a whole message of its own, which shows that `joinFrames` starts afresh
  // after a frame with ".".
  for (const frame of [...frames, ".j1 t1\n2b"]) join(frame);
  expect(received[0]?.[1] === text).toBe(true);
  expect(received[0]?.[2]).toEqual({ after: "it" });
  expect(received[1]).toEqual([2, "b"]);
});
