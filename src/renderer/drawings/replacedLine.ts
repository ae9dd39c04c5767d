import type { Project } from "../../shared/project/project";

/** What whoever makes something new of other drawings, or of a model, should know before; null where nothing is there. */
export function replacedLine({ plan3d, bim, floors }: Project): string | null {
  if (plan3d) return "Παίρνει τη θέση της 3D κάτοψης που έχεις τώρα· μια έκδοσή της μένει στο ιστορικό.";
  if (!bim && floors.length === 0) return null;
  return "Παίρνει τη θέση του κτιρίου που έχεις τώρα, με τη σκηνή και τα renders του· μια έκδοσή του μένει στο ιστορικό.";
}
