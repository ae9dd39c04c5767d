/** A compressed copy of what is on the canvas now. */
export function canvasToJpegBlob(canvas: HTMLCanvasElement, quality = 0.92): Promise<Blob> {
  return new Promise((resolve, reject) => {
    const take = (blob: Blob | null) => (blob ? resolve(blob) : reject(new Error("Η μετατροπή canvas.toBlob απέτυχε")));
    canvas.toBlob(take, "image/jpeg", quality);
  });
}

/** A stranger's project may hold any address in the place of a picture: only what lies in the address itself is read. */
export async function dataUrlToBlob(url: string): Promise<Blob> {
  if (!/^data:/i.test(url)) throw new Error("Η εικόνα δεν βρίσκεται μέσα στο έργο.");
  return (await fetch(url)).blob();
}

export function blobToBase64(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).split(",", 2)[1] ?? "");
    reader.onerror = () => reject(new Error("Αποτυχία ανάγνωσης βίντεο"));
    reader.readAsDataURL(blob);
  });
}
