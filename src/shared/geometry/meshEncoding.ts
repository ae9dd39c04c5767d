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

/** More arguments than this overflow the stack in some engines. */
const CHUNK = 0x8000;

export function bytesToBase64(data: ArrayBuffer | Uint8Array): string {
  const bytes = new Uint8Array(data);
  let binary = "";
  for (let i = 0; i < bytes.length; i += CHUNK) binary += String.fromCharCode(...bytes.subarray(i, i + CHUNK));
  return btoa(binary);
}

const ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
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
