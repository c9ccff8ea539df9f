// What a page and Node.js both have. `shared`, `core` and `bridge` may use this and nothing else of either.
declare function setTimeout(run: () => void, delayMs?: number): unknown;
declare function clearTimeout(timer: unknown): void;
declare function queueMicrotask(run: () => void): void;
/** One character for each byte. Throws for what is no base64. */
declare function atob(base64: string): string;
/** The base64 text of such characters. */
declare function btoa(characters: string): string;

interface AesKey {
  readonly algorithm: object;
}
declare const crypto: {
  randomUUID(): string;
  getRandomValues<Bytes extends Uint8Array>(bytes: Bytes): Bytes;
  readonly subtle: {
    importKey(format: 'raw', key: Uint8Array, name: 'AES-CBC', canBeRead: boolean, uses: 'encrypt'[]): Promise<AesKey>;
    encrypt(how: { name: 'AES-CBC'; iv: Uint8Array }, key: AesKey, data: Uint8Array): Promise<ArrayBuffer>;
    digest(how: 'SHA-256', data: Uint8Array): Promise<ArrayBuffer>;
  };
};

declare class URL {
  constructor(address: string);
  static canParse(address: string): boolean;
  readonly protocol: string;
  readonly hostname: string;
  readonly pathname: string;
  readonly href: string;
}

declare class TextEncoder {
  encode(text?: string): Uint8Array<ArrayBuffer>;
  encodeInto(text: string, place: Uint8Array): { read: number; written: number };
}
declare class TextDecoder {
  constructor(label?: string, options?: { fatal?: boolean; ignoreBOM?: boolean });
  decode(bytes?: Uint8Array | ArrayBuffer, options?: { stream?: boolean }): string;
}

declare class CompressionStream {
  constructor(format: 'deflate' | 'gzip');
  readonly writable: { getWriter(): { write(data: Uint8Array): Promise<void>; close(): Promise<void> } };
  readonly readable: AsyncIterable<Uint8Array>;
}
declare class DecompressionStream extends CompressionStream {}

declare class Blob {
  readonly size: number;
  arrayBuffer(): Promise<ArrayBuffer>;
}
declare class Response {
  constructor(body: AsyncIterable<Uint8Array>);
  arrayBuffer(): Promise<ArrayBuffer>;
}

declare class AbortSignal {
  readonly aborted: boolean;
  readonly reason: unknown;
  addEventListener(type: 'abort', listener: () => void, options?: { once?: boolean }): void;
  removeEventListener(type: 'abort', listener: () => void): void;
}
declare class AbortController {
  readonly signal: AbortSignal;
  abort(reason?: unknown): void;
}
