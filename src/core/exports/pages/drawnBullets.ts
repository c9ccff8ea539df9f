// Bullets that are drawn and not written, as browsers print them: their texts get the sign that others have.
import { centerOf, type Rect } from '../../geometry/geometry';
import type { DocxLine, DocxSegment, PdfWord } from './exportPage';
import type { DrawnPath } from './graphicRegions';

interface PlacedText {
  x: number;
  /** The baseline. */
  y: number;
  width: number;
  size: number;
}

const SIGN = '• ';
/** The sides of a bullet, in points. */
const [LEAST, MOST] = [1.2, 8];
/** More of them are a map or a pattern. */
const MOST_MARKS = 500;
/** Shares of the text size: the height of a bullet, the way from it to its text, and what is free before it. */
const [HEIGHT, DISTANCE, FREE] = [0.55, 2, 1];
/** It lies that far above the baseline, as the small letters do. */
const [LOW, HIGH] = [0.1, 0.5];

export function withDrawnBullets(lines: readonly DocxLine[], paths: readonly DrawnPath[]): DocxLine[] {
  const texts = lines.flatMap(line =>
    line.segments.map(segment => {
      const { x, width, y = line.y, size = line.size } = segment;
      return { x, width, y, size, segment, isTagged: !!(segment.tag ?? line.tag) };
    }),
  );
  const bullets = new Map<DocxSegment, Rect>();
  for (const [{ segment, isTagged }, bullet] of bulletsOf(texts, paths)) if (!isTagged) bullets.set(segment, bullet);
  if (!bullets.size) return [...lines];
  return lines.map(line => ({
    ...line,
    segments: line.segments.map(segment => {
      const bullet = bullets.get(segment);
      const pieces = segment.pieces?.map((piece, at) => (at ? piece : { ...piece, text: SIGN + piece.text }));
      return bullet ? { ...after(bullet, segment), ...(pieces && { pieces }) } : segment;
    }),
  }));
}

export function wordsWithDrawnBullets(words: readonly PdfWord[], paths: readonly DrawnPath[]): PdfWord[] {
  const bullets = new Map<PdfWord, Rect>();
  const texts = words.map(word => ({ x: word.x, y: word.y, width: word.width, size: word.height, word }));
  for (const [{ word }, bullet] of bulletsOf(texts, paths)) bullets.set(word, bullet);
  return words.map(word => {
    const bullet = bullets.get(word);
    return bullet ? after(bullet, word) : word;
  });
}

const after = <Text extends { text: string; x: number; width: number }>([left]: Rect, text: Text): Text => ({
  ...text,
  text: SIGN + text.text,
  x: left,
  width: text.x + text.width - left,
});

/** The texts that begin after a bullet: several lines have the same. */
function bulletsOf<Text extends PlacedText>(texts: readonly Text[], paths: readonly DrawnPath[]): [Text, Rect][] {
  const marks = paths.filter(({ rect: [x1, y1, x2, y2], filled, stroked, curved }) => {
    // A square with an outline is there to be ticked.
    const isSign = curved || (filled && !stroked);
    return isSign && [x2 - x1, y2 - y1].every(side => side >= LEAST && side <= MOST);
  });
  if (marks.length > MOST_MARKS) return [];
  const alike = new Map<string, [Text, Rect][]>();
  for (const { rect } of marks) {
    const [x1, y1, x2, y2] = rect;
    const middle = centerOf(rect)[1];
    const beside = texts.filter(({ y, size }) => middle > y + LOW * size && middle < y + HIGH * size);
    const text = beside.filter(({ x }) => x >= x2).sort((a, b) => a.x - b.x)[0];
    if (!text || text.x - x1 > DISTANCE * text.size || y2 - y1 > HEIGHT * text.size) continue;
    if (beside.some(({ x, width, size }) => x < x2 && x + width > x1 - FREE * size)) continue;
    if (paths.some(({ rect: other }) => isAround(other, rect, text.size))) continue;
    const look = [text.x - x1, x2 - x1, y2 - y1].map(Math.round).join(' ');
    alike.set(look, [...(alike.get(look) ?? []), [text, rect]]);
  }
  return [...alike.values()].filter(list => new Set(list.map(([{ y }]) => Math.round(y))).size > 1).flat();
}

/** The mark is the tick of a box or the dot of a ring. */
const isAround = ([x1, y1, x2, y2]: Rect, mark: Rect, size: number) =>
  x1 < mark[0] - 0.5 && y1 < mark[1] - 0.5 && x2 > mark[2] + 0.5 && y2 > mark[3] + 0.5 && x2 - x1 < 2 * size;
