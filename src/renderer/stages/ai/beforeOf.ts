import type { AiImage, Project } from "../../../shared/project/project";

/** What an image is compared with: the one that it refines, else the render that it was made from. */
export function beforeOf(image: AiImage, { aiImages, renders }: Project): { dataUrl: string; label: string } {
  const refined = /^refine από (\S+)/.exec(image.notes ?? "")?.[1];
  const earlier = refined !== undefined && aiImages.find(({ id }) => id === refined);
  if (earlier) return { dataUrl: earlier.dataUrl, label: "πριν το refine" };
  const base = renders.find(({ id }) => id === image.sourceRenderId) ?? image;
  return { dataUrl: base.dataUrl, label: "Βάση (3D)" };
}
