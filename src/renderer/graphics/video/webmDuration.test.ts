/*
 * Checks, byte by byte, that a recorded film gets a duration written into its description, and
 * that any other file comes back untouched. The films are put together from hex text, where spaces
 * only separate the elements for the reader.
 */
import { expect, test } from "vitest";
import { withDuration } from "./webmDuration";

const hex = (text: string) => Uint8Array.from(text.match(/\w\w/g)!, (byte) => Number.parseInt(byte, 16));

const HEADER = "1a45dfa3 84 42868101";
const SCALE = "2ad7b183 0f4240";
const CLUSTER = "1f43b675 01ffffffffffffff e78100 a3868100008001ff";

/** A file as recorders write it: its own size stays open. */
const film = (info: string, segmentSize = "01ffffffffffffff") =>
  new Blob([hex(`${HEADER} 18538067 ${segmentSize} 1549a966 ${info} ${CLUSTER}`)], { type: "video/webm" });

const bytesOf = async (blob: Blob) => new Uint8Array(await blob.arrayBuffer());

test.each([
  ["0f4240", 1500],
  ["07a120", 750],
])("a recorded film gets its duration in its own time scale: 0x%s ns", async (scale, milliseconds) => {
  const timed = await withDuration(film(`87 2ad7b183 ${scale}`), milliseconds);
  // The size grows from 7 to 18 (0x12), by the 11 bytes of the duration element. The last eight
  // bytes are 1500 as a double: 750 ms in units of 500,000 ns give 1500 too.
  const expected = film(`0100000000000012 2ad7b183 ${scale} 4489 88 4097700000000000`);
  expect(timed.type).toBe("video/webm");
  expect(await bytesOf(timed)).toEqual(await bytesOf(expected));
});

test.each([
  ["tells its duration", film(`92 ${SCALE} 4489 88 4097700000000000`)],
  ["has a size of its own", film(`87 ${SCALE}`, "a0")],
  ["is no film", new Blob([hex("ffd8ffe000104a464946")])],
  ["is empty", new Blob([])],
])("a file that %s stays as it is", async (_, file) => {
  // `toBe` asks for the very same object, not an equal copy.
  expect(await withDuration(file, 1500)).toBe(file);
});
