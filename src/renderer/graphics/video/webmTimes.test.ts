/*
 * Checks that the frames of a recorded film are spread evenly over its duration, across clusters
 * and both kinds of block, and that a film with a duration, or a file that is none, stays as it
 * is. Films are built from hex text, and the result is compared byte by byte.
 */
import { expect, test } from "vitest";
import { settleTimes } from "./webmTimes";

const hex = (text: string) => Uint8Array.from(text.match(/\w\w/g)!, (byte) => Number.parseInt(byte, 16));

const frame = (time: string) => `a385 81${time}00ff`;
const transparent = (time: string) => `a08a a185 81${time}00ff 75a1 80`;
/**
 * Every second frame is a transparent one, so a cluster of two covers both a simple block and a
 * block within a group.
 */
const cluster = (time: string, ...frames: string[]) =>
  `1f43b675 01ffffffffffffff e7${time} ${frames.map((at, i) => (i % 2 ? transparent : frame)(at)).join("")}`;

/** As recorders write it: sizes that weren't known yet are left open. */
const film = (info: string, ...clusters: string[]) =>
  new Blob([hex(`1a45dfa3 84 42868101 18538067 01ffffffffffffff 1549a966 ${info} ${clusters.join("")}`)], {
    type: "video/webm",
  });

const bytesOf = async (blob: Blob) => new Uint8Array(await blob.arrayBuffer());

test.each([
  ["0f4240", 400],
  ["07a120", 200],
])("late frames come back to their times, and the film tells its duration; scale 0x%s ns", async (scale, duration) => {
  const recorded = film(
    `87 2ad7b183${scale}`,
    cluster("8100", "0000", "0300"),
    cluster("820400", "0000", "0120"),
    // Its time has grown beyond one byte.
    cluster("81f0", "0000"),
  );
  const { blob, frames } = await settleTimes(recorded, duration);
  // Five frames over 400 ticks belong at 0, 80, 160, 240 and 320. The last cluster's time has one
  // byte, which holds 255 at most, so its frame carries the other 65 (0x41).
  const settled = film(
    `0100000000000012 2ad7b183${scale} 4489 88 4079000000000000`,
    cluster("8100", "0000", "0050"),
    cluster("8200a0", "0000", "0050"),
    cluster("81ff", "0041"),
  );
  expect(frames).toBe(5);
  expect(blob.type).toBe("video/webm");
  expect(await bytesOf(blob)).toEqual(await bytesOf(settled));
});

test.each([
  ["tells its duration", film("8b 4489 88 4079000000000000", cluster("8100", "0300")), 1],
  ["is no film", new Blob([hex("ffd8ffe000104a464946")]), 0],
  ["is empty", new Blob([]), 0],
])("a file that %s stays as it is", async (_, file, frames) => {
  expect(await settleTimes(file, 1500)).toEqual({ blob: file, frames });
});
