import { constants, type FileHandle, mkdtemp, open, rm, stat } from "node:fs/promises";
import { basename, join } from "node:path";
import { openPlain } from "./readPlain";

/**
 * Writes a file in a folder that takes no draft. The new content is written whole to a folder of the application's own
 * first, and the old one stays there until the end: when the write fails, it is put back.
 */
export async function writeOver(
  target: string,
  fill: (draft: FileHandle) => Promise<number>,
  spare: string,
): Promise<number> {
  const folder = await mkdtemp(join(spare, "save-"));
  const old = join(folder, basename(target));
  let isWhole = true;
  try {
    const draft = join(folder, "new");
    const length = await fill(await open(draft, "w"));
    const hadFile = await stat(target).then(
      () => true,
      () => false,
    );
    if (hadFile) await copy(target, old);
    try {
      await copy(draft, target);
    } catch (error) {
      isWhole = false;
      if (hadFile) await copy(old, target).catch((reason) => fail(old, reason));
      else await rm(target, { force: true });
      isWhole = true;
      throw error;
    }
    return length;
  } finally {
    if (isWhole) await rm(folder, { recursive: true, force: true });
  }
}

function fail(old: string, { message }: Error): never {
  throw new Error(
    `Η αποθήκευση σταμάτησε στη μέση και το αρχείο χάλασε. Το προηγούμενο σώθηκε εδώ: ${old} (${message}).`,
  );
}

/** Over what is there, without emptying it first: the way back needs no room that the old content didn't have. */
async function copy(from: string, to: string): Promise<void> {
  const file = await openPlain(to, constants.O_WRONLY | constants.O_CREAT);
  try {
    let size = 0;
    for await (const piece of (await openPlain(from)).createReadStream({ highWaterMark: 1 << 22 })) {
      await file.writeFile(piece);
      size += piece.length;
    }
    await file.truncate(size);
    await file.sync();
  } finally {
    await file.close();
  }
}
