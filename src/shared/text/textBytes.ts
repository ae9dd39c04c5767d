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

/** The most that one number takes. */
const LONGEST = 32;
/** Bytes that are turned into text at a time: a buffer that grew with the text would be copied again and again. */
const PIECE = 1 << 20;

/** Text that is mostly numbers. Strings joined from a million triangles take five times as long. */
export class TextBytes {
  private readonly bytes = new Uint8Array(PIECE);
  private length = 0;
  /** The engine lays its parts end to end when somebody reads it. */
  private finished = "";
  private readonly scale: number;

  constructor(private readonly form: NumberForm) {
    this.scale = 10 ** form.decimals;
  }

  text(text: string): this {
    if (text.length > LONGEST) return this.longText(text);
    this.makeRoom();
    const start = this.length;
    for (let i = 0; i < text.length; i++) {
      const code = text.charCodeAt(i);
      if (code > 127) {
        this.length = start;
        return this.longText(text);
      }
      this.bytes[this.length++] = code;
    }
    return this;
  }

  private longText(text: string): this {
    this.finishPiece();
    this.finished += text;
    return this;
  }

  /** As `numberText` writes it. */
  number(value: number): this {
    const counted = Math.round(value * this.scale);
    if (!(Math.abs(counted) < FIFTEEN_DIGITS)) return this.text(numberText(value, this.form));
    this.makeRoom();
    if (counted < 0) this.bytes[this.length++] = MINUS;
    const size = Math.abs(counted);
    const whole = Math.floor(size / this.scale);
    this.digits(whole);
    const rest = size - whole * this.scale;
    if (rest > 0 || this.form.keepsPoint) this.bytes[this.length++] = POINT;
    if (rest > 0) this.fraction(rest);
    return this;
  }

  /** A count or an index: not negative, below 10^15. */
  integer(value: number): this {
    this.makeRoom();
    this.digits(value);
    return this;
  }

  /** Backwards; whole numbers of 32 bits divide much faster. */
  private digits(value: number): void {
    let count = 1;
    for (let limit = 10; value >= limit; limit *= 10) count++;
    let at = this.length + count;
    this.length = at;
    let rest = value;
    for (; rest > 0x7fffffff; rest = Math.floor(rest / 10)) this.bytes[--at] = ZERO + (rest % 10);
    let small = rest | 0;
    do {
      const tenth = (small / 10) | 0;
      this.bytes[--at] = ZERO + small - 10 * tenth;
      small = tenth;
    } while (small > 0);
  }

  /** The decimals without the zeros at their end. */
  private fraction(value: number): void {
    let digits = this.form.decimals;
    let rest = value | 0;
    while (rest % 10 === 0) {
      rest = (rest / 10) | 0;
      digits--;
    }
    for (let at = this.length + digits - 1; at >= this.length; at--) {
      const tenth = (rest / 10) | 0;
      this.bytes[at] = ZERO + rest - 10 * tenth;
      rest = tenth;
    }
    this.length += digits;
  }

  private makeRoom(): void {
    if (this.length + LONGEST > PIECE) this.finishPiece();
  }

  private finishPiece(): void {
    this.finished += new TextDecoder().decode(this.bytes.subarray(0, this.length));
    this.length = 0;
  }

  toString(): string {
    this.finishPiece();
    return this.finished;
  }
}
