import { expect, it } from "vitest";
import { base64ToBytes, bytesToBase64, decodeF32, decodeU32, encodeF32, encodeU32 } from "./meshEncoding";

it("keeps mesh buffers as base64 of little-endian 32-bit values", () => {
  expect([...base64ToBytes(encodeF32([1]))]).toEqual([0, 0, 0x80, 0x3f]);
  expect([...decodeF32(encodeF32([1, -2.5, 0]))]).toEqual([1, -2.5, 0]);
  expect([...decodeU32(encodeU32([0, 4294967295]))]).toEqual([0, 4294967295]);
});

it("reads base64 without padding, with blanks, and with a broken value at its end", () => {
  for (const text of ["AACAPw==", "AACAPw", "AACA\n Pw=="])
    expect([...base64ToBytes(text)]).toEqual([0, 0, 0x80, 0x3f]);
  expect([...decodeF32(bytesToBase64(new Uint8Array([0, 0, 0x80, 0x3f, 1, 2])))]).toEqual([1]);
});
