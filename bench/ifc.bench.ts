import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { IfcAPI, LogLevel } from "web-ifc";
import { csgBoolean } from "../src/renderer/models/meshBooleans";
import { importIfc } from "../src/shared/ifc/import/importIfc";
import type { Benches } from "./bench";
import { writtenBuilding } from "./writtenBuilding";

const api = new IfcAPI();
await api.Init();
api.SetLogLevel(LogLevel.LOG_LEVEL_OFF);

/** What somebody else's reader takes to open a file and to hand out all its meshes. */
function readElsewhere(file: Uint8Array): void {
  const model = api.OpenModel(file);
  api.StreamAllMeshes(model, ({ geometries }) => {
    for (let i = 0; i < geometries.size(); i++) {
      const geometry = api.GetGeometry(model, geometries.get(i).geometryExpressID);
      api.GetVertexArray(geometry.GetVertexData(), geometry.GetVertexDataSize());
      api.GetIndexArray(geometry.GetIndexData(), geometry.GetIndexDataSize());
    }
  });
  api.CloseModel(model);
}

const house = join(process.env.SAMPLE_MODELS ?? "", "IFC/AC14-FZK-Haus.ifc");
const files = {
  "An IFC of 1,000 walls, 1,000 pieces of furniture and 28 MB": writtenBuilding(),
  ...(existsSync(house) && { "An IFC house of a CAD program": readFileSync(house, "latin1") }),
};

export default Object.fromEntries(
  Object.entries(files).map(([name, text]) => {
    const bytes = new TextEncoder().encode(text);
    const run = () => void importIfc(text, name, { storeyHeight: 3 }, { csg: csgBoolean });
    return [name, { run, yardstick: () => readElsewhere(bytes), bar: 2 }];
  }),
) satisfies Benches;
