import { expect, it } from "vitest";
import { line } from "../../dxf/fixtures/drawing";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";
import { judgeRoles } from "./judgeRoles";

it("takes a layer for walls that holds their other faces, but none with axes beside a bench", () => {
  const layers = [
    { name: "wall", role: "wall", confidence: 0.8 } as const,
    { name: "axis", role: "ignore", confidence: 0.2 } as const,
  ];
  const roleWith = (drawn: string[]) => {
    const { dxf, interp } = planOf([...outlineOf(["0 0, 8 0.25", "0 0, 0.25 6", "7.75 0, 8 6"]), ...drawn], { layers });
    return judgeRoles(dxf, interp).layers[1].role;
  };
  expect(roleWith([line("0.25 5.75, 7.75 5.75", "wall"), line("0 6, 8 6", "axis")])).toBe("wall");
  expect(roleWith([line("3 3.3, 4 3.3", "wall"), line("-2 3, 10 3", "axis")])).toBe("ignore");
});
