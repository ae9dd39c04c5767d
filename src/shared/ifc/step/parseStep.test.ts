import { expect, it } from "vitest";
import { parseStep } from "./parseStep";
import { decodeStepString, parseArgs } from "./stepValues";

it("reads instances over several lines, and none inside a text", () => {
  const m = parseStep(
    "#1\n= ifcwall('it''s #2=IFCX(',$,.T.,(1.,$,3.),IFCLENGTHMEASURE(2.),#7);#4\t=IFCWALL();#5=(A()B());",
  );
  const wall = m.ofType("IfcWall")[0];
  expect([...m.byType.keys()]).toEqual(["IFCWALL"]);
  expect(m.args(wall)).toEqual([
    "it's #2=IFCX(",
    null,
    { enum: "T" },
    [1, null, 3],
    { type: "IFCLENGTHMEASURE", value: 2 },
    { ref: 7 },
  ]);
  expect([m.argNum(wall, 4), m.argNums(wall, 3), m.argRef(wall, 5), wall.raw.length]).toEqual([
    2,
    [1, 3],
    undefined,
    56,
  ]);
});

it("finds instances by numbers of any size, the later of two alike", () => {
  const m = parseStep("#4000000000=IFCDOOR('a');#3=IFCDOOR('b');#3=IFCDOOR('c');");
  expect([4e9, 3, 4].map((id) => m.argStr(m.get(id), 0))).toEqual(["a", "c", ""]);
});

it("reads numbers as the engine does", () => {
  const texts = ["0.1", "-1.E-3", "4205000.123456789", "123456789012345678.", "1.5e300", "+7", "-0.000001"];
  expect(parseArgs(texts.join(","))).toEqual(texts.map(Number));
  expect(parseArgs("1.2.3,1E999,-")).toEqual([0, 0, -0]);
});

it("reads tables of numbers with one place for each", () => {
  const m = parseStep("#1=IFCCARTESIANPOINTLIST3D('(,',((1.,2.,3.),(4.,$),$,(5.,6.,7.,8.)),(9.));");
  expect(m.rowsOf(1, 1, 3)).toEqual([1, 2, 3, 4, 0, 0, 0, 0, 0, 5, 6, 7]);
});

it.each([
  ["\\X2\\03A903B1\\X0\\ 1", "Ωα 1"],
  ["\\X4\\0001F3E0\\X0\\\\X4\\FFFFFFFF\\X0\\", "🏠\ufffd"],
  ["\\S\\A''\\Q", "Á'\\Q"],
  ["\\PG\\\\S\\J\\S\\o\\S\\u\\S\\f\\S\\_\\S\\m\\S\\a", "Κουζίνα"],
])("decodes %s", (text, decoded) => {
  expect(decodeStepString(text)).toBe(decoded);
});

it("survives damaged files", () => {
  for (const open of ["(", "A(", "(1,"]) expect(parseArgs(open.repeat(1e6))).toHaveLength(1);
  const cut = parseStep("#1=IFCWALL((1.,'a");
  expect(cut.args(cut.get(1))).toEqual([[1, "a"]]);
});
