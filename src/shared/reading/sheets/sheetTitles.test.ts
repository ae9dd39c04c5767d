import { describe, expect, it } from "vitest";
import { arc, dxf, line, polyline, text } from "../../dxf/fixtures/drawing";
import { parseDxf } from "../../dxf/parse";
import { classifySheet } from "./classifySheet";
import { judgeBesidePlans } from "./judgePlans";
import { sheetFeatures } from "./sheetFeatures";
import { findGroundFloor, type SheetPart, titlesFromSheets } from "./sheetTitles";
import { kindFromText, sideFromText, storeyFromText } from "./sheetWords";

function part(entities: string[], fileName = "a.dxf"): SheetPart {
  const drawing = parseDxf(dxf({ units: 6, entities }), fileName);
  const features = sheetFeatures(drawing, 1);
  return { dxf: drawing, features, guess: classifySheet(drawing, 1, fileName, features) };
}

/** Twenty walls side by side, over 10 x 8 m. */
const walls = (height = 8) =>
  Array.from({ length: 40 }, (_, k) => (k % 2 ? 0.15 : 0) + Math.floor(k / 2) / 2)
    .map((x) => line(`${x} 0, ${x} ${height}`))
    .concat(line(`0 0, 10 0`));
const rooms = [text("ΚΟΥΖΙΝΑ", "1 4"), text("ΥΠΟΓΕΙΟ", "5 4")];
const doors = [2, 6].flatMap((x) => [arc(`${x} 2`, 0.9, 0, 90), line(`${x} 2, ${x + 0.9} 2`)]);

describe("what a title says", () => {
  it.each([
    ["Δυτική όψη", "W"],
    ["ΒΟΡΕΙΟΑΝΑΤΟΛΙΚΗ ΟΨΗ", "NE"],
    ["Όψη Ν.Δ.", "SW"],
    ["ΟΨΗ ΝΔ", "SW"],
    ["North-west elevation", "NW"],
    ["notia opsi.dxf", "S"],
    ["Ανατολική & δυτική όψη", null],
    ["Όψη Α", null],
  ])("of the side: %s", (title, side) => expect(sideFromText(title)).toBe(side));

  it.each([
    ["Κάτοψη Α΄ ορόφου", "plan", 1],
    ["ΚΑΤΟΨΗ 6ΟΥ ΟΡΟΦΟΥ", "plan", 6],
    ["BSASEMENT PLAN", "plan", -1],
    ["Κ Ά Τ Ο Ψ Η   Ι Σ Ο Γ Ε Ι Ο Υ", "plan", 0],
    ["CASEMENT PLAN", "plan", null],
    ["ΚΑΤΟΨΗ ΣΤ΄ ΟΡΟΦΟΥ", "plan", 6],
    ["Κάτοψη εβδόμου ορόφου", "plan", 7],
    ["ΚΑΤΟΨΗ ΟΡΟΦΟΥ Β΄", "plan", 2],
    ["ΚΑΤΟΨΗ ΟΡΟΦΟΥ 7", "plan", 7],
    ["ΚΑΤΟΨΗ ΟΡΟΦΟΥ 1:50", "plan", 1],
    ["ΚΑΤΟΨΗ ΟΡΟΦΟΥ ΚΤΙΡΙΟΥ Γ", "plan", 1],
    ["ΚΑΤΟΨΗ ΤΥΠΙΚΟΥ ΟΡΟΦΟΥ (Α΄, Β΄, Γ΄)", "plan", 3],
    ["2nd to 5th floor plan", "plan", 5],
    ["Κάτοψη 2ου υπογείου", "plan", -2],
    ["UPPER FLOOR PLAN", "plan", 1],
    ["ΚΑΤΟΨΗ ΟΡΟΦΗΣ", "plan", null],
    ["GROUNDING SPECS", null, null],
    ["19 mm GROUND ROD", null, null],
    ["ΚΑΤΟΨΗ ΔΩΜΑΤΙΩΝ", "plan", null],
    ["ΚΑΤΟΨΗ ΔΩΜΑΤΟΣ", "roofplan", null],
    ["ΑΝΑΤΟΜΗ", null, null],
    ["LOCATION PLAN", "site", null],
    ["BUILDER TO VERIFY ALL DIMENSIONS ON SITE", null, null],
    ["GRADE BEAM LAYOUT", "structural", null],
    ["South view", "elevation", null],
    ["Name: A. Student\nSection: G", null, null],
    ["SECTION: A-A", "section", null],
    ["2. ALL BEAMS ARE CENTRED ON GRID, SEE PLAN", null, null],
    ["STAIRCASE PLAN", "detail", null],
    ["Pianta secondo piano", "plan", 2],
    ["PLANTA BAIXA - PAV. TÉRREO", "plan", 0],
    ["PAV. SUPERIOR (1º AO 6º ANDAR)", null, 6],
    ["PLANTA PAV. SUP.", "plan", 1],
    ["PLANTA 1:50", "plan", null],
    ["Quarto, piso: 15 cm", null, null],
    ["EMNE: 1. SALS PLAN", "plan", 1],
    ["Rzut piwnic", "plan", -1],
    ["ZEMİN KAT PLANI", "plan", 0],
    ["План 2-го этажа", "plan", 1],
    ["教学楼B三层平面图", "plan", 2],
    ["SNIT OG FACADE", "section", null],
    ["Схема расположения свай", "structural", null],
  ])("reads %s", (title, kind, storey) => {
    expect([kindFromText(title), storeyFromText(title)]).toEqual([kind, storey]);
  });
});

it("titles no plan after one of its rooms", () => {
  expect(part([...walls(), ...doors, text("OFFICE", "5 4", "0", 0.5)], "house.dxf").guess.title).toBe("house");
});

describe("a drawing", () => {
  it.each([
    ["is a plan by its storey's name alone", [...walls(), ...rooms, text("ΙΣΟΓΕΙΟ", "1 -1", "0", 0.5)], "plan", 0],
    [
      "is a plan of the storey under it, though all its letters are of one size",
      [...walls(), ...doors, text("ΥΠΟΓΕΙΟ", "5 4"), text("ΙΣΟΓΕΙΟ", "1 -1")],
      "plan",
      0,
    ],
    ["is no section for the name of a section line", [...walls(), ...doors, text("ΤΟΜΗ Α-Α", "1 -1")], "plan", null],
    [
      "is a plan though a section shares its place and title",
      [...walls(), ...doors, text("SECTION A-A", "1 -1", "0", 1), text("ΚΟΥΖΙΝΑ", "1 4"), text("WC", "5 4")],
      "plan",
      null,
    ],
    [
      "is no roof plan though most of its lines lie on the layer of the roof",
      [...walls(), ...doors, ...[0, 1, 2, 3, 4].map((y) => line(`0 ${y}, 50 ${y}`, "ROOF"))],
      "plan",
      null,
    ],
    ["is no site plan for the edge of its site", [...walls(), ...doors, text("ΟΡΙΟ ΟΙΚΟΠΕΔΟΥ", "1 -1")], "plan", null],
  ])("%s", (_, entities, kind, storey) => {
    expect(part(entities).guess).toMatchObject({ kind, storey });
  });

  it("of a few walls is a plan where its file is called after a storey", () => {
    const kinds = ["Υπόγειο.dxf", "a.dxf"].map((fileName) => part(walls().slice(20), fileName).guess);
    expect(kinds).toMatchObject([{ kind: "plan", storey: -1 }, { kind: "other" }]);
  });

  it("counts from the ground as the English do, though a framing plan names its storey below its title", () => {
    const framing = [text("FRAMING PLAN", "1 -1", "0", 0.5), text("- FIRST FLOOR", "1 -2", "0", 0.5)];
    const titles = [
      [text("FIRST FLOOR PLAN", "1 -1", "0", 0.5)],
      [text("SECOND FLOOR PLAN", "1 -1", "0", 0.5)],
      framing,
    ];
    const parts = titles.map((lines) => part([...walls(), ...doors, ...rooms, ...rooms, ...lines]));
    findGroundFloor(parts);
    expect(parts.map(({ guess }) => guess.storey)).toEqual([0, 1, 0]);
  });

  it("without doors is no plan beside one that has some, unless it is as large", () => {
    const parts = [part([...walls(), ...doors]), part([...walls(5), ...walls(5)]), part([...walls(), ...walls()])];
    judgeBesidePlans(parts);
    expect(parts.map(({ guess }) => guess.kind)).toEqual(["plan", "elevation", "plan"]);
  });

  it("takes the storey that the title block adds to its own title", () => {
    const plan = () => part([...walls(), ...doors, text("ΚΑΤΟΨΗ", "1 -1", "0", 0.5)]);
    const fields = ["ΜΕΛΕΤΗΤΗΣ", "ΕΡΓΟ: ΟΙΚΙΑ", "ΚΛΙΜΑΚΑ: 1:50", "ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ", "ΚΑΤΟΨΗ Α΄ ΟΡΟΦΟΥ"];
    const block = part([polyline("0 0, 5 0"), ...fields.map((field, i) => text(field, `0 ${9 - i}`))]);
    const [left, right] = [plan(), plan()];
    const bbox = { minX: 0, minY: 0, maxX: 40, maxY: 10 };
    titlesFromSheets([left, right, block], [{ bbox, regions: [0, 1, 2] }]);
    expect([left.guess.storey, right.guess.storey]).toEqual([0, 1]);
  });

  it("takes its storey from a title block in any language, which is no plan of that storey itself", () => {
    const plan = part([...walls(), ...doors]);
    const fields = ["BYGHERRE: HANSEN", "EMNE: 1. SALS PLAN", "TEGN. NR. 4"].map((field, i) => text(field, `0 ${i}`));
    const block = part([polyline("0 -1, 9 -1"), ...fields]);
    titlesFromSheets([plan, block], [{ bbox: { minX: 0, minY: 0, maxX: 40, maxY: 10 }, regions: [0, 1] }]);
    expect([plan, block].map(({ guess }) => [guess.kind, guess.storey])).toEqual([
      ["plan", 1],
      ["other", null],
    ]);
  });

  it("has no storey from a file's name that it shares with another plan", () => {
    const parts = [part([...walls(), ...doors], "Ισόγειο.dxf"), part([...walls(), ...doors], "Ισόγειο.dxf")];
    judgeBesidePlans(parts);
    expect(parts.map(({ guess }) => guess.storey)).toEqual([null, null]);
  });
});
