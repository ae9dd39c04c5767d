// Mesh buffers stand in project files as base64 of 32-bit values, least significant byte first, as every machine that
// the application runs on holds them.

export const encodeF32 = (values: ArrayLike<number>): string => bytesToBase64(new Float32Array(values).buffer);
export const encodeU32 = (values: ArrayLike<number>): string => bytesToBase64(new Uint32Array(values).buffer);

/** Up to three bytes after the last whole value are ignored. */
export function decodeF32(text: string): Float32Array<ArrayBuffer> {
  const bytes = base64ToBytes(text);
  return new Float32Array(bytes.buffer, 0, bytes.length >> 2);
}

export function decodeU32(text: string): Uint32Array<ArrayBuffer> {
  const bytes = base64ToBytes(text);
  return new Uint32Array(bytes.buffer, 0, bytes.length >> 2);
}

const ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
/** The two characters of each 12 bits, in the order of memory. */
const PAIRS = Uint16Array.from({ length: 4096 }, (_, bits) => {
  return ALPHABET.charCodeAt(bits >> 6) | (ALPHABET.charCodeAt(bits & 63) << 8);
});

/** The engines of windows bring the coding along, Node 20 doesn't. */
type Coding = Uint8Array & { toBase64?(): string };

export function bytesToBase64(data: ArrayBuffer | Uint8Array): string {
  const bytes: Coding = data instanceof Uint8Array ? data : new Uint8Array(data);
  return bytes.toBase64?.() ?? inPairs(bytes);
}

/** `btoa` takes thirty times as long in Node, and a building holds many megabytes of meshes. */
function inPairs(bytes: Uint8Array): string {
  const text = new Uint16Array(2 * Math.ceil(bytes.length / 3));
  let at = 0;
  for (let i = 0; i < bytes.length; i += 3) {
    // Behind the end undefined counts as 0.
    const three = (bytes[i] << 16) | (bytes[i + 1] << 8) | bytes[i + 2];
    text[at++] = PAIRS[three >> 12];
    text[at++] = PAIRS[three & 4095];
  }
  const characters = new Uint8Array(text.buffer);
  const padding = (3 - (bytes.length % 3)) % 3;
  characters.fill("=".charCodeAt(0), characters.length - padding);
  return new TextDecoder().decode(characters);
}

const SIX_BITS = new Int8Array(128).fill(-1);
for (let value = 0; value < 64; value++) SIX_BITS[ALPHABET.charCodeAt(value)] = value;

/** Passes over padding, blanks and whatever else is no base64. */
export function base64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(Math.floor((text.length * 3) / 4));
  let length = 0;
  let held = 0;
  let bits = 0;
  for (let i = 0; i < text.length; i++) {
    const code = text.charCodeAt(i);
    const value = code < 128 ? SIX_BITS[code] : -1;
    if (value < 0) continue;
    held = (held << 6) | value;
    bits += 6;
    if (bits < 8) continue;
    bits -= 8;
    bytes[length++] = held >> bits;
  }
  return bytes.subarray(0, length);
}
