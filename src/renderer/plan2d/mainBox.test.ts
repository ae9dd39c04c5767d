/*
 * Checks that `mainBox` ignores a stray line far away but spans two plans of equal weight.
 */
import { expect, it } from "vitest";
import { dxf, line } from "../../shared/dxf/fixtures/drawing";
import { parseDxf } from "../../shared/dxf/parse";
import { mainBox } from "./mainBox";

/**
 * Twelve level lines, ten units long, at heights 0 to 11: hence the expected `maxY` of 11.
 */
const house = (x: number) => Array.from({ length: 12 }, (_, i) => line(`${x} ${i}, ${x + 10} ${i}`));
const boxOf = (entities: string[]) => mainBox(parseDxf(dxf({ entities })));

it("leaves out what is lost far away, but none of two plans", () => {
  expect(boxOf([...house(0), line("5000 5000, 5001 5000")])).toEqual({ minX: 0, minY: 0, maxX: 10, maxY: 11 });
  expect(boxOf([...house(0), ...house(500)])).toMatchObject({ minX: 0, maxX: 510 });
});
