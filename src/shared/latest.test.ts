import { expect, it } from "vitest";
import { Latest } from "./latest";

it("finds each thing once, forgets the one asked for longest ago, and takes over what it knows itself", () => {
  const latest = new Latest<string>(2);
  const asked: string[] = [];
  const find = (key: string) =>
    latest.find(key, () => {
      asked.push(key);
      return key.toUpperCase();
    });
  expect(["a", "b", "a", "c", "a"].map(find)).toEqual(["A", "B", "A", "C", "A"]);
  expect(asked).toEqual(["a", "b", "c"]);
  latest.learn(latest.known);
  latest.learn(new Map([["d", "D"]]));
  expect([...latest.known.keys()]).toEqual(["a", "d"]);
});
