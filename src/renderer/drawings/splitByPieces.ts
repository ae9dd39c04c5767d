import { itemsOfDrawing } from "./fileItems";
import { currentReading, rebuild, useFolder } from "./folderImport";

/**
 * Cuts every file with several drawings into all that stands apart on it, each a sheet of its own, and answers how
 * many files that were. A file that was cut before, or mapped otherwise, stays as it is.
 */
export async function splitByPieces(): Promise<number> {
  const reading = currentReading();
  const { files, split } = useFolder.getState();
  let cut = 0;
  for (const [fileIndex, { dxf, pieces }] of reading.parsed) {
    if (reading.mapped.has(fileIndex) || pieces.length < 2) continue;
    await new Promise((resolve) => setTimeout(resolve));
    if (!reading.isWanted) return 0;
    const items = itemsOfDrawing(fileIndex, dxf, pieces, (_, i) => ({
      id: `g${fileIndex}_${i + 1}`,
      file: files[fileIndex].rel,
    }));
    reading.mapped.set(fileIndex, { items, notes: [`${items.length} σχέδια στο ίδιο αρχείο (αυτόματος χωρισμός).`] });
    cut++;
  }
  const decided = useFolder.getState().items.filter(({ sheet }) => sheet.source === "user");
  if (cut > 0) useFolder.setState(rebuild(files, split, decided));
  return cut;
}
