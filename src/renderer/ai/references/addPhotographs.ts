/*
 * Makes reference records, for links too, and adds the pictures that the user picks to the project
 * in one call.
 */
import type { PickedImage } from "../../../shared/ai/images";
import type { ProjectReference } from "../../../shared/project/project";
import { randomDigits } from "../../../shared/project/projectRecord";
import { rememberOpened } from "../../store/opened";
import { pickPictures } from "../../store/pickPictures";
import { store } from "../../store/store";

/**
 * The caller's fields are spread last, so they win over these defaults.
 */
export const newReference = (
  fields: Pick<ProjectReference, "kind" | "label"> & Partial<ProjectReference>,
): ProjectReference => ({
  id: `REF${Date.now().toString(36)}${randomDigits(3)}`,
  target: "all",
  enabled: true,
  createdAt: new Date().toISOString(),
  ...fields,
});

const ofPicture = ({ name, dataUrl }: PickedImage): ProjectReference =>
  newReference({ kind: "image", label: name.replace(/\.[^.]+$/, ""), dataUrl });

/** Lets the user choose photographs of materials, furniture or style for the project; answers how many it got. */
export async function addPhotographs(): Promise<number> {
  // Taken before the dialog and asked after it: if the project has changed meanwhile, the pictures
  // are dropped and the answer is 0.
  const isOpen = rememberOpened(store);
  const pictures = await pickPictures();
  if (pictures.length === 0 || !isOpen()) return 0;
  store().addReferences(pictures.map(ofPicture));
  return pictures.length;
}
