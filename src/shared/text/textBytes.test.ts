import { expect, it } from "vitest";
import { numberText, TextBytes } from "./textBytes";

it("writes numbers as bytes just as their text", () => {
  const values = [
    0,
    -0,
    1,
    -1,
    10,
    0.1,
    1.005,
    -0.000_000_6,
    123_456.789_012_3,
    1e9,
    1e15,
    1e20,
    -1e21,
    1 / 3,
    Number.NaN,
  ];
  for (let i = 0; i < 2000; i++) values.push((Math.random() - 0.5) * 10 ** (i % 14));
  for (const form of [{ decimals: 6, keepsPoint: true }, { decimals: 4 }] as const) {
    const bytes = new TextBytes(form);
    for (const value of values) bytes.number(value).text(" ");
    expect(bytes.toString().trimEnd().split(" ")).toEqual(values.map((value) => numberText(value, form)));
  }
});

it("holds Greek texts and counts beyond its first room", () => {
  const bytes = new TextBytes({ decimals: 4 });
  for (let i = 0; i < 20_000; i++) bytes.text("g Στέγη ").integer(i).text("\n");
  expect(bytes.toString().split("\n")[19_999]).toBe("g Στέγη 19999");
});
