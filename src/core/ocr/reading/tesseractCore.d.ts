/** What we use of the recognition engine, which has no types of its own. */
declare module 'tesseract.js-core/tesseract-core-simd-lstm.js' {
  interface Box {
    x0: number;
    y0: number;
    x1: number;
    y1: number;
  }

  /** The levels are those of the engine: block, paragraph, line, word and letter. */
  interface ResultIterator {
    Begin(): void;
    Next(level: number): boolean;
    Empty(level: number): boolean;
    IsAtBeginningOf(level: number): boolean;
    GetUTF8Text(level: number): string;
    Confidence(level: number): number;
    getBoundingBox(level: number): Box;
    getBaseline(level: number): Box & { has_baseline: boolean };
  }

  interface TessBaseAPI {
    /** Anything but 0 is a failure. */
    Init(folder: null, languages: string, engine: number): number;
    SetVariable(name: string, value: string): boolean;
    /** Reads the file "/input"; anything but 0 is a failure. */
    SetImageFile(orientation: number, angle: number): number;
    Recognize(monitor: null): number;
    GetIterator(): ResultIterator;
    Clear(): void;
    End(): void;
  }

  export interface TesseractCore {
    FS: { writeFile(path: string, bytes: Uint8Array): void; unlink(path: string): void };
    TessBaseAPI: new () => TessBaseAPI;
    destroy(object: object): void;
  }

  export default function createCore(options: {
    locateFile?(name: string): string;
    TesseractProgress(percent: number): void;
    print(line: string): void;
    printErr(line: string): void;
  }): Promise<TesseractCore>;
}
