import { BufferAttribute, BufferGeometry, Group, Mesh, MeshBasicMaterial, SRGBColorSpace } from "three";
import { parseObj } from "../../shared/meshes/parseObj";

/** The scene of an OBJ, in the colours of its material library. */
export function readObj(text: string, library = "", onProgress?: (share: number) => void): Group {
  const materials = readMaterials(library);
  const parts = parseObj(text, onProgress);
  const known = new Set<string>();
  const several = new Set(parts.map(({ name }) => name).filter((name) => known.has(name) || !known.add(name)));
  const scene = new Group();
  for (const { name, material, mesh } of parts) {
    const geometry = new BufferGeometry();
    // As doubles: 32 bits hold national grid coordinates in steps of half a metre.
    geometry.setAttribute("position", new BufferAttribute(new Float64Array(mesh.positions), 3));
    geometry.setIndex(new BufferAttribute(new Uint32Array(mesh.indices), 1));
    const part = new Mesh(geometry, materials.get(material) ?? new MeshBasicMaterial({ name: material }));
    part.name = name && several.has(name) ? `${name} ${material}`.trim() : name;
    scene.add(part);
  }
  return scene;
}

/** Of 1, between the parts of a grey. */
const GREY = 0.02;

/** Colours and opacity; pictures stay out, and greys that are only laid under one. */
function readMaterials(library: string): Map<string, MeshBasicMaterial> {
  const materials = new Map<string, MeshBasicMaterial>();
  let material: MeshBasicMaterial | undefined;
  const pictured: (MeshBasicMaterial | undefined)[] = [];
  let isDissolved = false;
  const setOpacity = (opacity: number) => {
    // Nobody models what can't be seen: to some programs 1 is opaque either way.
    const isClear = opacity > 0 && opacity < 1;
    if (material) Object.assign(material, { opacity: isClear ? opacity : 1, transparent: isClear });
  };
  for (const line of library.split(/\r?\n/)) {
    const [, keyword, value] = /^\s*(\S+)\s+(.*?)\s*$/.exec(line) ?? [];
    if (keyword === "newmtl") {
      material = new MeshBasicMaterial({ name: value });
      materials.set(value, material);
      isDissolved = false;
    } else if (keyword === "Kd") {
      const [r, g, b] = value.split(/\s+/).map(Number);
      if (r >= 0 && g >= 0 && b >= 0) material?.color.setRGB(r, g, b, SRGBColorSpace);
    } else if (keyword === "map_Kd") {
      pictured.push(material);
    } else if (keyword === "d") {
      isDissolved = true;
      setOpacity(Number.parseFloat(value));
    } else if (keyword === "Tr" && !isDissolved) setOpacity(1 - Number.parseFloat(value));
  }
  for (const { color } of pictured.filter((each) => each !== undefined)) {
    if (Math.max(color.r, color.g, color.b) - Math.min(color.r, color.g, color.b) < GREY) color.set("white");
  }
  return materials;
}
