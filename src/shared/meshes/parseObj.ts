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
export function parseObj(text: string, onProgress: (share: number) => void = () => {}): ObjPart[] {
  const positions: number[] = [];
  const parts: ObjPart[] = [];
  let name = "";
  let material = "";
  /** Of the object that is being read, by material. */
  let own = new Map<string, ObjPart>();
  const lines = new ObjLines(text);
  for (let line = 1; lines.next(); line++) {
    if (line % LINES_BETWEEN === 0) onProgress(lines.share);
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

/** Until progress is told again. */
const LINES_BETWEEN = 100_000;

/** Counts from 1, or backwards from the last vertex. Null for a face that names a vertex which isn't there. */
function faceOf(lines: ObjLines, known: number): number[] | null {
  const corners: number[] = [];
  for (let number = lines.vertex(); number !== 0; number = lines.vertex()) {
    const vertex = number < 0 ? known + number : number - 1;
    if (vertex < 0 || vertex >= known) return null;
    corners.push(vertex);
  }
  return corners;
}

/** All objects of a file share one list of vertices. `places` is all -1, before and after. */
function withOwnVertices({ positions, indices }: TriMesh, places: Int32Array): TriMesh {
  const vertices: number[] = [];
  const own = indices.map((vertex) => {
    if (places[vertex] < 0) places[vertex] = vertices.push(vertex) - 1;
    return places[vertex];
  });
  const moved: number[] = new Array(3 * vertices.length);
  for (const [place, vertex] of vertices.entries()) {
    for (let axis = 0; axis < 3; axis++) moved[3 * place + axis] = positions[3 * vertex + axis];
    places[vertex] = -1;
  }
  return { positions: moved, indices: own };
}

const [CR, BLANK, MINUS, ZERO, BACKSLASH] = [13, 32, 45, 48, 92];

/** The words of a text line by line. A backslash at its end continues a line. */
class ObjLines {
  private at = 0;
  private end = -1;

  constructor(private readonly text: string) {}

  /** Which share of the text lies behind. */
  get share(): number {
    return this.at / this.text.length;
  }

  /** Goes to the next line; false at the end. */
  next(): boolean {
    const { text } = this;
    this.at = this.end + 1;
    let end = this.end;
    do end = text.indexOf("\n", end + 1);
    while (end >= 0 && text.charCodeAt(text.charCodeAt(end - 1) === CR ? end - 2 : end - 1) === BACKSLASH);
    this.end = end < 0 ? text.length : end;
    return this.at < text.length;
  }

  /** "" at the end of the line. */
  word(): string {
    this.skipBlanks();
    const from = this.at;
    while (this.at < this.end && this.text.charCodeAt(this.at) > BLANK) this.at++;
    return this.text.slice(from, this.at);
  }

  /** The first number of a word as "-12/3/4"; 0 at the end of the line. */
  vertex(): number {
    this.skipBlanks();
    const isNegative = this.text.charCodeAt(this.at) === MINUS;
    if (isNegative) this.at++;
    let number = 0;
    for (; this.at < this.end; this.at++) {
      const digit = this.text.charCodeAt(this.at) - ZERO;
      if (digit < 0 || digit > 9) break;
      number = number * 10 + digit;
    }
    while (this.at < this.end && this.text.charCodeAt(this.at) > BLANK) this.at++;
    return isNegative ? -number : number;
  }

  /** What is left of the line. */
  rest(): string {
    return this.text.slice(this.at, this.end).trim();
  }

  private skipBlanks(): void {
    for (; this.at < this.end; this.at++) {
      const code = this.text.charCodeAt(this.at);
      if (code > BLANK && (code !== BACKSLASH || this.text.charCodeAt(this.at + 1) > CR)) return;
    }
  }
}
