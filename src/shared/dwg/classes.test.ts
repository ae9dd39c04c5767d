import { expect, it } from "vitest";
import { parseClasses } from "./classes";
import { contextOf } from "./context";
import { BitWriter } from "./fixtures/bitWriter";
import { endWithTexts } from "./fixtures/frame";

function section(version: string, hasUpperHalf: boolean): Uint8Array {
  const [data, texts] = [new BitWriter(), new BitWriter()];
  const text = (value: string) => (version < "AC1021" ? data.TV(value) : texts.TU(value));
  if (version >= "AC1018") data.BS(501).RS(0).B(0);
  for (const [number, name, kind] of [[500, "WIPEOUT", 498] as const, [501, "SCALE", 499] as const]) {
    data.BS(number).BS(0);
    for (const value of ["Application", "Class", name]) text(value);
    data.B(0).BS(kind);
    if (version >= "AC1018") data.BL(1).BL(33).BL(329).BL(0).BL(0);
  }
  if (version >= "AC1021") endWithTexts(data, texts);

  const whole = new BitWriter().bits(0, 16 * 8).RL(Math.ceil(data.length / 8));
  if (hasUpperHalf) whole.RL(0);
  if (version >= "AC1021") whole.RL(data.length + 32);
  return whole.append(data).toBytes();
}

it.each([
  ["AC1015", false],
  ["AC1018", false],
  ["AC1021", false],
  ["AC1024", false],
  ["AC1032", true],
])("reads the classes of %s (upper half of the size: %s)", (version, hasUpperHalf) => {
  expect([...parseClasses(section(version, hasUpperHalf), contextOf(version, 30))]).toEqual([
    [500, { dxf: "WIPEOUT", entity: true }],
    [501, { dxf: "SCALE", entity: false }],
  ]);
});
