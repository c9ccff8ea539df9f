// Text that is copied from a page has its lines. Those that only the layout has parted are joined again.
import { PartedWords } from '../../../core/text/hyphens/partedWords';
import { markOf } from '../../../core/text/lines/listItems';
import { beginsAnew, endsSentence } from '../../../core/text/lines/pageLines';

/** In letters. The lines of a text are longer, and few of them begin with a capital or a figure. */
const ADDRESS_LINE = 60;
const isAddress = (lines: readonly string[]) =>
  lines.slice(1).every(beginsAnew) && lines.every(({ length }) => length <= ADDRESS_LINE);

/** In letters: only wide pages and small print have longer lines. Those of a word processor are whole paragraphs. */
const PAGE_LINE = 130;
/** Of the longest line: where the next word would have gone no farther, the line was ended by its author. */
const FULL_LINE = 0.9;
/** By so many letters a capital is wider than others. */
const CAPITAL = 0.4;

const widthOf = (line: string) => line.length + CAPITAL * (line.match(/\p{Lu}/gu)?.length ?? 0);

/** Whether a paragraph begins with each line. */
function beginnings(lines: readonly string[]): boolean[] {
  const before = (at: number) => lines[at - 1] ?? '';
  const isWhole = (line: string, at: number) => !at || (endsSentence(before(at)) && beginsAnew(line));
  const goesOn = lines.some((line, at) => at > 0 && !endsSentence(before(at)) && !beginsAnew(line));
  const isPage = Math.max(...lines.map(({ length }) => length)) <= PAGE_LINE;
  const areWords = lines.every(line => !/\s/.test(line.trim()));
  if (isAddress(lines) || areWords || (!isPage && !goesOn) || lines.every(isWhole)) return lines.map(() => true);

  const longest = Math.max(...lines.map(widthOf));
  return lines.map((line, at) => {
    if (!at || line.includes('\t') || before(at).includes('\t')) return true;
    const [word = ''] = /\S+/.exec(line) ?? [];
    const hadRoom = widthOf(`${before(at).trim()} ${word}`) < FULL_LINE * longest;
    if (markOf(line.trim())) return hadRoom || /[.,:;!?…]\s*$/.test(before(at));
    if (!beginsAnew(line)) return hadRoom && /[:;]\s*$/.test(before(at));
    // What is selected can begin in the middle of its line.
    const isPart = at === 1 && /^\s*\p{Ll}/u.test(before(at)) && !endsSentence(before(at));
    return hadRoom && !isPart;
  });
}

/** Paragraphs, headings, items of lists and the lines of an address stay apart. */
export function joinLines(text: string): string {
  const parts = text.split(/(\n(?:[^\S\n]*\n)+)/);
  const words = new PartedWords(() => text.split('\n').map(line => [line]));
  return parts
    .map((part, at) => {
      if (at % 2) return part;
      const lines = part.split('\n');
      const begins = beginnings(lines);
      return lines.reduce((before, line, at) =>
        begins[at] ? `${before}\n${line}` : words.join(before.trimEnd(), line.trimStart()),
      );
    })
    .join('');
}
