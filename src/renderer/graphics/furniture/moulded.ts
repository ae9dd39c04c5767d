import { BufferGeometry, Float32BufferAttribute } from "three";

/** A level outline of a body: its height, its extents along x and y, and where its middle lies. */
export type Outline = readonly [z: number, length: number, width: number, x?: number, y?: number];

/**
 * A body that runs smoothly through level outlines, from the lowest up, and down again where it is hollow. They are
 * ellipses (`squareness` 2) or nearly rectangles (8). One that is given twice makes a sharp edge.
 */
export function mouldedBody(outlines: readonly Outline[], squareness: number, segments = 24): BufferGeometry {
  const positions: number[] = [];
  const index: number[] = [];
  const reach = (turn: number) => Math.sign(turn) * Math.abs(turn) ** (2 / squareness);
  for (const [i, [z, length, width, x = 0, y = 0]] of outlines.entries()) {
    for (let k = 0; k < segments; k++) {
      const angle = (2 * Math.PI * k) / segments;
      positions.push(x + (length / 2) * reach(Math.cos(angle)), y + (width / 2) * reach(Math.sin(angle)), z);
      if (i === 0) continue;
      const [above, next] = [i * segments + k, i * segments + ((k + 1) % segments)];
      index.push(above - segments, next - segments, next, above - segments, next, above);
    }
  }
  const rings = outlines.length * segments;
  for (const [end, [z, , , x = 0, y = 0]] of [outlines[0], outlines[outlines.length - 1]].entries()) {
    positions.push(x, y, z);
    const first = end * (rings - segments);
    for (let k = 0; k < segments; k++) {
      const [corner, next] = [first + k, first + ((k + 1) % segments)];
      index.push(rings + end, ...(end === 0 ? [next, corner] : [corner, next]));
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new Float32BufferAttribute(positions, 3));
  geometry.setAttribute(
    "uv",
    new Float32BufferAttribute(
      positions.filter((_, i) => i % 3 < 2),
      2,
    ),
  );
  geometry.setIndex(index);
  geometry.computeVertexNormals();
  return geometry;
}
