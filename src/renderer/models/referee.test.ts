import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { meshBounds, ownVolume, type TriMesh } from "../../shared/geometry/triMesh";
import { facesOnly, gridHouse, oldHouse, roundHouse, steelHall } from "../../shared/ifc/fixtures/buildings";
import { readElsewhere } from "../../shared/ifc/fixtures/foreignReader";
import { IfcWriter } from "../../shared/ifc/fixtures/ifcWriter";
import { IfcGeometry } from "../../shared/ifc/geometry/ifcGeometry";
import { cutOpenings, solidsOfOpenings } from "../../shared/ifc/import/cutOpenings";
import { readRelations } from "../../shared/ifc/import/relations";
import { parseStep } from "../../shared/ifc/step/parseStep";
import { csgBoolean } from "./meshBooleans";

/** Within a millimetre and a hundredth of the volume. */
function differs(own: TriMesh | undefined, other: TriMesh, isSolid: boolean): boolean {
  const [a, b] = [own && meshBounds(own), meshBounds(other)];
  if (!own || !a || !b) return !!a !== !!b;
  const apart = [0, 1, 2].some((k) => Math.abs(a.min[k] - b.min[k]) > 1e-3 || Math.abs(a.max[k] - b.max[k]) > 1e-3);
  const [volume, wanted] = [Math.abs(ownVolume(own)), Math.abs(ownVolume(other))];
  return apart || (isSolid && Math.abs(volume - wanted) > 0.01 * wanted);
}

/** The numbers of the products that look otherwise there. */
async function differences(text: string): Promise<string[]> {
  const m = parseStep(text);
  const geometry = new IfcGeometry(m, { csg: csgBoolean });
  const source = { geometry, relations: readRelations(m) };
  const wrong: string[] = [];
  for (const [id, other] of await readElsewhere(text)) {
    const product = m.get(id)!;
    if (product.type === "IFCOPENINGELEMENT" || product.type === "IFCSPACE") continue;
    const { mesh: whole, kinds } = geometry.productMesh(product);
    const mesh = whole && cutOpenings(whole, solidsOfOpenings(source, product), csgBoolean).mesh;
    // Surfaces that aren't closed have no volume; copies may be of such.
    const isSolid = !kinds.has("SurfaceModel") && !kinds.has("MappedRepresentation");
    if (differs(mesh, other, isSolid)) wrong.push(`${product.type} #${id}`);
  }
  return wrong;
}

it("sees walls, roofs, openings and copies as another reader does", async () => {
  const ifc = new IfcWriter();
  const at = ifc.placement([10, 20, 1], [3, 4, 0]);
  const gable = ifc.cut(ifc.box(8, 0.25, 7), ifc.above([0, 0, 2], [-1, 0, 2]));
  const wall = ifc.product("IFCWALL", at, [gable], null);
  for (const x of [1, 3, 5]) ifc.opening(wall, at, [ifc.prism([[x, 0], [x + 1, 0], [x + 1, 0.25], [x, 0.25]], 1.1, 0.9)]); // biome-ignore format: one ring
  const map = ifc.add("IFCREPRESENTATIONMAP", ifc.axes([0, 0, 0.5]), ifc.shape(ifc.box(0.4, 0.5, 0.9)));
  for (const x of [2, 4]) ifc.product("IFCFURNITURE", ifc.placement([x, 2, 0], [1, 1, 0]), [ifc.copy(map)], null);
  expect(await differences(ifc.text())).toEqual([]);
});

it.each([
  ["a house in millimetres and in the Greek grid", gridHouse, []],
  ["a house of faces", facesOnly, []],
  ["gables and curves of an older schema", oldHouse, []],
  ["a round wall", roundHouse, []],
  // Steel sections are rectangles here, and what stands on a grid stays at the origin.
  ["a hall of steel", steelHall, ["IFCCOLUMN", "IFCBEAM"]],
])("sees %s so, too", async (_, building, otherwise) => {
  const found = await differences(building());
  expect([...new Set(found.map((product) => product.split(" ")[0]))]).toEqual(otherwise);
});

const house = join(process.env.SAMPLE_MODELS ?? "", "IFC/AC14-FZK-Haus.ifc");

it.skipIf(!existsSync(house))(
  "sees the house of a CAD program so, too (skipped where SAMPLE_MODELS has none)",
  async () => {
    expect(await differences(readFileSync(house, "latin1"))).toEqual([]);
  },
);
