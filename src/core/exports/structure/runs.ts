import type { DocxLine, DocxSegment, HexColor } from '../pages/exportPage';
import type { BodyLine, BodySegment } from './decorateLines';
import type { StyledRun } from './exportStructure';

/** On white paper, nobody would see it. */
export const isPale = (color: HexColor) => /^(?:[EF].){3}$/i.test(color);

export function segmentRuns(line: DocxLine, segment: DocxSegment): StyledRun[] {
  const shade = (segment as BodySegment).shade ?? (line as BodyLine).shade;
  return (segment.pieces?.length ? segment.pieces : [{ text: segment.text }]).map((piece): StyledRun => {
    const {
      text,
      font = line.font,
      color = line.color,
      bold = line.bold,
      italic = line.italic,
    } = {
      font: undefined,
      color: undefined,
      bold: undefined,
      italic: undefined,
      ...piece,
    };
    return {
      text,
      ...(font && { font }),
      ...(bold && { bold }),
      ...(italic && { italic }),
      ...(color && (shade || !isPale(color)) && { color }),
    };
  });
}

export function lineRuns(line: DocxLine): StyledRun[] {
  const runs: StyledRun[] = [];
  for (const segment of line.segments) {
    appendText(runs, ' ');
    runs.push(...segmentRuns(line, segment));
  }
  return runs;
}

/** The text of a following line. A word that was parted at the end of the line is whole again. */
export function joinRuns(runs: StyledRun[], next: readonly StyledRun[]): void {
  const last = runs.at(-1);
  if (last && /\p{L}[-\u00ad\u2010]$/u.test(last.text) && /^\p{Ll}/u.test(next[0]?.text ?? '')) {
    runs[runs.length - 1] = { ...last, text: last.text.slice(0, -1) };
  } else if (!last || !/[-\u2010]$/.test(last.text) || /\s[-\u2010]$/.test(last.text)) {
    appendText(runs, ' ');
  }
  runs.push(...next);
}

function appendText(runs: StyledRun[], text: string) {
  const last = runs.at(-1);
  if (last) runs[runs.length - 1] = { ...last, text: last.text + text };
}
