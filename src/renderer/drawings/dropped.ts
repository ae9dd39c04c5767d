import { HIDDEN_FILES, KIND_OF, MAX_DEPTH, SKIPPED_FOLDERS } from "../../shared/channels/folder";

/** What was dropped together; a folder gives its name to the project. */
export interface Dropped {
  paths: string[];
  folder?: string;
}

/**
 * Finds where dropped files and folders lie on the disk. Must be called while the drop is told: its list is empty
 * afterwards.
 */
export function findDropped({ items, files }: DataTransfer): () => Promise<Dropped> {
  const entries = [...items].map((item) => item.webkitGetAsEntry());
  const dropped = [...files];
  return async () => {
    const paths = new Set<string>();
    for (const [i, file] of dropped.entries()) {
      const path = window.tirva.folder.pathOf(file);
      const entry = entries[i];
      if (path) paths.add(path);
      // A window that hides paths has none for a folder, only for each file in it.
      else if (entry && isFolder(entry)) for (const inside of await filesIn(entry)) paths.add(pathOf(inside));
      else pathOf(file);
    }
    const folder = entries.find((entry) => entry !== null && isFolder(entry));
    return { paths: [...paths], ...(folder && { folder: folder.name }) };
  };
}

const isFolder = (entry: FileSystemEntry): entry is FileSystemDirectoryEntry => entry.isDirectory;

function pathOf(file: File): string {
  const path = window.tirva.folder.pathOf(file);
  if (!path) throw new Error(`Δεν βρέθηκε η θέση του «${file.name}» στον δίσκο: άνοιξέ το από το μενού «Αρχείο».`);
  return path;
}

/** Anything else would be copied for nothing. */
const isReadable = (name: string): boolean =>
  !HIDDEN_FILES.test(name) && KIND_OF.has(name.slice(name.lastIndexOf(".") + 1).toLowerCase());

async function filesIn(folder: FileSystemDirectoryEntry, depth = 0): Promise<File[]> {
  const files: File[] = [];
  for (const entry of await entriesOf(folder)) {
    if (isFolder(entry)) {
      if (depth >= MAX_DEPTH || SKIPPED_FOLDERS.test(entry.name)) continue;
      // They come to lie in one folder, where two may not have the same name.
      for (const file of await filesIn(entry, depth + 1)) {
        files.push(new File([file], `${entry.name} - ${file.name}`));
      }
    } else if (isReadable(entry.name)) {
      files.push(await new Promise<File>((resolve, reject) => (entry as FileSystemFileEntry).file(resolve, reject)));
    }
  }
  return files;
}

/** The browser tells them a hundred at a time. */
async function entriesOf(folder: FileSystemDirectoryEntry): Promise<FileSystemEntry[]> {
  const reader = folder.createReader();
  const all: FileSystemEntry[] = [];
  for (;;) {
    const some = await new Promise<FileSystemEntry[]>((resolve, reject) => reader.readEntries(resolve, reject));
    if (some.length === 0) return all;
    all.push(...some);
  }
}
