import { assemble, type StoredPage } from "./assemble";
import { i32, u16, u32, u64 } from "./bytes";
import { decompress } from "./lz77";
import { DwgParseError } from "./parseError";
import { R2007Container } from "./r2007";

export { decompress };

export const SUPPORTED_CONTAINER: readonly string[] = ["AC1015", "AC1018", "AC1021", "AC1024", "AC1027", "AC1032"];

interface Page {
  addr: number;
  size: number;
}
interface PageOfSection {
  num: number;
  dataSize: number;
  /** Of the page's data in the section. */
  offset: number;
}
interface Section {
  size: number;
  pages: PageOfSection[];
  maxSize: number;
  /** 2: yes. */
  compressed: number;
  id: number;
  /** 1: yes. */
  encrypted: number;
}

const HEADER = { at: 0x80, size: 0x6c, mark: "AcFssFcAJMB", pageMapAddress: 0x54, sectionMapPage: 0x5c };
const PAGE_MAP = 0x41630e3b;
const SECTION_MAP = 0x4163003b;
const SYSTEM_PAGE_HEADER = 20;
const DATA_PAGE_HEADER = 32;
const PAGES_START = 0x100;

/** Sections of AutoCAD 2000 by their number in the file's head. */
const PLAIN_SECTIONS = new Map([
  [0, "AcDb:Header"],
  [1, "AcDb:Classes"],
  [2, "AcDb:Handles"],
  [4, "AcDb:Template"],
  [5, "AcDb:AuxHeader"],
]);

/**
 * The named sections of a DWG file. AutoCAD 2000 keeps them as they are; later versions cut them into compressed pages,
 * which a section map names and a page map finds.
 */
export class DwgContainer {
  readonly version: string;
  readonly codepage: number;
  readonly pages = new Map<number, Page>();
  readonly sections = new Map<string, Section>();
  readonly raw = new Map<string, Uint8Array>();
  readonly r2007: R2007Container | null = null;

  constructor(readonly data: Uint8Array) {
    if (data.length < 256) throw new DwgParseError("το αρχείο είναι πολύ μικρό για DWG");
    this.version = latin1(data.subarray(0, 6));
    if (!/^AC\d{4}$/.test(this.version)) throw new DwgParseError("δεν είναι αρχείο DWG");
    if (!SUPPORTED_CONTAINER.includes(this.version)) {
      throw new DwgParseError(`έκδοση DWG ${this.version} χωρίς εγγενή υποστήριξη`);
    }
    this.codepage = u16(data, 0x13);
    if (this.version === "AC1021") this.r2007 = new R2007Container(data);
    else if (this.version === "AC1015") this.findPlainSections();
    else this.readMaps();
  }

  has(name: string): boolean {
    return this.r2007?.has(name) ?? (this.raw.has(name) || this.sections.has(name));
  }

  /** Decoded anew at each call. */
  section(name: string): Uint8Array {
    if (this.r2007) return this.r2007.section(name);
    const raw = this.raw.get(name);
    if (raw) return raw;
    const section = this.sections.get(name);
    if (!section) throw new DwgParseError(`η ενότητα ${name} λείπει`);
    if (section.encrypted === 1) {
      throw new DwgParseError(`η ενότητα ${name} είναι κρυπτογραφημένη (DWG με κωδικό)`);
    }
    const pages = section.pages.map((page) => this.storedPage(page, section.compressed === 2));
    return assemble(name, section.size, pages, this.data.length);
  }

  private findPlainSections(): void {
    const { data } = this;
    const count = u32(data, 0x15);
    if (count < 3 || count > 16) throw new DwgParseError("bad R2000 section locators");
    for (let i = 0, at = 0x19; i < count; i++, at += 9) {
      const name = PLAIN_SECTIONS.get(data[at]);
      const start = u32(data, at + 1);
      const end = start + u32(data, at + 5);
      if (name && end <= data.length) this.raw.set(name, data.subarray(start, end));
    }
    if (!this.raw.has("AcDb:Handles")) throw new DwgParseError("R2000 object map missing");
    // The object map counts from the start of the file.
    this.raw.set("AcDb:AcDbObjects", data);
  }

  private readMaps(): void {
    const header = decryptHeader(this.data.subarray(HEADER.at, HEADER.at + HEADER.size));
    if (latin1(header.subarray(0, HEADER.mark.length)) !== HEADER.mark) {
      throw new DwgParseError("κατεστραμμένη κεφαλίδα DWG");
    }
    const pageMap = this.systemPage(u64(header, HEADER.pageMapAddress) + PAGES_START);
    if (pageMap.type !== PAGE_MAP) throw new DwgParseError("bad page map");
    this.readPageMap(pageMap.data);

    const page = this.pages.get(u32(header, HEADER.sectionMapPage));
    if (!page) throw new DwgParseError("section map page missing");
    const sectionMap = this.systemPage(page.addr);
    if (sectionMap.type !== SECTION_MAP) throw new DwgParseError("bad section map");
    this.readSectionMap(sectionMap.data);
  }

  private systemPage(at: number): { type: number; data: Uint8Array } {
    const { data } = this;
    const start = at + SYSTEM_PAGE_HEADER;
    if (start > data.length) throw new DwgParseError("system page outside the file");
    const bytes = data.subarray(start, start + u32(data, at + 8));
    const isCompressed = u32(data, at + 12) === 2;
    return { type: u32(data, at), data: isCompressed ? decompress(bytes, u32(data, at + 4)) : bytes };
  }

  private readPageMap(map: Uint8Array): void {
    let addr = PAGES_START;
    for (let at = 0; at + 8 <= map.length; at += 8) {
      const num = i32(map, at);
      const size = u32(map, at + 4);
      if (num >= 0) this.pages.set(num, { addr, size });
      // A gap carries its place in a tree of gaps.
      else at += 16;
      addr += size;
    }
  }

  private readSectionMap(map: Uint8Array): void {
    const count = i32(map, 0);
    for (let i = 0, at = 20; i < count && at + 96 <= map.length; i++) {
      const section: Section = {
        size: u64(map, at),
        pages: [],
        maxSize: u32(map, at + 12),
        compressed: u32(map, at + 20),
        id: u32(map, at + 24),
        encrypted: u32(map, at + 28),
      };
      const pageCount = u32(map, at + 8);
      const [name] = latin1(map.subarray(at + 32, at + 96)).split("\0");
      at += 96;
      for (let page = 0; page < pageCount && at + 16 <= map.length; page++, at += 16) {
        section.pages.push({ num: i32(map, at), dataSize: u32(map, at + 4), offset: u64(map, at + 8) });
      }
      this.sections.set(name, section);
    }
  }

  private storedPage({ num, offset }: PageOfSection, isCompressed: boolean): StoredPage {
    const { data } = this;
    const addr = this.pages.get(num)?.addr;
    if (addr === undefined || addr + DATA_PAGE_HEADER > data.length) throw new DwgParseError(`page ${num} missing`);
    const hidden = (word: number) => (u32(data, addr + word * 4) ^ 0x4164536b ^ addr) >>> 0;
    const start = addr + DATA_PAGE_HEADER;
    const bytes = data.subarray(start, start + hidden(2));
    const size = isCompressed ? hidden(3) : bytes.length;
    const read = () => (isCompressed ? decompress(bytes, size) : bytes);
    return { offset, storedSize: bytes.length, size, read };
  }
}

/** The file's header from AutoCAD 2004 on, hidden under the bytes of a published random sequence. */
export function decryptHeader(bytes: Uint8Array): Uint8Array {
  let seed = 1;
  return bytes.map((byte) => {
    seed = (Math.imul(seed, 214013) + 2531011) | 0;
    return byte ^ ((seed >>> 16) & 0xff);
  });
}

const latin1 = (bytes: Uint8Array): string => String.fromCharCode(...bytes);
