/*
 * Compares a copy with its original through poppler, first by the letters of each page and then by
 * its picture, and returns one line of text for each difference. The pages of the original lead:
 * they are matched with those of the copy by position, up to `PAGES` of them. The password opens
 * the original, while the copy is read without one.
 */
import { poppler } from './otherReaders';
import { MAX_STRAY, pagePictures, strayPart } from './pagePictures';

const [PAGES, DPI, TIME_LIMIT_MS] = [20, 72, 40_000];

/** What poppler reads or draws otherwise in a copy than in its original, page by page. */
export function besideOriginal(original: string, copy: string, password: string): string[] {
  // `pdftotext` ends each page with a form feed, so the last piece after splitting is no page and
  // is dropped. The output is turned back into its bytes and then read as UTF-8.
  const read = (file: string, password: string) =>
    poppler('pdftotext', password, '-enc', 'UTF-8', '-l', `${PAGES}`, file, '-')
      ?.split('\f')
      .slice(0, -1)
      .map(text => lettersOf(Buffer.from(text, 'latin1').toString()));
  const draw = (file: string, password: string) => {
    try {
      return pagePictures(file, { dpi: DPI, pages: PAGES, password, timeLimitMs: TIME_LIMIT_MS });
    } catch {
      return undefined;
    }
  };
  const differences: string[] = [];
  const [before, after] = [read(original, password), read(copy, '')];
  for (const [index, page] of before?.entries() ?? []) {
    // A page that the copy lacks counts as empty, so all its letters are told as lost.
    const now = after?.[index] ?? new Map<string, number>();
    const lost = lacking(page, now);
    const come = lacking(now, page);
    if (lost || come) differences.push(`text p. ${index + 1}: lost “${lost}”, come “${come}”`);
  }
  const [drawn, redrawn] = [draw(original, password), draw(copy, '')];
  for (const [index, picture] of drawn?.entries() ?? []) {
    const stray = strayPart(picture, redrawn?.[index]);
    if (stray > MAX_STRAY) differences.push(`picture p. ${index + 1}: ${(100 * stray).toFixed(2)} % of the pixels`);
  }
  return differences;
}

/** How often a page has each letter, in whatever order they are read. */
function lettersOf(text: string) {
  const counts = new Map<string, number>();
  for (const letter of text.normalize('NFKC').replace(/\s/g, '')) counts.set(letter, (counts.get(letter) ?? 0) + 1);
  return counts;
}

/**
 * The letters that one page has more often than the other: “aab” beside “ab” gives “a”. Cut to 40,
 * so that a wholly different page doesn't flood the report.
 */
const lacking = (these: ReadonlyMap<string, number>, those: ReadonlyMap<string, number>) =>
  Array.from(these, ([letter, count]) => letter.repeat(Math.max(0, count - (those.get(letter) ?? 0))))
    .join('')
    .slice(0, 40);
