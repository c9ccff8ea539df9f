import { layoutTextObject } from '../../addedObjects/textLayout';
import { textWidth } from '../../addedObjects/textRuns';
import type { TextSpan, TextStyle } from '../../textStyle/textStyle';

/** The lines of one paragraph that are no wider than so many points, each with the white space at its end. */
function linesOf(paragraph: string, width: number, measure: (line: string, from: number) => number) {
  const lines: string[] = [];
  let [line, from] = ['', 0];
  for (const token of paragraph.match(/\s+|\S+/g) ?? []) {
    const fits = !line || !token.trim() || measure((line + token).trimEnd(), from) <= width;
    if (!fits) {
      lines.push(line);
      from += line.length;
      line = '';
    }
    line += token;
  }
  return [...lines, line];
}

/** Breaks a text into lines that are no wider, in points. A word that is too long has a line to itself. */
export function wrapText(
  text: string,
  width: number,
  style: TextStyle,
  measure = (line: string) => textWidth(line, style),
): string {
  if (width <= 0) return text;
  const wrapped = (paragraph: string) => linesOf(paragraph, width, measure).map(line => line.trimEnd());
  return text.split('\n').flatMap(wrapped).join('\n');
}

/** Of a line that begins there in its text, as it is drawn. */
export function lineWidth(line: string, from: number, style: TextStyle, spans: readonly TextSpan[]): number {
  if (!spans.length) return textWidth(line, style);
  const end = from + line.length;
  const shifted = spans.flatMap(span =>
    span.end > from && span.start < end ? { ...span, start: span.start - from, end: span.end - from } : [],
  );
  return layoutTextObject(line, style, shifted).lines[0]?.width ?? 0;
}

/** Wraps a text so that every letter keeps its place in it: a line feed stands where white space was. */
export function breakText(text: string, width: number, style: TextStyle, spans: readonly TextSpan[] = []): string {
  if (width <= 0) return text;
  let start = 0;
  const broken = text.split('\n').map(paragraph => {
    const before = start;
    start += paragraph.length + 1;
    const measure = (line: string, from: number) => lineWidth(line, before + from, style, spans);
    const lines = linesOf(paragraph, width, measure);
    return lines.map((line, at) => (at < lines.length - 1 ? `${line.slice(0, -1)}\n` : line)).join('');
  });
  return broken.join('\n');
}
