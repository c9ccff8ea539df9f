// Footnotes that leave their page with the lines that refer to them.
import type { AddedShape } from '../../addedObjects/addedObject';
import { layoutTextObject } from '../../addedObjects/textLayout';
import type { Rect } from '../../geometry/geometry';
import { type PageGeom, toPageRect } from './boxObjects';
import {
  type ContinuedText,
  isLeavingNote,
  type LeavingLine,
  type LeavingNote,
  type LeavingText,
} from './continuation';
import { marksIn, referenceTo } from './footnotes';
import type { LeavingLook } from './leavings';
import type { LeavingParagraph } from './pageFlow';

/** A text that leaves, and where it would be seen on its page. */
export interface SeenText {
  text: LeavingText;
  area: Rect;
  /** In page space, where its paragraph stood when the editor was opened. */
  from?: Rect | undefined;
}

export const lineFrom = (line: LeavingLine, start: number): LeavingLine => ({
  ...line,
  start: line.start - start,
  end: line.end - start,
});

export const partOf = ({ text, style, spans }: ReturnType<LeavingLook>, from: number, to = text.length) => ({
  text: text.slice(from, to),
  style,
  spans: spans.flatMap(span =>
    span.end > from && span.start < to
      ? { ...span, start: Math.max(0, span.start - from), end: Math.min(span.end, to) - from }
      : [],
  ),
});

export interface SeenNote extends SeenText {
  text: LeavingNote;
}

/** Each footnote is a text of its own. `look` is that of the text from `start` on. */
export function partsOfNotes(
  { area, parts }: NonNullable<LeavingParagraph['notes']>,
  { look, lines, start }: { look: ReturnType<LeavingLook>; lines: readonly LeavingLine[]; start: number },
): SeenNote[] {
  return parts.flatMap(({ mark, from, to, height }): SeenNote[] => {
    const own = lines.slice(from, to);
    const [begin, end] = [own[0], own.at(-1)];
    if (!begin || !end) return [];
    const text = partOf(look, begin.start - start, end.end - start);
    const placed = withIndent(
      own.map(line => lineFrom(line, begin.start)),
      text,
    );
    const left = Math.min(...own.map(line => line.left));
    const width = Math.max(...own.map(line => line.left + line.width)) - left;
    return [
      {
        text: { ...text, mark, lines: placed, width, height, area },
        area: [left, begin.top, left + width, end.bottom],
      },
    ];
  });
}

/** In points: a space between words is no wider. */
const WIDE = 3;

/** The text of a note stands apart from its mark: at the same place in all lines, else where its width tells. */
function withIndent(lines: readonly LeavingLine[], look: ReturnType<LeavingLook>): LeavingLine[] {
  const [first, second] = lines as [LeavingLine, LeavingLine?];
  const [mark] = /^\S+\s+/.exec(look.text.slice(first.start, first.end)) ?? [];
  if (!mark || first.itemIndent !== undefined) return [...lines];
  function widthOf(end: number) {
    const { text, style, spans } = partOf(look, 0, end);
    return layoutTextObject(text, style, spans).lines[0]?.width ?? 0;
  }
  const natural = widthOf(mark.length);
  const indent = second ? second.left - first.left : natural + first.width - widthOf(first.end);
  return indent > natural + WIDE ? [{ ...first, itemIndent: indent }, ...lines.slice(1)] : [...lines];
}

/** The texts with the notes to which their lines refer. One whose mark can't be found goes with the note before it. */
export function withNotes(texts: readonly SeenText[], notes: readonly SeenNote[]): SeenText[] {
  const lines = texts.flatMap(({ text }) => text.lines);
  const referring = texts.flatMap(({ text }) =>
    marksIn(text).map(mark => ({ ...mark, line: text.lines.findLast(({ start }) => start <= mark.at) })),
  );
  const own = new Map<LeavingLine | undefined, LeavingNote[]>();
  let [line] = lines;
  for (const { text } of notes) {
    line = referenceTo(text.mark, referring)?.line ?? line;
    own.set(line, [...(own.get(line) ?? []), text]);
  }
  return texts.map(({ text, area }) => {
    if (!text.lines.some(line => own.has(line))) return { text, area };
    const withOwn = text.lines.map(line => ({ ...line, ...(own.has(line) && { notes: own.get(line) ?? [] }) }));
    return { text: { ...text, lines: withOwn }, area };
  });
}

/** Above the first of the footnotes that have come to a page. */
export function ruleOver(texts: readonly ContinuedText[], geom: PageGeom, id: string): AddedShape[] {
  const first = texts.find(({ of }) => isLeavingNote(of));
  const rule = first && isLeavingNote(first.of) && first.of.area.rule;
  if (!rule) return [];
  const { left, width, above, height, color: fill } = rule;
  const rect = toPageRect(geom, left, (first.lines[0]?.top ?? 0) + first.down - above, width, height);
  return [{ kind: 'shape', shape: 'rectangle', id, rect, rotation: geom.rotation, width: 0, fill, opacity: 1 }];
}
