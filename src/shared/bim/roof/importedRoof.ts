import type { ImportedMesh } from "../model";

/** Whether this is a part of an imported model's roof. */
export const isRoofMesh = ({ ifcType, materialSlot }: ImportedMesh): boolean =>
  ifcType === "IFCROOF" || (/^IFCSLAB/.test(ifcType) && materialSlot === "roof");
