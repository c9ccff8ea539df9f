import { heaviest } from '../../../shared/heaviest';
import type { TextLine } from '../pages/exportPage';
import { linesToParagraphs } from '../pages/textLines';
import { attributes, BOLD, sizeAttribute } from './attributes';
import { wpdFile } from './wpdFile';
import { wpdText } from './wpdText';

/** Paragraphs alone, with their size and bold. */
export function linesToWpd(pages: readonly (readonly TextLine[])[]): Uint8Array<ArrayBuffer> {
  const texts = pages.map(linesToParagraphs);
  const bySize = texts.flat().toSorted((a, b) => a.size - b.size);
  const base = heaviest(bySize.map(({ text, size }) => [Math.round(size), text.length])) || 12;
  const area = texts.flatMap((paragraphs, index) => [
    ...(index ? [Uint8Array.of(0x0c)] : []),
    ...paragraphs.flatMap(({ text, size, bold }) => {
      const [on, off] = attributes(sizeAttribute(size, base), bold && BOLD);
      return [on, wpdText(text), off, Uint8Array.of(0x0a)];
    }),
  ]);
  return wpdFile(area);
}
