import type { DocumentExtras } from '../document/extras';
import type { PageRange } from './pageRange';
import type { Position } from './position';

/** A page of another PDF, the template, laid on the document's pages: as a letterhead, or imported as a layer. */
export interface Overlay {
  /** The template's file name: that of an image when `bytes` were made from one. */
  name: string;
  bytes: Uint8Array;
  pageCount: number;
  /** The page of the template that is used, from 0, unless `pageByPage`. */
  pageIndex: number;
  /** The pages of the template follow one another over the range, and the last one repeats. */
  pageByPage: boolean;
  /** With `pageByPage`: the last one does not repeat. */
  once?: boolean;
  range: PageRange;
  behind: boolean;
  /** The overlay is also seen behind pages that paint their whole sheet, such as slides and scans. */
  shines?: boolean;
  /** "tc" when absent. */
  position?: Position;
  /** A letterhead is also enlarged to the page; otherwise it is only reduced when it overflows. */
  fit?: boolean;
  /** The document takes over the properties of the letterhead. */
  properties?: boolean;
  layer?: OverlayLayer;
}

/** How a page is imported as a layer. */
export interface OverlayLayer {
  name: string;
  /** The label under which a new layer is listed. */
  group?: string;
  /** The overlay is drawn into the document's layer of that name. */
  existing?: boolean;
  /** In percent; absent or 0, it is reduced to fit. */
  scale?: number;
  /** Millimetres from its position. */
  offset: readonly [right: number, up: number];
  /** Degrees about its centre, counter-clockwise. */
  rotation: number;
  opacity: number;
  /** The template's own layers come along, listed under this one. */
  keepLayers: boolean;
  /** It is not seen, and the file opens without it. */
  hidden?: boolean;
}

/** In the order in which they are drawn. */
export const overlaysOf = ({ overlay, overlays = [] }: Pick<DocumentExtras, 'overlay' | 'overlays'>): Overlay[] =>
  overlay ? [overlay, ...overlays] : [...overlays];

export function withOverlays(extras: DocumentExtras, list: readonly Overlay[]): DocumentExtras {
  const [overlay = null, ...overlays] = list;
  return { ...extras, overlay, overlays };
}
