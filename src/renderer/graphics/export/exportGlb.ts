import type { Scene } from "three";
import { GLTFExporter } from "three/examples/jsm/exporters/GLTFExporter.js";
import { bytesToBase64 } from "../../../shared/geometry/meshEncoding";

/** What is visible of a scene as a binary glTF file, in base64. Give it a scene that was built for files. */
export async function exportGlb(scene: Scene): Promise<string> {
  const file = await new GLTFExporter().parseAsync(scene, { binary: true, onlyVisible: true });
  return bytesToBase64(file as ArrayBuffer);
}
