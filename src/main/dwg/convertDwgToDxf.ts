import type { DrawingFile } from "../../shared/channels/records";

/** A DWG drawing as DXF text; its `note` tells how it was read. */
export async function convertDwgToDxf(_path: string): Promise<DrawingFile> {
  throw new Error("Τα αρχεία DWG δεν διαβάζονται ακόμη: αποθήκευσε το σχέδιο ως DXF από το CAD σου και άνοιξε εκείνο.");
}
