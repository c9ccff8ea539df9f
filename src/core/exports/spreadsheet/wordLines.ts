import type { PdfWord } from '../pages/exportPage';

/** In text sizes: words whose baselines differ by less stand on one line; the second is for small ones, such as raised signs. */
const [SAME_LINE, RAISED] = [0.4, 0.5];
const USUAL_SIZE = 10;

export const sizeOf = ({ height }: PdfWord) => height || USUAL_SIZE;

/** From the top down, the words of each from the left. */
export function groupLines(words: readonly PdfWord[]): PdfWord[][] {
  const lines: { y: number; size: number; words: PdfWord[] }[] = [];
  const fromTop = words.filter(({ text }) => text.trim()).toSorted((a, b) => b.y - a.y || a.x - b.x);
  for (const word of fromTop) {
    const size = sizeOf(word);
    const near = lines.findLastIndex(line => line.y - word.y >= size) + 1;
    const line = lines.slice(near).find(line => line.y - word.y < reach(line.size, size));
    if (line) line.words.push(word);
    else lines.push({ y: word.y, size, words: [word] });
  }
  return lines.map(({ words }) => words.sort((a, b) => a.x - b.x));
}

/** A large letter joins none of the lines beside it. */
function reach(a: number, b: number) {
  const [smaller, larger] = [Math.min(a, b), Math.max(a, b)];
  return Math.min(smaller, larger * (smaller < 0.8 * larger ? RAISED : SAME_LINE));
}
