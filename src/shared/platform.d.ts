/** What the host and the page both offer beyond the language itself. Nothing else may be used here. */
declare function structuredClone<T>(value: T): T;
declare function atob(base64: string): string;
declare function btoa(binary: string): string;

declare class TextDecoder {
  constructor(label?: string, options?: { fatal?: boolean; ignoreBOM?: boolean });
  readonly encoding: string;
  decode(bytes?: Uint8Array | ArrayBuffer): string;
}
declare class TextEncoder {
  encode(text: string): Uint8Array<ArrayBuffer>;
}
declare class Blob {
  constructor(parts: readonly (Uint8Array<ArrayBuffer> | string)[]);
  readonly size: number;
  text(): Promise<string>;
}
declare const performance: { now(): number };
declare const crypto: { randomUUID?(): string; getRandomValues?(bytes: Uint8Array<ArrayBuffer>): void };
