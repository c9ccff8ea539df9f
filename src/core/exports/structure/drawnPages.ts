// Pages for tests, as they look: each line is one of a page, and two spaces part what stands apart.
import type { DocxLine, DocxPage } from '../pages/exportPage';

const [LETTER, LINE, SIZE] = [5, 12, 10];

/** "# " begins a line in large letters, and "* " one in bold letters. */
export function drawnPage(text: string, more: Partial<DocxPage> = {}): DocxPage {
  const lines = text.split('\n').flatMap((row, index): DocxLine[] => {
    const look = /^[#*] /.exec(row)?.[0];
    const segments = Array.from(row.matchAll(/(?:\S ?)+/g), ({ 0: part, index: at }) => ({
      text: look && !at ? part.slice(2).trim() : part.trim(),
      x: 50 + at * LETTER,
      width: part.trim().length * LETTER,
    }));
    const y = 800 - index * LINE;
    return segments.length ? [{ y, size: look === '# ' ? 2 * SIZE : SIZE, bold: look === '* ', segments }] : [];
  });
  return { width: 595, height: 842, lines, images: [], links: [], shades: [], rules: [], boxes: [], ...more };
}
