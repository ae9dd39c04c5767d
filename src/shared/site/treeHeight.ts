/** Surveys draw only the crown of a tree. Metres. */
export const treeHeight = (crownRadius: number): number => Math.min(9, Math.max(3, 2.4 * crownRadius));
