import type { BuildParams } from "../../shared/bim/params";
import type { ModelFile } from "../../shared/channels/records";
import { base64ToBytes } from "../../shared/geometry/meshEncoding";
import { importIfcFile } from "./importIfcFile";
import { meshesToBim } from "./meshesToBim";
import type { ModelImportOptions, ModelImportResult } from "./modelImport";
import { readGltf } from "./readGltf";
import { readObj } from "./readObj";

/** A GLB comes as its bytes or in base64. */
export type ModelSource = Omit<ModelFile, "path" | "data"> & { data?: string | Uint8Array<ArrayBuffer> };

const ZIPPED =
  "Το IFC πρέπει να είναι αρχείο κειμένου (STEP). Συμπιεσμένα .ifczip δεν υποστηρίζονται — αποσυμπίεσέ το πρώτα.";

/** The building in a model file. Rejects with a sentence for the user. */
export async function importModelFile(
  file: ModelSource,
  params: Pick<BuildParams, "storeyHeight">,
  options: ModelImportOptions = {},
): Promise<ModelImportResult> {
  const { bim, ...result } = await readModel(file, params, options);
  const warnings = [...new Set(result.warnings)];
  // The model tells them where it is shown.
  return { ...result, bim: { ...bim, warnings }, warnings };
}

async function readModel(
  { name, ext, text, data, mtl }: ModelSource,
  params: Pick<BuildParams, "storeyHeight">,
  options: ModelImportOptions,
): Promise<ModelImportResult> {
  switch (ext.toLowerCase()) {
    case "ifczip":
      throw new Error(ZIPPED);
    case "ifc":
      if (!text || text.startsWith("PK")) throw new Error(ZIPPED);
      return importIfcFile(text, name, params, options);
    case "obj":
      if (!text) throw new Error("Κενό αρχείο OBJ.");
      // Half of the time goes by before there is a scene.
      return meshesToBim(
        readObj(text, mtl, (share) => options.onProgress?.(share / 2)),
        name,
        params,
        { ...options, headerHint: text.slice(0, 2000) },
      );
    case "glb":
      if (!data?.length) throw new Error("Κενό αρχείο GLB.");
      return readScene(typeof data === "string" ? base64ToBytes(data) : data);
    case "gltf":
      if (!text) throw new Error("Κενό αρχείο glTF.");
      return readScene(text);
    case "dxf":
    case "dwg":
      throw new Error(`Το «${name}» είναι σχέδιο: άνοιξέ το με το «3D κάτοψη από DXF / DWG →».`);
    default:
      throw new Error(`Μη υποστηριζόμενη μορφή: .${ext}`);
  }

  async function readScene(gltf: string | Uint8Array<ArrayBuffer>): Promise<ModelImportResult> {
    // Y is up by definition, though some programs write it otherwise.
    const upAxis = options.upAxis === "z" ? "z" : "y";
    return meshesToBim(await readGltf(gltf), name, params, { ...options, upAxis });
  }
}
