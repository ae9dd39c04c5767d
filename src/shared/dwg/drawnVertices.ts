interface Vertex {
  h: number;
  flags: number;
  next?: number;
}

/** Of a vertex that only steers the curve of a smoothed polyline. */
const FRAME_POINT = 16;

/**
 * The vertices of a polyline in their order. Handles don't tell it: a vertex that was inserted, or made by smoothing the
 * line, has a higher handle than those behind it. Vertices that nothing names come last.
 */
export function drawnVertices<V extends Vertex>(vertices: readonly V[], named: readonly number[] = []): V[] {
  const left = new Map(vertices.map((vertex) => [vertex.h, vertex]));
  const ordered: V[] = [];
  for (const handle of named) {
    let vertex = left.get(handle);
    while (vertex) {
      ordered.push(vertex);
      left.delete(vertex.h);
      vertex = vertex.next === undefined ? undefined : left.get(vertex.next);
    }
  }
  return [...ordered, ...left.values()].filter(({ flags }) => !(flags & FRAME_POINT));
}
