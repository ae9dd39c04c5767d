/** A compressed copy of what is on the canvas now. */
export function canvasToJpegBlob(canvas: HTMLCanvasElement, quality = 0.92): Promise<Blob> {
  return new Promise((resolve, reject) => {
    const take = (blob: Blob | null) => (blob ? resolve(blob) : reject(new Error("Η μετατροπή canvas.toBlob απέτυχε")));
    canvas.toBlob(take, "image/jpeg", quality);
  });
}

export const dataUrlToBlob = async (url: string): Promise<Blob> => (await fetch(url)).blob();

export function blobToBase64(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).split(",", 2)[1] ?? "");
    reader.onerror = () => reject(new Error("Αποτυχία ανάγνωσης βίντεο"));
    reader.readAsDataURL(blob);
  });
}
