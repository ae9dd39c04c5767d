import { round } from "../geometry/vector";
import { utf16Hex } from "../text/utf16Hex";

/** One picture that fills a page. */
export interface PdfPage {
  /** Of the picture, pixels. */
  width: number;
  height: number;
  /** Baseline, RGB. */
  jpeg: Uint8Array;
  /** Of the page, points; an A4 sheet on its side when absent. */
  pageW?: number;
  pageH?: number;
}

export interface PdfMeta {
  title?: string;
  author?: string;
  subject?: string;
}

const POINTS_PER_MM = 72 / 25.4;
export const A4_LANDSCAPE = { w: 297 * POINTS_PER_MM, h: 210 * POINTS_PER_MM };

/** Objects before those of the first page: the catalogue, the page tree and the information. */
const FIRST_PAGE = 4;
const PER_PAGE = 3;

/** A PDF file with one picture a page. Its pages hold no text: what they say can't be searched. */
export function buildPdf(pages: readonly PdfPage[], meta: PdfMeta = {}): Uint8Array<ArrayBuffer> {
  const pageIds = pages.map((_, i) => FIRST_PAGE + PER_PAGE * i);
  const file = new PdfBytes();
  file.text("%PDF-1.4\n%\u00e2\u00e3\u00cf\u00d3\n");
  file.object("<< /Type /Catalog /Pages 2 0 R >>");
  file.object(`<< /Type /Pages /Kids [${pageIds.map((id) => `${id} 0 R`).join(" ")}] /Count ${pages.length} >>`);
  file.object(informationOf(meta));
  for (const [i, page] of pages.entries()) addPage(file, page, pageIds[i]);
  return file.end();
}

function informationOf({ title = "Tirva", author = "Tirva", subject = "" }: PdfMeta): string {
  const [names, made] = ["/Producer (Tirva) /Creator (Tirva)", `/CreationDate (D:${minuteOf(new Date())}00)`];
  return `<< /Title ${pdfText(title)} /Author ${pdfText(author)} /Subject ${pdfText(subject)} ${names} ${made} >>`;
}

/** Local time; without a zone readers take it as it stands. */
const minuteOf = (time: Date): string =>
  String(time.getFullYear()).padStart(4, "0") +
  [time.getMonth() + 1, time.getDate(), time.getHours(), time.getMinutes()]
    .map((value) => String(value).padStart(2, "0"))
    .join("");

/** The whole picture, as large as the page takes it and in its middle. */
function addPage(file: PdfBytes, page: PdfPage, id: number): void {
  const { width, height, jpeg, pageW = A4_LANDSCAPE.w, pageH = A4_LANDSCAPE.h } = page;
  const scale = Math.min(pageW / width, pageH / height);
  const [w, h] = [width * scale, height * scale];
  const place = `${decimals(w)} 0 0 ${decimals(h)} ${decimals((pageW - w) / 2)} ${decimals((pageH - h) / 2)}`;

  const resources = `<< /XObject << /Im0 ${id + 2} 0 R >> /ProcSet [/PDF /ImageC] >>`;
  file.object(
    `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${decimals(pageW)} ${decimals(pageH)}] /Resources ${resources} /Contents ${id + 1} 0 R >>`,
  );
  const content = latin(`q ${place} cm /Im0 Do Q`);
  file.object(`<< /Length ${content.length} >>`, content);
  const colors = "/ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /DCTDecode";
  const picture = `/Type /XObject /Subtype /Image /Width ${width} /Height ${height}`;
  file.object(`<< ${picture} ${colors} /Length ${jpeg.length} >>`, jpeg);
}

const decimals = (value: number): string => round(value, 2).toFixed(2);

/** Numbers its objects from 1 and remembers where each begins. */
class PdfBytes {
  private readonly parts: Uint8Array[] = [];
  private length = 0;
  private readonly offsets: number[] = [];

  private add(bytes: Uint8Array): void {
    this.parts.push(bytes);
    this.length += bytes.length;
  }

  text(text: string): void {
    this.add(latin(text));
  }

  object(dictionary: string, stream?: Uint8Array): void {
    this.offsets.push(this.length);
    this.text(`${this.offsets.length} 0 obj\n${dictionary}\n`);
    if (stream) {
      this.text("stream\n");
      this.add(stream);
      this.text("\nendstream\n");
    }
    this.text("endobj\n");
  }

  end(): Uint8Array<ArrayBuffer> {
    const table = this.length;
    const count = this.offsets.length + 1;
    // Each entry is 20 bytes long, with a blank before its end of line.
    const entries = this.offsets.map((offset) => `${String(offset).padStart(10, "0")} 00000 n \n`);
    this.text(`xref\n0 ${count}\n0000000000 65535 f \n${entries.join("")}`);
    this.text(`trailer\n<< /Size ${count} /Root 1 0 R /Info 3 0 R >>\nstartxref\n${table}\n%%EOF\n`);
    const whole = new Uint8Array(this.length);
    let at = 0;
    for (const part of this.parts) {
      whole.set(part, at);
      at += part.length;
    }
    return whole;
  }
}

/** A PDF string: as it stands when it is ASCII, else UTF-16 in hexadecimal. */
export function pdfText(text: string): string {
  if (/^[ -~]*$/.test(text)) return `(${text.replace(/[\\()]/g, "\\$&")})`;
  return `<FEFF${utf16Hex(text)}>`;
}

/** One byte a character, for texts whose codes are all below 256. */
export const latin = (text: string): Uint8Array => Uint8Array.from(text, (character) => character.charCodeAt(0));
