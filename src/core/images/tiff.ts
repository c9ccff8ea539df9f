import type { RasterImage } from './rasterImage';

/** An image of a TIFF file. Its pixels are decoded when they are asked for, one image at a time. */
export interface TiffImage {
  /** In pixels, as they are stored. */
  width: number;
  height: number;
  /** Pixels per inch; faxes have two. Nothing when the file doesn't say. */
  resolution?: { x: number; y: number };
  /** How the stored pixels are to be turned: 1 to 8, as in JPEG files. */
  orientation: number;
  /** What the decoder reads. */
  source: unknown;
}

/** An image in the smallest form that a PDF can hold. */
export type PackedTiff =
  /** The entries of /DecodeParms of a /CCITTFaxDecode stream; /Columns and /Rows are the image's width and height. */
  | { format: 'fax'; bytes: Uint8Array; parameters: { K: number; BlackIs1: boolean; EncodedByteAlign: boolean } }
  /** A whole JPEG file. */
  | { format: 'jpg'; bytes: Uint8Array }
  /** Samples from black (0) to white, in rows of whole bytes: what an uncompressed /DeviceGray image holds. */
  | { format: 'gray'; bytes: Uint8Array; bitsPerComponent: 1 | 8 }
  | { format: 'rgba'; bytes: RasterImage['pixels'] };

/** The images of a TIFF file in their order, without its thumbnails. Fails with a sentence for the user. */
export function tiffImages(bytes: Uint8Array): TiffImage[] {
  throw new Error(`${bytes.length}`);
}

/** Fails with a sentence for the user. */
export async function decodeTiff(image: TiffImage): Promise<RasterImage> {
  throw new Error(`${image.width}`);
}

/** For a PDF: black and white stays so, and compressed data stays as it is where a PDF can hold it. */
export async function packTiff(image: TiffImage): Promise<PackedTiff> {
  throw new Error(`${image.width}`);
}
