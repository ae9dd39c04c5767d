/** How a file format writes its numbers: the shortest decimal form of the rounded value. */
export interface NumberForm {
  decimals: number;
  /** Whole numbers end with their point, as in "3.". */
  keepsPoint?: true;
}

/** Up to here a rounded value, counted in its last decimal, has no more digits than a double holds for sure. */
const FIFTEEN_DIGITS = 1e15;

export function numberText(value: number, { decimals, keepsPoint }: NumberForm): string {
  const scale = 10 ** decimals;
  const finite = Number.isFinite(value) ? value : 0;
  // Beyond these the shortest form has an exponent.
  if (Math.abs(finite) >= 1e21) return `${BigInt(finite)}.${"0".repeat(decimals)}`;
  const text = String(Math.round(finite * scale) / scale + 0);
  return keepsPoint && !text.includes(".") ? `${text}.` : text;
}

const [ZERO, MINUS, POINT] = [..."0-."].map((sign) => sign.charCodeAt(0));

/** Text that is mostly numbers. Strings joined from a million triangles take five times as long. */
export class TextBytes {
  private bytes = new Uint8Array(1 << 16);
  private length = 0;

  constructor(private readonly form: NumberForm) {}

  text(text: string): this {
    this.makeRoom(text.length);
    for (let i = 0; i < text.length; i++) {
      const code = text.charCodeAt(i);
      if (code > 127) return this.encoded(text.slice(i));
      this.bytes[this.length++] = code;
    }
    return this;
  }

  private encoded(text: string): this {
    const bytes = new TextEncoder().encode(text);
    this.makeRoom(bytes.length);
    this.bytes.set(bytes, this.length);
    this.length += bytes.length;
    return this;
  }

  /** As `numberText` writes it. */
  number(value: number): this {
    const { decimals, keepsPoint } = this.form;
    const scale = 10 ** decimals;
    const counted = Math.round(value * scale);
    if (!(Math.abs(counted) < FIFTEEN_DIGITS)) return this.text(numberText(value, this.form));
    this.makeRoom(32);
    if (counted < 0) this.bytes[this.length++] = MINUS;
    const size = Math.abs(counted);
    const whole = Math.floor(size / scale);
    this.digits(whole);
    let rest = size - whole * scale;
    if (rest === 0) {
      if (keepsPoint) this.bytes[this.length++] = POINT;
      return this;
    }
    this.bytes[this.length++] = POINT;
    for (let unit = scale / 10; rest > 0; unit /= 10) {
      const digit = Math.floor(rest / unit);
      this.bytes[this.length++] = ZERO + digit;
      rest -= digit * unit;
    }
    return this;
  }

  /** A count or an index: not negative, below 10^15. */
  integer(value: number): this {
    this.makeRoom(16);
    this.digits(value);
    return this;
  }

  private digits(value: number): void {
    let end = this.length + 1;
    for (let rest = value; rest >= 10; rest = Math.floor(rest / 10)) end++;
    let rest = value;
    for (let at = end - 1; at >= this.length; at--) {
      const tenth = Math.floor(rest / 10);
      this.bytes[at] = ZERO + rest - 10 * tenth;
      rest = tenth;
    }
    this.length = end;
  }

  private makeRoom(count: number): void {
    if (this.length + count <= this.bytes.length) return;
    const larger = new Uint8Array(Math.max(2 * this.bytes.length, this.length + count));
    larger.set(this.bytes);
    this.bytes = larger;
  }

  toString(): string {
    return new TextDecoder().decode(this.bytes.subarray(0, this.length));
  }
}
