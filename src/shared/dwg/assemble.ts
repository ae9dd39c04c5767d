import { MOST_BYTES_PER_BYTE } from "./lz77";
import { DwgParseError } from "./parseError";

/** A part of a section as it lies in the file. */
export interface StoredPage {
  /** Of its data in the section. */
  offset: number;
  /** Bytes that it takes in the file, and that it holds. */
  storedSize: number;
  size: number;
  read(): Uint8Array;
}

/** Several times what the largest drawings hold. */
const MOST_BYTES = 2 ** 30;

/**
 * Puts the pages of a section in their places; what no page covers is 0. All sizes and offsets are what the file says:
 * the pages can't take more than the whole file, nor hold more than compression allows.
 */
export function assemble(name: string, size: number, pages: readonly StoredPage[], fileSize: number): Uint8Array {
  const most = Math.min(fileSize * MOST_BYTES_PER_BYTE, MOST_BYTES);
  let end = size;
  let stored = 0;
  let held = 0;
  for (const page of pages) {
    stored += page.storedSize;
    held += page.size;
    end = Math.max(end, page.offset + page.size);
    if (Math.min(page.storedSize, page.size, page.offset) < 0) throw damaged(name);
  }
  if (stored > fileSize || held > most || end > most) throw damaged(name);

  let left = most;
  const chunks = pages.map((page) => {
    const data = page.read();
    // It may hold more than it says.
    left -= data.length;
    if (left < 0) throw damaged(name);
    return { at: page.offset, data };
  });
  const bytes = new Uint8Array(chunks.reduce((furthest, { at, data }) => Math.max(furthest, at + data.length), size));
  for (const { at, data } of chunks) bytes.set(data, at);
  return size === 0 ? bytes : bytes.subarray(0, size);
}

const damaged = (name: string) => new DwgParseError(`η ενότητα ${name} είναι κατεστραμμένη`);
