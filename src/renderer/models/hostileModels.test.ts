import { expect, it, vi } from "vitest";
import { defaultParams } from "../../shared/bim/params";
import { IfcWriter } from "../../shared/ifc/fixtures/ifcWriter";
import { importModelFile } from "./importModelFile";

vi.stubGlobal("ProgressEvent", class extends Event {});

const open = (ext: string, text: string) => importModelFile({ name: "σπίτι", ext, text }, defaultParams());

const LEVELS = 30;

/** A file of one product, whose body `shape` makes. */
function ifc(product: string, shape: (file: IfcWriter) => string): string {
  const file = new IfcWriter();
  const body = file.add("IFCSHAPEREPRESENTATION", null, "'Body'", "'SweptSolid'", [shape(file)]);
  const whole = file.add("IFCPRODUCTDEFINITIONSHAPE", null, null, [body]);
  file.add(product, "'x'", null, "'x'", null, null, file.placement([0, 0, 0]), whole, null);
  return file.text();
}

const square = (file: IfcWriter): string => file.add("IFCRECTANGLEPROFILEDEF", ".AREA.", null, null, 1, 1);
const prism = (file: IfcWriter, profile: string): string =>
  file.add("IFCEXTRUDEDAREASOLID", profile, null, file.direction(0, 0, 1), 1);

const copyOfCopies = (file: IfcWriter): string => {
  let parts = [prism(file, square(file))];
  for (let level = 0; level < LEVELS; level++) {
    const all = file.add("IFCSHAPEREPRESENTATION", null, "'Body'", "'MappedRepresentation'", parts);
    const source = file.add("IFCREPRESENTATIONMAP", null, all);
    parts = [0, 1].map(() => file.add("IFCMAPPEDITEM", source, null));
  }
  return parts[0];
};

const curveInCurve = (file: IfcWriter): string => {
  let curve = file.add("IFCPOLYLINE", [file.point(0, 0, 0), file.point(1, 0, 0), file.point(1, 1, 0)]);
  for (let level = 0; level < LEVELS; level++) {
    const segment = file.add("IFCCOMPOSITECURVESEGMENT", ".CONTINUOUS.", ".T.", curve);
    curve = file.add("IFCCOMPOSITECURVE", [segment, segment], ".F.");
  }
  return prism(file, file.add("IFCARBITRARYCLOSEDPROFILEDEF", ".AREA.", null, curve));
};

const profileInProfile = (file: IfcWriter): string => {
  let profile = square(file);
  for (let level = 0; level < LEVELS; level++)
    profile = file.add("IFCCOMPOSITEPROFILEDEF", ".AREA.", null, [profile, profile], null);
  return prism(file, profile);
};

/** Cut thousands of times, each cut within the next one. */
const clips = (file: IfcWriter): string => {
  const plane = file.add("IFCPLANE", file.add("IFCAXIS2PLACEMENT3D", file.point(0, 0, 0.9), null, null));
  const above = file.add("IFCHALFSPACESOLID", plane, ".F.");
  let part = prism(file, square(file));
  for (let i = 0; i < 20_000; i++) part = file.add("IFCBOOLEANCLIPPINGRESULT", ".DIFFERENCE.", part, above);
  return part;
};

const gltf = (accessors: object[], node = {}, more = {}) =>
  JSON.stringify({
    asset: { version: "2.0" },
    scenes: [{ nodes: [0] }],
    nodes: [{ mesh: 0, ...node }],
    meshes: [{ primitives: [{ attributes: { POSITION: 0 } }] }],
    accessors: accessors.map((accessor) => ({ componentType: 5126, type: "VEC3", ...accessor })),
    ...more,
  });
const instancing = { EXT_mesh_gpu_instancing: { attributes: { TRANSLATION: 1 } } };

it.each([
  ["copies of copies of a chair", "ifc", ifc("IFCFURNISHINGELEMENT", copyOfCopies)],
  ["copies of copies of a wall", "ifc", ifc("IFCWALL", copyOfCopies)],
  ["copies of copies of a room", "ifc", ifc("IFCSPACE", copyOfCopies)],
  ["curves of curves", "ifc", ifc("IFCFURNISHINGELEMENT", curveInCurve)],
  ["profiles of profiles", "ifc", ifc("IFCFURNISHINGELEMENT", profileInProfile)],
  ["one solid cut in itself", "ifc", ifc("IFCWALL", clips)],
  [
    "a million parts",
    "gltf",
    gltf(
      [{ count: 3 }],
      {},
      {
        nodes: Array.from({ length: 1000 }, () => ({ mesh: 0 })),
        meshes: [{ primitives: Array.from({ length: 1000 }, () => ({ attributes: {} })) }],
      },
    ),
  ],
  ["points that aren't there", "gltf", gltf([{ count: 1e8 }])],
  [
    "a million places",
    "gltf",
    gltf([{ count: 300 }, { count: 1e6 }], { extensions: instancing }, { extensionsUsed: Object.keys(instancing) }),
  ],
])("ends a small file that asks for %s with a true sentence", async (_, ext, text) => {
  await expect(open(ext, text)).rejects.toThrow("πολύ περισσότερη δουλειά");
});

it("opens a house beside a face that runs round the same corners again and again", async () => {
  const corners = "v 0 0 0\nv 8 0 0\nv 8 3 0\nv 0 3 0\nv 0 0 6\nv 8 0 6\nv 8 3 6\nv 0 3 6\n";
  const wall = "f 1 2 3 4\nf 5 6 7 8\nf 1 2 6 5\nf 4 3 7 8\n";
  const { bim } = await open("obj", `${corners}${wall}f ${"1 2 3 4 ".repeat(5000)}`);
  expect(bim.imported?.[0].triangles).toBe(8);
});

it("turns a solid once, however often its file says", async () => {
  const turned = (file: IfcWriter) => {
    const place = file.add("IFCAXIS2PLACEMENT2D", file.add("IFCCARTESIANPOINT", [3, 0]), null);
    const profile = file.add("IFCRECTANGLEPROFILEDEF", ".AREA.", null, place, 1, 1);
    const axis = file.add("IFCAXIS1PLACEMENT", file.point(0, 0, 0), file.direction(0, 1, 0));
    return file.add("IFCREVOLVEDAREASOLID", profile, null, axis, 1e7);
  };
  const { bim } = await open("ifc", ifc("IFCFURNISHINGELEMENT", turned));
  expect(bim.imported?.[0].triangles).toBeLessThan(1000);
});
