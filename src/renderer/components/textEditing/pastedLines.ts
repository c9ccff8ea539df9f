// Text that is copied from a page has its lines. Those that only the layout has parted are joined again.
import { PartedWords } from '../../../core/text/hyphens/partedWords';
import { markOf } from '../../../core/text/lines/listItems';
import { beginsAnew, endsSentence } from '../../../core/text/lines/pageLines';

/** In letters. The lines of a text are longer, and few of them begin with a capital or a figure. */
const ADDRESS_LINE = 60;
const isAddress = (lines: readonly string[]) =>
  lines.slice(1).every(beginsAnew) && lines.every(({ length }) => length <= ADDRESS_LINE);

/** In letters: lines of a page are longer, or have sentences, but for those of lists and of the cells of a column. */
const [LIST_LINE, FEWEST_ITEMS] = [30, 3];
const isList = (lines: readonly string[]) =>
  lines.length >= FEWEST_ITEMS && lines.every(line => line.length < LIST_LINE && !/[.!?](?:\s|$)/.test(line));

/** As mails repeat what they answer. */
const isQuoted = (line: string) => /^\s*>/.test(line);

/** In letters: only wide pages and small print have longer lines. Those of a word processor are whole paragraphs. */
const PAGE_LINE = 130;
/**
 * Of the longest line: where the next word would have gone no farther, the line was ended by its author. Where many end
 * as early within a sentence, all were, as in a list.
 */
const [FULL_LINE, SHORT_LINE] = [0.9, 0.7];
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
  const longest = Math.max(...lines.map(widthOf));
  const hasRoom = (line: string, at: number, share: number) =>
    widthOf(`${before(at).trim()} ${/\S+/.exec(line)?.[0] ?? ''}`) < share * longest;
  const isItem = (line: string, at: number) =>
    at > 0 && !beginsAnew(line) && !endsSentence(before(at)) && hasRoom(line, at, SHORT_LINE);
  const items = lines.filter(isItem).length;
  const areItems = isList(lines) || (items > 1 && 2 * items >= lines.length - 1);
  if (isAddress(lines) || areItems || lines.some(isQuoted) || areWords || (!isPage && !goesOn) || lines.every(isWhole))
    return lines.map(() => true);

  return lines.map((line, at) => {
    if (!at || line.includes('\t') || before(at).includes('\t')) return true;
    const hadRoom = hasRoom(line, at, FULL_LINE);
    if (markOf(line.trim())) return hadRoom || /[.,:;!?…]\s*$/.test(before(at));
    if (!beginsAnew(line)) return hadRoom && /[:;]\s*$/.test(before(at));
    // What is selected can begin in the middle of its line.
    const isPart = at === 1 && /^\s*\p{Ll}/u.test(before(at)) && !endsSentence(before(at));
    return hadRoom && !isPart;
  });
}

/** Paragraphs, headings, items of lists and the lines of an address stay apart, also from the text around. */
export function joinLines(text: string): string {
  const parts = text.split(/(^\s*\n|\n(?:[^\S\n]*\n)+|\n\s*$)/);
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
