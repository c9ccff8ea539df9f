/** What we use of the JPEG 2000 encoder, which has no types of its own. */
declare module '@cornerstonejs/codec-openjpeg/wasmjs' {
  interface Samples {
    width: number;
    height: number;
    bitsPerSample: number;
    componentCount: number;
    isSigned: boolean;
    isUsingColorTransform: boolean;
  }

  interface Encoder {
    /** Gives the memory into which the samples go. */
    getDecodedBuffer(samples: Samples): Uint8Array;
    setDecompositions(levels: number): void;
    setQuality(isLossless: boolean, layers: number): void;
    setCompressionRatio(layer: number, ratio: number): void;
    encode(): void;
    getEncodedBuffer(): Uint8Array;
    delete(): void;
  }

  interface Decoder {
    getEncodedBuffer(length: number): Uint8Array;
    decode(): void;
    getDecodedBuffer(): Uint8Array;
    getFrameInfo(): Omit<Samples, 'isUsingColorTransform'>;
    delete(): void;
  }

  export interface OpenJpeg {
    J2KEncoder: new () => Encoder;
    J2KDecoder: new () => Decoder;
  }

  export default function createOpenJpeg(options?: {
    locateFile?(name: string): string;
    print?(line: string): void;
    printErr?(line: string): void;
  }): Promise<OpenJpeg>;
}
