import "../graphics/fixtures/pageCanvas";
import { expect, it } from "vitest";
import type { BimModel } from "../../shared/bim/model";
import { type BuildParams, defaultParams } from "../../shared/bim/params";
import { base64ToBytes } from "../../shared/geometry/meshEncoding";
import { wholeHouse } from "../../shared/ifc/fixtures/wholeHouse";
import { writeIfc } from "../../shared/ifc/write/writeIfc";
import { isSite } from "../../shared/meshes/meshNames";
import { defaultSceneSetup } from "../../shared/scene/defaultSetup";
import { exportGlb } from "../graphics/export/exportGlb";
import { sceneForFiles } from "../graphics/export/sceneForFiles";
import { sceneToObj } from "../graphics/export/sceneToObj";
import { importModelFile, type ModelSource } from "./importModelFile";

async function written(bim: BimModel, params: BuildParams): Promise<{ glb: ModelSource; obj: ModelSource }> {
  const setup = defaultSceneSetup(bim, params);
  const built = sceneForFiles(bim, { ...setup, context: { ...setup.context, car: true, people: 3 } }, params);
  const { obj, mtl } = sceneToObj(built, { title: "Σπίτι", mtlName: "a.mtl" });
  const data = base64ToBytes(await exportGlb(built.scene));
  built.dispose();
  return { glb: { name: "a.glb", ext: "glb", data }, obj: { name: "a.obj", ext: "obj", text: obj, mtl } };
}

const classesIn = ({ text }: ModelSource): string[] =>
  [...text!.matchAll(/^g (IfcWall|Site_Neighbour|Site_Road)$/gm)].map(([, name]) => name);

it.each(["glb", "obj"] as const)(
  "reads its own %s on a slope among neighbours, with a car before it, twice round, as the same house",
  async (format) => {
    let [bim, params] = [wholeHouse(), defaultParams()];
    for (const _ of ["once", "twice"]) {
      const read = await importModelFile((await written(bim, params))[format], params);
      [bim, params] = [read.bim, { ...params, ...read.params }];
      expect(bim.storeys.map(({ elevation, height }) => [elevation, Math.round(10 * height) / 10])).toEqual([
        [0, 3],
        [3, 3],
      ]);
      expect([bim.bbox.maxX, bim.bbox.maxY].map(Math.round)).toEqual([13, 11]);
      expect(bim.stats.totalArea / 191).toBeCloseTo(1, 1);
      expect(bim.spaces.map(({ name }) => name)).toEqual(expect.arrayContaining(["ΣΑΛΟΝΙ", "ΥΠΝΟΔΩΜΑΤΙΟ", "ΚΟΥΖΙΝΑ"]));
    }
    const { obj } = await written(bim, params);
    expect(classesIn(obj)).toEqual(["IfcWall", "Site_Neighbour", "Site_Road"]);
  },
);

it("writes a model of meshes into a building file with its land apart from it", async () => {
  const params = defaultParams();
  const { bim } = await importModelFile((await written(wholeHouse(), params)).obj, params);
  const text = writeIfc(bim, { projectName: "Σπίτι" });
  const again = await importModelFile({ name: "a.ifc", ext: "ifc", text }, params);
  const { bbox, stats, imported } = again.bim;
  expect([bbox.maxX - bbox.minX, bbox.maxY - bbox.minY]).toEqual([bim.bbox.maxX, bim.bbox.maxY]);
  expect(stats.footprintArea).toBe(bim.stats.footprintArea);
  expect(imported!.filter(isSite)).toHaveLength(bim.imported!.filter(isSite).length);
});
