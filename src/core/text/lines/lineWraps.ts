import { endsInHalf, isNumberParted } from '../hyphens/partedWords';
import { AMOUNT } from './amount';
import type { FragmentLine } from './buildLines';
import { isBlank } from './cells';
import { extentAsRead } from './linesAsRead';
import { firstWordWidth } from './lineWidth';
import { beginsAnew, endsSentence, type PageLines } from './pageLines';

/** A line of a table of contents or of a bill: dots, then a page number or an amount. */
const LEADER = new RegExp(String.raw`(?:[.…_·]\s?){4}\s*(?:\S{0,6}|[-–−+]?${AMOUNT})$`, 'u');
/**
 * Symbol fonts have their signs in the private range, and some lists have an "o" for a bullet. The dash of an amount is a
 * minus, and a year that ends a sentence is no number of an item.
 */
export const LIST_ITEM = new RegExp(
  String.raw`^\s*(?![-–—](?:\d|\s${AMOUNT}\s*$))(?:[•\-–—*▪●◦○■□◆❖❑❒◻➢➔✓✗☑☒]|[\ue000-\uf8ff]\s|o\s+(?=\p{Lu})|\d+\s|\d{1,3}(?:[°º]\)|[.)])\s|\d*[a-z][.)]\s)`,
  'u',
);

/** In font sizes. Lines of an address, a signature or a short list: each begins anew, and none is as long as those of a text. */
export const ADDRESS_WIDTH = 22;

/** For each line, whether the text of the one before it flows on there. */
export function lineWraps(lines: readonly FragmentLine[], texts: readonly string[], page: PageLines): boolean[] {
  const edges = lines.map(line => {
    const [from, to] = extentAsRead(line, (lines[0] as FragmentLine).style.u);
    return { from, to };
  });
  const from = edges.reduce((least, edge) => Math.min(least, edge.from), Infinity);
  const to = edges.reduce((most, edge) => Math.max(most, edge.to), -Infinity);
  const isAddress =
    lines.length > 1 && to - from < ADDRESS_WIDTH * (lines[0]?.style.fs ?? 0) && texts.slice(1).every(beginsAnew);
  const goesOn = texts.map((text, index) => index > 0 && !beginsAnew(text));

  /** As far as the paragraph itself tells: had the next word found its place, it would stand there. */
  const couldWrap = lines.map((line, index) => {
    const [before, textBefore = '', text = ''] = [lines[index - 1], texts[index - 1], texts[index]];
    if (!before || isBlank(textBefore) || isBlank(text)) return false;
    // A date may be parted too: "le / 3 juin", and so may "no. / 58."
    const isItem = LIST_ITEM.test(text) && (!/^\s*\d+(?:\s|[.)]\s*$)/.test(text) || endsSentence(textBefore));
    if (isItem || LEADER.test(textBefore.trimEnd())) return false;
    const end = (edges[index - 1]?.to ?? 0) + 0.3 * before.style.fs + firstWordWidth(line);
    return end > to - 0.02 * (to - from) || page.isFlush(before);
  });
  /** The first line of a paragraph, set in between two that begin together: a sentence may end where its line does. */
  const isSetIn = edges.map((edge, index) => {
    const [before, after] = [edges[index - 1], edges[index + 1]];
    if (!before || !after || goesOn[index] || !endsSentence(texts[index - 1] ?? '')) return false;
    return edge.from - before.from > 0.8 * (lines[index]?.style.fs ?? 0) && Math.abs(after.from - before.from) < 1;
  });
  // In a narrow frame, each line ends where it must, and most in the middle of a sentence.
  const inSentence = goesOn.filter((goes, index) => goes && couldWrap[index]).length;
  const isText = inSentence > 1 && goesOn.every((goes, index) => !goes || couldWrap[index]);
  const isNarrowText = isText && !texts.slice(0, -1).every(text => /[,;]\s*$/.test(text));

  return lines.map((line, index) => {
    const [before, textBefore = ''] = [lines[index - 1], texts[index - 1]];
    if (!before || !couldWrap[index]) return false;
    if (endsInHalf(textBefore) || isNumberParted(textBefore, texts[index] ?? '')) return true;
    if (isAddress || isSetIn[index]) return false;
    const tagged = page.tagged(before, line);
    if (tagged === 'apart' && !goesOn[index]) return false;
    if (page.isFlush(before)) return true;
    const isNarrow = isNarrowText && tagged !== 'apart';
    if (goesOn[index]) return isNarrow || tagged === 'together' || page.isFull(before, line);
    const isEnded = endsSentence(textBefore) && (tagged === 'perhapsApart' || inSentence === 0);
    return !isEnded && (isNarrow || page.isFull(before, line));
  });
}
