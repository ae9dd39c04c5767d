/*
 * Turns the files chosen in the shell's dialog into JPEG data URLs, one after another, in the
 * order of the paths.
 */
import { basename } from "node:path";
import type { PickedImage, PickImagesOptions } from "../../shared/ai/images";
import { readPlain } from "../files/readPlain";
import { toJpegDataUrl } from "../imageFiles/reencodeImage";
import type { Shell } from "../shell/shell";

const IMAGES = { name: "Εικόνες", extensions: ["jpg", "jpeg", "png", "webp", "bmp", "gif"] };

/** What the user chose, small enough to send. A file that is no picture has none. */
export async function pickReferenceImages(
  shell: Pick<Shell, "choosePaths">,
  { title = "Φωτογραφίες αναφοράς (υλικά, έπιπλα, ύφος)", multi, maxSide }: PickImagesOptions = {},
): Promise<PickedImage[]> {
  // Several files may be chosen unless `multi` is explicitly false; leaving it out counts as
  // several.
  const paths = await shell.choosePaths({ title, what: multi === false ? "file" : "files", filters: [IMAGES] });
  const images: PickedImage[] = [];
  for (const path of paths) {
    const dataUrl = await readPlain(path).then(
      (bytes) => toJpegDataUrl(bytes, maxSide),
      () => null,
    );
    // A failed read arrives here as null and keeps its entry, with its name.
    images.push({ name: basename(path), dataUrl: dataUrl ?? "" });
  }
  return images;
}
