import { lettersOf } from './fontPieces';

/** Numbers that were rounded in a file must not break a line. */
const TOLERANCE = 0.001;

/** Lines end at line feeds, and before a word that would go beyond the width. A word that is wider is cut. */
export function breakLines(text: string, width: number, widthOf: (text: string) => number): string[] {
  return text.split('\n').flatMap(paragraph => {
    const lines: string[] = [];
    let [line, used] = ['', 0];
    const add = (part: string, isSpace: boolean) => {
      const partWidth = widthOf(part);
      if (line && !isSpace && used + partWidth > width + TOLERANCE) {
        lines.push(line.trimEnd());
        [line, used] = ['', 0];
      }
      line += part;
      used += partWidth;
    };
    for (const word of paragraph.match(/[ \t]+|[^ \t]+/g) ?? []) {
      const isWide = widthOf(word) > width + TOLERANCE;
      for (const part of isWide ? lettersOf(word) : [word]) add(part, !part.trim());
    }
    return [...lines, line.trimEnd()];
  });
}
