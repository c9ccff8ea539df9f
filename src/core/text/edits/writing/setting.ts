// What is in force where text stands, besides its own style: who writes it elsewhere in the page must set it again.
import type { Rect } from '../../../geometry/geometry';
import type { PDFObject } from '../../../pdf/pdflib';

export interface Setting {
  /** The operations that set the colour and the width of lines, where letters show some. */
  stroke: string;
  lineWidth: number;
  /** Entries for an /ExtGState: transparency, blend mode, overprint. */
  parameters: Readonly<Record<string, PDFObject | undefined>>;
  /** With that of the transparency groups around it. */
  opacity: { fill: number; stroke: number };
  /** Nothing shows outside this box, which is around the real shape. */
  clip: Rect | null;
  /** The layers, from the outermost. */
  layers: readonly PDFObject[];
  /** The innermost tag, or that the text is none of the document's. */
  tag?: ContentTag;
}

export interface ContentTag {
  name: string;
  /** The number of tagged content; none for what only decorates the page. */
  mcid?: number;
  /** The string of its language, if it is set here. */
  lang?: string;
  /** The form whose content has this number; else it is the page's. */
  form?: PDFObject;
  /** Which of the paragraphs it is that were typed below the text with this number. */
  added?: number;
}

export const INITIAL: Setting = {
  stroke: '0 G',
  lineWidth: 1,
  parameters: {},
  opacity: { fill: 1, stroke: 1 },
  clip: null,
  layers: [],
};

const sameEntries = (a: object = {}, b: object = {}) => {
  const entries = Object.entries(a);
  return entries.length === Object.keys(b).length && entries.every(([key, value]) => Reflect.get(b, key) === value);
};

/** Whether text in both can be drawn together. */
export function isLike(a: Setting, b: Setting) {
  if (a === b) return true;
  const plain = ({ stroke, lineWidth, clip }: Setting) => [stroke, lineWidth, clip].join();
  return (
    plain(a) === plain(b) &&
    sameEntries(a.parameters, b.parameters) &&
    sameEntries(a.opacity, b.opacity) &&
    sameEntries(a.layers, b.layers) &&
    sameEntries(a.tag, b.tag)
  );
}
