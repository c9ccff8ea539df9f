import { textWidth } from '../../addedObjects/textRuns';
import type { TextStyle } from '../../addedObjects/textStyle';

/**
 * Breaks a text into lines that are no wider, in points. A word that is too long has a line to itself. Every letter keeps
 * its place: a line feed stands where a space was.
 */
export function wrapText(
  text: string,
  width: number,
  style: TextStyle,
  measure = (line: string) => textWidth(line, style),
): string {
  if (width <= 0) return text;
  return text
    .split('\n')
    .map(paragraph => {
      const lines: string[] = [];
      let line = '';
      for (const token of paragraph.match(/\s+|\S+/g) ?? []) {
        if (!line || measure((line + token).trimEnd()) <= width) line += token;
        else {
          lines.push(line.trimEnd());
          line = token.trim();
        }
      }
      return [...lines, line.trimEnd()].join('\n');
    })
    .join('\n');
}
