import type { PdfPage } from "../../shared/export/pdfWriter";
import { base64ToBytes } from "../../shared/geometry/meshEncoding";
import { base64Of } from "./dataUrl";

/** A drawn page of a PDF. At once, so that the canvas can take the next one. */
export function canvasToPage(canvas: HTMLCanvasElement, quality = 0.9): PdfPage {
  const { width, height } = canvas;
  return { width, height, jpeg: base64ToBytes(base64Of(canvas.toDataURL("image/jpeg", quality))) };
}
