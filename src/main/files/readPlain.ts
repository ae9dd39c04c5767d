import { constants, type FileHandle, open } from "node:fs/promises";
import { basename } from "node:path";

/**
 * A whole file, whoever laid it there. Reading a pipe or a device may never end, and holds one of the few threads that
 * the host reads and saves with.
 */
export function readPlain(path: string): Promise<Buffer>;
export function readPlain(path: string, encoding: BufferEncoding): Promise<string>;
export async function readPlain(path: string, encoding?: BufferEncoding): Promise<Buffer | string> {
  const file = await openPlain(path);
  try {
    return await file.readFile({ encoding });
  } finally {
    await file.close();
  }
}

/** Doesn't wait for the other end of a pipe. */
export async function openPlain(path: string, flags = constants.O_RDONLY): Promise<FileHandle> {
  const file = await open(path, flags | (constants.O_NONBLOCK ?? 0));
  const entry = await file.stat();
  // A folder says itself that it is one.
  if (entry.isFile() || entry.isDirectory()) return file;
  await file.close();
  throw new Error(`Δεν είναι αρχείο που διαβάζεται: ${basename(path)}`);
}
