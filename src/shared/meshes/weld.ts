/** Triangles whose corners are shared wherever they lie at the same place. */
export interface Welded {
  positions: Float64Array<ArrayBuffer>;
  indices: Uint32Array<ArrayBuffer>;
}

/**
 * Model files give a vertex again for each normal or picture on it, which makes a mesh up to six times as large as its
 * shape. `corners` holds x, y and z of each corner, three corners a triangle.
 */
export function weld(corners: Float64Array<ArrayBuffer>): Welded {
  const count = Math.floor(corners.length / 9) * 3;
  const words = new Uint32Array(corners.buffer);
  const indices = new Uint32Array(count);
  const positions = new Float64Array(3 * count);
  // Open addressing; a place holds the number of a vertex + 1.
  let size = 16;
  while (size < 2 * count) size *= 2;
  const places = new Uint32Array(size);
  let vertices = 0;
  for (let i = 0; i < count; i++) {
    const [x, y, z] = [corners[3 * i], corners[3 * i + 1], corners[3 * i + 2]];
    let hash = 0;
    for (let word = 6 * i; word < 6 * i + 6; word++) hash = Math.imul(hash ^ words[word], 0x9e3779b1) ^ (hash >>> 15);
    let place = (hash ^ (hash >>> 16)) & (size - 1);
    for (let vertex = places[place]; vertex > 0; vertex = places[place]) {
      const at = 3 * (vertex - 1);
      if (positions[at] === x && positions[at + 1] === y && positions[at + 2] === z) break;
      place = (place + 1) & (size - 1);
    }
    if (places[place] === 0) {
      positions[3 * vertices] = x;
      positions[3 * vertices + 1] = y;
      positions[3 * vertices + 2] = z;
      places[place] = ++vertices;
    }
    indices[i] = places[place] - 1;
  }
  return { positions: positions.slice(0, 3 * vertices), indices };
}
