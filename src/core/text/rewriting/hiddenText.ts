// The invisible text of scanned pages, which lies over their pictures to be searched.
import type { Rect } from '../../geometry/geometry';
import type { PDFPage } from '../../pdf/pdflib';
import { boundsOfGlyphs } from '../boundsOfGlyphs';
import type { PageText } from '../pageText';
import { readPageText } from '../readPageText';
import { shownItems } from '../shownItems';
import { rewriteWithout } from './removeLetters';
import { type Replacements, setPageContent } from './rewriteContent';

export interface SeenText {
  text: string;
  /** In page space. */
  rect: Rect;
}

/** It neither fills nor strokes (ISO 32000-1, 9.3.6). */
const INVISIBLE = 3;

const hiddenLetters = (text: PageText) =>
  new Set(Array.from(shownItems(text)).flatMap(([letter, { tr }]) => (tr === INVISIBLE ? letter : [])));

/** What else the page shows as text; null when it has no hidden one. */
export function besideHidden(text: PageText): SeenText[] | null {
  if (hiddenLetters(text).size === 0) return null;
  return text.runs.map(({ cells, glyphs, style }) => ({
    text: cells.map(cell => cell.text).join(''),
    rect: boundsOfGlyphs(glyphs, style),
  }));
}

/** `replaced` gets what takes the place of which operations. */
export async function removeHiddenText(page: PDFPage, replaced?: Replacements) {
  const text = readPageText(page);
  const hidden = hiddenLetters(text);
  if (hidden.size) await setPageContent(page, rewriteWithout(page, text, hidden, replaced), text.depth);
}
