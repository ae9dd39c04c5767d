import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { IfcAPI, LogLevel } from "web-ifc";
import { mergeMeshes, meshBounds, ownVolume, type TriMesh } from "../../shared/geometry/triMesh";
import { IfcWriter } from "../../shared/ifc/fixtures/ifcWriter";
import { IfcGeometry } from "../../shared/ifc/geometry/ifcGeometry";
import { cutOpenings, solidsOfOpenings } from "../../shared/ifc/import/cutOpenings";
import { readRelations } from "../../shared/ifc/import/relations";
import { parseStep } from "../../shared/ifc/step/parseStep";
import { csgBoolean } from "./meshBooleans";

/** The products of a file as somebody else's reader sees them, by instance number. It answers y up, as (x, z, -y). */
async function readElsewhere(text: string): Promise<Map<number, TriMesh>> {
  const api = new IfcAPI();
  await api.Init();
  api.SetLogLevel(LogLevel.LOG_LEVEL_OFF);
  const model = api.OpenModel(new TextEncoder().encode(text));
  const products = new Map<number, TriMesh>();
  api.StreamAllMeshes(model, ({ expressID, geometries }) => {
    const parts: TriMesh[] = [];
    for (let i = 0; i < geometries.size(); i++) {
      const { geometryExpressID, flatTransformation: t } = geometries.get(i);
      const geometry = api.GetGeometry(model, geometryExpressID);
      const vertices = api.GetVertexArray(geometry.GetVertexData(), geometry.GetVertexDataSize());
      const positions: number[] = [];
      // Each vertex comes with its normal.
      for (let k = 0; k < vertices.length; k += 6) {
        const [x, y, z] = [0, 1, 2].map(
          (row) => t[row] * vertices[k] + t[4 + row] * vertices[k + 1] + t[8 + row] * vertices[k + 2] + t[12 + row],
        );
        positions.push(x, -z, y);
      }
      parts.push({ positions, indices: [...api.GetIndexArray(geometry.GetIndexData(), geometry.GetIndexDataSize())] });
    }
    products.set(expressID, mergeMeshes(parts));
  });
  api.CloseModel(model);
  return products;
}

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

const house = join(process.env.SAMPLE_DRAWINGS ?? "", "AC14-FZK-Haus.ifc");

it.skipIf(!existsSync(house))(
  "sees the house of a CAD program so, too (skipped where SAMPLE_DRAWINGS has none)",
  async () => {
    expect(await differences(readFileSync(house, "latin1"))).toEqual([]);
  },
);
