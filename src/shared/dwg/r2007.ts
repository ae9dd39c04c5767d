import { assemble, type StoredPage } from "./assemble";
import { i32, i64, u16 } from "./bytes";
import { DwgParseError } from "./parseError";
import { decompressR21 } from "./r21";

export { copyLiteral, decompressR21 } from "./r21";

interface Page {
  size: number;
  offset: number;
}
interface PageOfSection {
  /** Of the page's data in the section. */
  offset: number;
  size: number;
  id: number;
  /** Decompressed and compressed size. */
  usize: number;
  csize: number;
}
interface Section {
  name: string;
  dataSize: number;
  /** 1: yes. */
  encrypted: number;
  pages: PageOfSection[];
}

/** A code word and the part of it that is data: the rest would repair damage. */
const CODE_WORD = 255;
const SYSTEM_DATA = 239;
const PAGE_DATA = 251;

const HEADER_AT = 0x80;
const HEADER_WORDS = 34;
const PAGES_START = 0x480;
const LARGEST_MAP = 100_000_000;

/** The container of AutoCAD 2007: everything in it is interleaved by bytes and compressed in a way of its own. */
export class R2007Container {
  readonly pages = new Map<number, Page>();
  readonly sections = new Map<string, Section>();

  constructor(readonly data: Uint8Array) {
    if (data.length < 1216) throw new DwgParseError("DWG 2007: το αρχείο είναι πολύ μικρό");
    const header = readHeader(data);
    if (!isMapSize(header.pagesMap.size) || !isMapSize(header.sectionsMap.size)) {
      throw new DwgParseError("DWG 2007: κατεστραμμένη κεφαλίδα");
    }
    const { pagesMap, sectionsMap } = header;
    this.readPagesMap(this.systemPage(pagesMap.at, pagesMap.compressed, pagesMap.size, pagesMap.correction));
    const page = this.pages.get(sectionsMap.page);
    if (!page) throw new DwgParseError("DWG 2007: ο χάρτης ενοτήτων λείπει");
    this.readSectionsMap(
      this.systemPage(page.offset, sectionsMap.compressed, sectionsMap.size, sectionsMap.correction),
    );
    if (this.sections.size === 0) throw new DwgParseError("DWG 2007: χωρίς ενότητες");
  }

  has(name: string): boolean {
    return this.sections.has(name);
  }

  /** Decoded anew at each call. */
  section(name: string): Uint8Array {
    const section = this.sections.get(name);
    if (!section) throw new DwgParseError(`η ενότητα ${name} λείπει`);
    if (section.encrypted === 1) {
      throw new DwgParseError(`η ενότητα ${name} είναι κρυπτογραφημένη (DWG με κωδικό)`);
    }
    const pages = section.pages.map((page) => this.storedPage(page));
    return assemble(name, section.dataSize, pages, this.data.length);
  }

  /** The correction factor says how often the data are repeated, so that damage can be repaired. */
  systemPage(at: number, compressedSize: number, size: number, correction: number): Uint8Array {
    const { data } = this;
    const codeWords = Math.ceil((roundUp8(compressedSize) * Math.max(1, correction)) / SYSTEM_DATA);
    const length = roundUp8(codeWords * CODE_WORD);
    if (!(at >= 0 && codeWords >= 0 && at + length <= data.length + 8)) {
      throw new DwgParseError("DWG 2007: σελίδα συστήματος εκτός αρχείου");
    }
    const bytes = deinterleaveRS(data.subarray(at, at + length), codeWords, SYSTEM_DATA);
    return unpacked(bytes, compressedSize, size);
  }

  private storedPage({ id, offset, usize, csize }: PageOfSection): StoredPage {
    const page = this.pages.get(id);
    if (!page) throw new DwgParseError(`DWG 2007: σελίδα ${id} λείπει`);
    const read = () => {
      const codeWords = Math.ceil(roundUp8(csize) / PAGE_DATA);
      const stored = this.data.subarray(page.offset, page.offset + page.size);
      return unpacked(deinterleaveRS(stored, codeWords, PAGE_DATA), csize, usize);
    };
    return { offset, storedSize: csize, size: usize, read };
  }

  private readPagesMap(map: Uint8Array): void {
    let offset = PAGES_START;
    for (let at = 0; at + 16 <= map.length; at += 16) {
      const size = i64(map, at);
      if (size <= 0) return;
      this.pages.set(Math.abs(i64(map, at + 8)), { size, offset });
      offset += size;
    }
  }

  private readSectionsMap(map: Uint8Array): void {
    for (let at = 0; at + 64 <= map.length; ) {
      const [dataSize, , encrypted, , nameLength, , , pageCount] = words(map, at, 8);
      if (nameLength < 0 || nameLength > 512 || pageCount < 0 || pageCount > 100_000) return;
      at += 64;
      const name = utf16(map.subarray(at, at + nameLength));
      at += nameLength;
      const pages: PageOfSection[] = [];
      for (let page = 0; page < pageCount && at + 56 <= map.length; page++, at += 56) {
        const [offset, size, id, usize, csize] = words(map, at, 5);
        pages.push({ offset, size, id, usize, csize });
      }
      if (name) this.sections.set(name, { name, dataSize, encrypted, pages });
    }
  }
}

function readHeader(data: Uint8Array) {
  const bytes = deinterleaveRS(data.subarray(HEADER_AT, HEADER_AT + 984), 3, SYSTEM_DATA);
  const compressedSize = i32(bytes, 24);
  const size = HEADER_WORDS * 8;
  const header = words(
    compressedSize > 0 ? decompressR21(bytes.subarray(32, 32 + compressedSize), size) : bytes.subarray(32, 32 + size),
    0,
    HEADER_WORDS,
  );
  return {
    pagesMap: { at: PAGES_START + header[7], compressed: header[10], size: header[11], correction: header[3] },
    sectionsMap: { page: header[23], compressed: header[22], size: header[25], correction: header[27] },
  };
}

const isMapSize = (size: number) => size >= 1 && size <= LARGEST_MAP;

/** Byte `j` of code word `i` lies at `i + j × blocks`; the first `k` bytes of each word are kept, one word after another. */
export function deinterleaveRS(src: Uint8Array, blocks: number, k: number): Uint8Array {
  const out = new Uint8Array(blocks * k);
  for (let i = 0, at = 0; i < blocks; i++) {
    for (let j = i; at < (i + 1) * k; at++, j += blocks) out[at] = src[j];
  }
  return out;
}

/** A page that compression wouldn't have made smaller is stored as it is. */
const unpacked = (bytes: Uint8Array, compressedSize: number, size: number): Uint8Array =>
  compressedSize < size ? decompressR21(bytes.subarray(0, compressedSize), size) : bytes.subarray(0, size);

const words = (d: Uint8Array, at: number, count: number): number[] =>
  Array.from({ length: count }, (_, i) => i64(d, at + i * 8));

function utf16(bytes: Uint8Array): string {
  let text = "";
  for (let i = 0; i + 1 < bytes.length; i += 2) {
    const unit = u16(bytes, i);
    if (unit !== 0) text += String.fromCharCode(unit);
  }
  return text;
}

const roundUp8 = (size: number) => Math.ceil(size / 8) * 8;
