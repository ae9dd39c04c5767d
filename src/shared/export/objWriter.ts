/*
 * Writes triangle meshes as the text of an OBJ file and of the MTL file that it refers to. Meshes
 * are first sorted into classes and elements by their names, then ObjBody writes them one class
 * after the other while it counts. Its count of vertices also numbers the faces, so vertices have
 * to be written before the faces that use them. Both files take their material names from one map,
 * which keeps them in step.
 */
import { type NumberForm, numberText, TextBytes } from "../text/textBytes";
import { bimClassOf, objectNameOf, objIdent, PART_NUMBER, uniqueNames } from "./objNames";

export { bimClassOf, objIdent };

export interface ObjOptions {
  /** In the head of both files. */
  title: string;
  mtlName: string;
  upAxis?: "z" | "y";
  generator?: string;
}

export interface ObjMesh {
  /** Of the element; its parts end in "#" and a number. */
  name: string;
  /**
   * Name of an ObjMaterial. One that isn't in the list is still named in the OBJ, but has no entry
   * in the MTL.
   */
  material: string;
  /** x, y, z of each vertex, metres, with z up. */
  positions: ArrayLike<number>;
  /**
   * Three for each triangle, counted from 0 within this mesh.
   */
  indices: ArrayLike<number>;
}

export interface ObjMaterial {
  name: string;
  /** sRGB, 0 to 1. */
  color: readonly [red: number, green: number, blue: number];
  /**
   * 1 when absent; written as at least 0.05.
   */
  opacity?: number;
  roughness?: number;
  metalness?: number;
}

export interface ObjStats {
  objects: number;
  vertices: number;
  /**
   * Without those that use a corner twice.
   */
  triangles: number;
  /** Objects of each class. */
  classes: Map<string, number>;
}

export interface ObjFiles {
  obj: string;
  mtl: string;
  stats: ObjStats;
}

const NUMBERS: NumberForm = { decimals: 4 };

/** A line break would end a comment, and what follows would be read. */
const comment = (text: string): string => `# ${text.replace(/\p{Cc}/gu, " ")}\n`;

/** The meshes as an OBJ file with a group for each class and an object for each element, and its materials. */
export function writeObj(meshes: readonly ObjMesh[], materials: readonly ObjMaterial[], options: ObjOptions): ObjFiles {
  const { title, mtlName, upAxis = "z", generator = "Tirva" } = options;
  const uniqueMaterial = uniqueNames();
  // Made unique after the conversion, since different names can turn into the same identifier.
  const identifiers = new Map(materials.map(({ name }) => [name, uniqueMaterial(objIdent(name))]));
  const head = comment(`${generator} — ${title}`);
  const up = upAxis === "y" ? "Y-up" : "Z-up (CAD/BIM convention)";
  const body = new ObjBody(identifiers, upAxis === "y");
  for (const [name, elements] of classesOf(meshes)) body.addClass(name, elements);
  const obj = [
    head,
    comment(`units: metres, ${up}; ±0.00 = finished ground floor`),
    comment("structure: one group (g) per BIM class / site category, one object (o) per element"),
    `mtllib ${mtlName}\n\n`,
    body.text.toString(),
  ].join("");
  // Each class ends with an empty line; cutting the last character leaves a single line break at
  // the end of the file.
  return { obj: obj.slice(0, -1), mtl: head + libraryOf(materials, identifiers), stats: body.stats };
}

/**
 * Gives each material its PBR values and also an approximation for readers that know only the
 * older Ks and Ns. The defaults, roughness 0.8 and no metalness, give Ks 0.2 × 0.3 = 0.06 and Ns
 * 0.2² × 900 = 36.
 */
function libraryOf(materials: readonly ObjMaterial[], identifiers: ReadonlyMap<string, string>): string {
  const f = (value: number) => numberText(value, NUMBERS);
  const entries = materials.map(({ name, color, opacity = 1, roughness = 0.8, metalness = 0 }) => {
    const shine = metalness > 0.5 ? 0.6 : Math.max(0.02, (1 - roughness) * 0.3);
    const d = Math.min(1, Math.max(0.05, opacity));
    return [
      `newmtl ${identifiers.get(name)}`,
      comment(name).trimEnd(),
      `Kd ${color.map(f).join(" ")}`,
      `Ka ${color.map((value) => f(0.2 * value)).join(" ")}`,
      `Ks ${[shine, shine, shine].map(f).join(" ")}`,
      `Ns ${f(Math.max(2, (1 - roughness) ** 2 * 900))}`,
      `Pr ${f(roughness)}`,
      `Pm ${f(metalness)}`,
      `d ${f(d)}`,
      `illum ${d < 1 ? 4 : 2}`,
      "",
    ].join("\n");
  });
  return `${comment(`${materials.length} materials (colours; PBR textures are not exported)`)}\n${entries.join("\n")}`;
}

/** The parts of each element, by its name. */
type Elements = Map<string, ObjMesh[]>;

/** The building before its site, each in alphabetical order. */
function classesOf(meshes: readonly ObjMesh[]): [name: string, elements: Elements][] {
  const classes = new Map<string, Elements>();
  for (const mesh of meshes) {
    // Skipped before its class is entered, so that empty meshes leave no empty group or object and
    // aren't counted.
    if (mesh.indices.length === 0 || mesh.positions.length === 0) continue;
    const elements = entryOf(classes, bimClassOf(mesh.name), () => new Map());
    entryOf(elements, mesh.name.replace(PART_NUMBER, ""), () => []).push(mesh);
  }
  // 0 or 1, so that the difference sorts the site last; names decide only within the same half.
  const isSite = (name: string) => Number(name.startsWith("Site_"));
  return [...classes].sort(([a], [b]) => isSite(a) - isSite(b) || a.localeCompare(b));
}

/**
 * Finds the entry or makes and stores it. A stored undefined would count as missing.
 */
function entryOf<Value>(map: Map<string, Value>, key: string, make: () => Value): Value {
  const known = map.get(key);
  if (known !== undefined) return known;
  const made = make();
  map.set(key, made);
  return made;
}

class ObjBody {
  readonly text = new TextBytes(NUMBERS);
  readonly stats: ObjStats = { objects: 0, vertices: 0, triangles: 0, classes: new Map() };
  /**
   * One for the whole body: names stay unique across classes too.
   */
  private readonly uniqueObject = uniqueNames();

  constructor(
    private readonly materials: ReadonlyMap<string, string>,
    private readonly isYUp: boolean,
  ) {}

  addClass(name: string, elements: Elements): void {
    this.text.text(`g ${name}\n`);
    for (const [element, parts] of elements) {
      this.text.text(`o ${this.uniqueObject(objectNameOf(element))}\n`);
      this.addParts(parts);
    }
    this.text.text("\n");
    this.stats.objects += elements.size;
    this.stats.classes.set(name, elements.size);
  }

  private addParts(parts: readonly ObjMesh[]): void {
    // The number of each part's first vertex is kept with it, because the sorting below changes
    // the order of the parts but not that of the vertices already written.
    const placed = parts.map((mesh) => ({ mesh, first: this.addVertices(mesh) }));
    // Brings parts of one material together, so that they share one "usemtl".
    placed.sort((a, b) => a.mesh.material.localeCompare(b.mesh.material));
    // Starts anew with each element, so every object names its material even if the one before
    // used the same.
    let current: string | undefined;
    for (const { mesh, first } of placed) {
      const material = this.materials.get(mesh.material) ?? objIdent(mesh.material);
      if (material !== current) this.text.text(`usemtl ${material}\n`);
      current = material;
      this.addFaces(mesh, first);
    }
  }

  /** Answers the number of the first one; they run over the whole file, from 1. */
  private addVertices({ positions }: ObjMesh): number {
    const { text, stats } = this;
    // Taken before the count goes up: after 6 vertices the next mesh starts at 7.
    const first = stats.vertices + 1;
    for (let i = 0; i + 2 < positions.length; i += 3) {
      text.text("v ").number(positions[i]).text(" ");
      // With y up, (x, y, z) becomes (x, z, -y). That is a rotation and no mirroring, so the
      // triangles keep their winding.
      text.number(this.isYUp ? positions[i + 2] : positions[i + 1]).text(" ");
      text.number(this.isYUp ? -positions[i + 1] : positions[i + 2]).text("\n");
    }
    stats.vertices += Math.floor(positions.length / 3);
    return first;
  }

  private addFaces({ indices }: ObjMesh, first: number): void {
    for (let i = 0; i + 2 < indices.length; i += 3) {
      const [a, b, c] = [indices[i], indices[i + 1], indices[i + 2]];
      // Compares numbers, not places: corners that coincide under different numbers stay.
      if (a === b || b === c || c === a) continue;
      this.text.text("f ").integer(first + a).text(" ").integer(first + b).text(" ").integer(first + c).text("\n"); // biome-ignore format: one line of the file
      this.stats.triangles++;
    }
  }
}
