import type { BimModel, ImportedMesh } from "../model";

/** Whether the file of a model showed its roof, of whichever kind. */
export const hasImportedRoof = ({ slabs, imported = [] }: BimModel): boolean =>
  imported.some(isRoofMesh) || slabs.some(({ kind }) => kind === "roof");

/** Whether this is a part of an imported model's roof. */
export const isRoofMesh = ({ ifcType, materialSlot }: ImportedMesh): boolean =>
  ifcType === "IFCROOF" || (/^IFCSLAB/.test(ifcType) && materialSlot === "roof");
