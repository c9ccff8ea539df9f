import type { PageRef } from '../document/pageRef';
import type { Rect, Size } from '../geometry/geometry';

/** The data of an image in a compression that only the rendering engine knows. */
export interface PackedImage extends Size {
  filter: 'CCITTFaxDecode' | 'JBIG2Decode' | 'JPXDecode';
  data: Uint8Array;
  /** Of /DecodeParms: numbers and flags for fax data, /JBIG2Globals unpacked. */
  parameters: Readonly<Record<string, number | boolean | Uint8Array | undefined>>;
  /** What its colour space says; a JPEG 2000 image may tell it itself. */
  colors?: number;
}

/** Rows of whole bytes, as the data of an image that is not compressed. */
export interface UnpackedImage extends Size {
  data: Uint8Array;
  bits: number;
  colors: number;
}

/** Some pages as a file of their own, in parts. */
export type PageFile = readonly Uint8Array[];

/** What a build has done for it by the rendering engine. */
export interface Pictures {
  /**
   * What a page draws itself, without its annotations, as a JPEG of its visible box. It is not turned, and the zones are
   * black.
   */
  page(page: PageRef, zones: readonly Rect[]): Promise<Uint8Array>;
  unpack(image: PackedImage): Promise<UnpackedImage>;
  /**
   * Whether each of the pages looks otherwise than before, at a glance. So does one that can't be drawn: nobody knows. Both
   * files have the same `count` of pages.
   */
  differ?(before: PageFile, after: PageFile, count: number): Promise<boolean[]>;
}
