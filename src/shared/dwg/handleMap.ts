import { readHandle, readMC } from "./bytes";

/**
 * Handle → offset of its object. The map is a run of blocks, each with its size in front and a check sum behind; within
 * a block both numbers are counted on from the entry before.
 */
export function parseHandleMap(section: Uint8Array): Map<number, number> {
  const offsets = new Map<number, number>();
  for (let at = 0; at + 2 <= section.length; ) {
    const size = (section[at] << 8) | section[at + 1];
    if (size <= 2) break;
    const end = at + size;
    let handle = 0;
    let offset = 0;
    for (at += 2; at < end; ) {
      const [handleStep, next] = readHandle(section, at);
      const [offsetStep, after] = readMC(section, next);
      handle += handleStep;
      offset += offsetStep;
      offsets.set(handle, offset);
      at = after;
    }
    at = end + 2;
  }
  return offsets;
}
