import { expect, test } from "vitest";
import { jsonInPieces } from "./jsonInPieces";

const many = <T>(count: number, make: (i: number) => T): T[] => Array.from({ length: count }, (_, i) => make(i));

test.each([
  [
    "long lists, lists of long lists and gaps",
    { a: many(1201, (i) => ({ i, p: [i / 3, -i] })), b: many(3, () => many(700, String)) },
  ],
  [
    "values that JSON drops or turns into null",
    {
      a: many(300, () => undefined),
      b: undefined,
      c: many(300, () => Number.NaN),
      d: { e: undefined, f: many(250, (i) => ({ i, gone: undefined })) },
    },
  ],
  ["names and texts with quotes", { 'a"\n': many(250, () => 'Σ"\\\u2028'), ["__proto__"]: many(250, Number) }],
  ["a large record of nothing that JSON keeps", { a: Object.fromEntries(many(300, (i) => [`k${i}`, undefined])) }],
  ["texts longer than a stretch", { a: `${"x".repeat(99_999)}🏠\n${"ω".repeat(250_000)}`, b: ["y".repeat(300_000)] }],
  ["empty things", {}],
])("%s give the text of JSON.stringify", (_, record) => {
  expect([...jsonInPieces(record)].join("")).toBe(JSON.stringify(record));
});
