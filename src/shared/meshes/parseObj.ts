import { fillFace } from "../geometry/meshGenerators";
import type { TriMesh } from "../geometry/triMesh";

/** What an OBJ shows of one object in one material. */
export interface ObjPart {
  /** "" where the file gives none. */
  name: string;
  material: string;
  /** In the file's own unit and axes, as doubles: a plan may lie in the national grid. */
  mesh: TriMesh;
}

/** The faces of a Wavefront OBJ, also concave ones. Lines, points and what can't be read are passed over. */
export function parseObj(text: string): ObjPart[] {
  const positions: number[] = [];
  const parts: ObjPart[] = [];
  let name = "";
  let material = "";
  /** Of the object that is being read, by material. */
  let own = new Map<string, ObjPart>();
  const lines = new ObjLines(text);
  while (lines.next()) {
    const keyword = lines.word();
    if (keyword === "v") {
      for (let axis = 0; axis < 3; axis++) positions.push(Number.parseFloat(lines.word()) || 0);
    } else if (keyword === "f") {
      const corners = faceOf(lines, positions.length / 3);
      if (!corners) continue;
      let part = own.get(material);
      if (!part) {
        part = { name, material, mesh: { positions, indices: [] } };
        own.set(material, part);
        parts.push(part);
      }
      fillFace(part.mesh, corners, []);
    } else if (keyword === "usemtl") material = lines.rest();
    else if (keyword === "o" || keyword === "g") {
      name = lines.rest();
      own = new Map();
    }
  }
  const places = new Int32Array(positions.length / 3).fill(-1);
  return parts
    .filter(({ mesh }) => mesh.indices.length > 0)
    .map((part) => ({ ...part, mesh: withOwnVertices(part.mesh, places) }));
}

/** Counts from 1, or backwards from the last vertex. Null for a face that names a vertex which isn't there. */
function faceOf(lines: ObjLines, known: number): number[] | null {
  const corners: number[] = [];
  for (let word = lines.word(); word; word = lines.word()) {
    const number = Number.parseInt(word, 10);
    const vertex = number < 0 ? known + number : number - 1;
    if (!(vertex >= 0 && vertex < known)) return null;
    corners.push(vertex);
  }
  return corners;
}

/** All objects of a file share one list of vertices. `places` is all -1, before and after. */
function withOwnVertices({ positions, indices }: TriMesh, places: Int32Array): TriMesh {
  const own: TriMesh = { positions: [], indices: [] };
  for (const vertex of indices) {
    if (places[vertex] < 0) {
      places[vertex] = own.positions.length / 3;
      for (let axis = 0; axis < 3; axis++) own.positions.push(positions[3 * vertex + axis]);
    }
    own.indices.push(places[vertex]);
  }
  for (const vertex of indices) places[vertex] = -1;
  return own;
}

const [LF, CR, BLANK, BACKSLASH] = [10, 13, 32, 92];

/** The words of a text line by line. A backslash at its end continues a line. */
class ObjLines {
  private at = 0;
  private start = true;

  constructor(private readonly text: string) {}

  /** Goes to the next line; false at the end. */
  next(): boolean {
    if (!this.start) {
      while (this.at < this.text.length && !this.atEnd()) this.at++;
      this.at++;
    }
    this.start = false;
    return this.at < this.text.length;
  }

  /** "" at the end of the line. */
  word(): string {
    this.skipBlanks();
    const from = this.at;
    while (this.at < this.text.length && this.text.charCodeAt(this.at) > BLANK) this.at++;
    return this.text.slice(from, this.at);
  }

  /** What is left of the line. */
  rest(): string {
    this.skipBlanks();
    const from = this.at;
    while (this.at < this.text.length && !this.atEnd()) this.at++;
    return this.text.slice(from, this.at).trim();
  }

  private skipBlanks(): void {
    for (; this.at < this.text.length && !this.atEnd(); this.at++) {
      const code = this.text.charCodeAt(this.at);
      if (code > BLANK && code !== BACKSLASH) return;
    }
  }

  private atEnd(): boolean {
    const code = this.text.charCodeAt(this.at);
    if (code !== LF && code !== CR) return false;
    const before = this.text.charCodeAt(this.at - (code === LF && this.text.charCodeAt(this.at - 1) === CR ? 2 : 1));
    return before !== BACKSLASH;
  }
}
