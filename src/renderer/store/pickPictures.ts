import type { PickedImage, PickImagesOptions } from "../../shared/ai/images";
import { store } from "./store";

/** The pictures that the user chooses. Files that are none are told by their names. */
export async function pickPictures(options?: PickImagesOptions): Promise<PickedImage[]> {
  const picked = await window.tirva.refs.pickImages(options);
  const broken = picked.filter(({ dataUrl }) => !dataUrl).map(({ name }) => `«${name}»`);
  if (broken.length > 0) store().setError(`Δεν διαβάζεται ως εικόνα: ${broken.join(", ")}.`);
  return picked.filter(({ dataUrl }) => dataUrl);
}
