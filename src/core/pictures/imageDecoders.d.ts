declare module 'pdfjs-dist/legacy/image_decoders/pdf.image_decoders.min.mjs' {
  interface Decoder {
    setOptions(options: {
      useWasm: boolean;
      useWorkerFetch: boolean;
      wasmUrl?: string;
      getHandler?: () => { sendWithPromise(name: string, file: { filename: string }): Promise<Uint8Array> };
    }): void;
  }

  export function setVerbosityLevel(level: number): void;
  export const Jbig2Image: Decoder & {
    instance: {
      decode(
        data: Uint8Array,
        width: number,
        height: number,
        globals: Uint8Array | null | undefined,
        fax?: Record<string, number | boolean>,
      ): Promise<Uint8Array>;
    };
  };
  export const JpxImage: Decoder & {
    instance: {
      decode(data: Uint8Array, options: { numComponents?: number; isIndexedColormap?: boolean }): Promise<Uint8Array>;
    };
    parseImageProperties(data: Uint8Array): { width: number; height: number; componentsCount: number };
  };
  /** Colours are changed from YCbCr to RGB when the file, or what stands in for it, says so. */
  export class JpegImage {
    constructor(options?: { colorTransform: number | undefined });
    parse(data: Uint8Array): void;
    getData(options: { width: number; height: number; isSourcePDF: boolean }): Uint8ClampedArray;
  }
}
