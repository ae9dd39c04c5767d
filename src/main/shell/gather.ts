/** A whole answer from the network; null for one that is longer than the given bytes, or never ends. */
export async function gather(answer: AsyncIterable<Uint8Array> | null, most: number): Promise<Buffer | null> {
  const pieces: Uint8Array[] = [];
  let length = 0;
  for await (const piece of answer ?? []) {
    pieces.push(piece);
    length += piece.length;
    if (length > most) return null;
  }
  return Buffer.concat(pieces, length);
}
