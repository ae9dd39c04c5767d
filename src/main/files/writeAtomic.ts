import { type FileHandle, realpath, rm } from "node:fs/promises";
import type { TextPieces } from "../../shared/channels/textPieces";
import { openDraft, removeLeftDrafts } from "./draft";
import { inTurn } from "./inTurn";
import { replaceFile } from "./replaceFile";
import { writeOver } from "./writeOver";

type Content = Uint8Array | string | TextPieces;

/** Characters encoded at once: the host answers other requests between the pieces of a large project. */
const PIECE = 4_000_000;

/** What a system says when a folder takes no new file, though a file in it may still be changed. */
const REFUSES_NEW_FILES = ["EACCES", "EPERM", "EROFS", "ENAMETOOLONG"];

/**
 * Writes a draft beside the file and renames it: a full disk or a crash leaves the old file whole.
 * Where the folder takes no draft the file itself is written, by way of `spare`. Answers the content's length.
 * `first` is done once there is room for the file; when that fails, the old one stays, too.
 */
export function writeAtomic(
  path: string,
  content: Content,
  spare?: string,
  first: () => Promise<unknown> = async () => {},
): Promise<number> {
  return inTurn(path, async () => {
    // The user's file may be a link to where it really lies.
    const target = await realpath(path).catch(() => path);
    await removeLeftDrafts(target);
    const opened = await openDraft(target).catch((error: NodeJS.ErrnoException) => {
      if (spare !== undefined && REFUSES_NEW_FILES.includes(error.code ?? "")) return null;
      throw error;
    });
    if (!opened) {
      await first();
      return writeOver(target, (draft) => fill(draft, content), String(spare));
    }

    const { draft, file } = opened;
    try {
      const length = await fill(file, content);
      await first();
      await replaceFile(draft, target);
      return length;
    } catch (error) {
      await rm(draft, { force: true }).catch(() => {});
      throw error;
    }
  });
}

async function fill(file: FileHandle, content: Content): Promise<number> {
  let length = 0;
  try {
    for await (const piece of piecesOf(content)) {
      await file.writeFile(piece);
      length += piece.length;
    }
    // A rename can reach the disk before the content does: after a power cut the file would be empty.
    await file.sync();
    return length;
  } finally {
    await file.close();
  }
}

function piecesOf(content: Content): Iterable<Uint8Array> | TextPieces {
  if (content instanceof Uint8Array) return [content];
  return typeof content === "string" ? pieces(content) : content;
}

/** Never between the two halves of one character. */
function* pieces(text: string): Generator<string> {
  for (let from = 0; from < text.length; ) {
    const end = from + PIECE;
    const next = /[\ud800-\udbff]/.test(text.charAt(end - 1)) ? end + 1 : end;
    yield text.slice(from, next);
    from = next;
  }
}
