import { applyRangeStyle, type StyleRange } from '../../textStyle/textSpans';
import type { CommentFont, RichTextRun } from '../annotation';

/** How a run looks. */
export type RunStyle = Omit<RichTextRun, 'text'>;

export const runStyle = ({ bold, italic, underline, strike, script }: RunStyle): RunStyle => ({
  ...(bold && { bold }),
  ...(italic && { italic }),
  ...(underline && { underline }),
  ...(strike && { strike }),
  ...(script && { script }),
});

export const sameRunStyle = (a: RunStyle, b: RunStyle) =>
  !a.bold === !b.bold &&
  !a.italic === !b.italic &&
  !a.underline === !b.underline &&
  !a.strike === !b.strike &&
  (a.script ?? null) === (b.script ?? null);

/** Without empty runs, and without neighbours that look alike. */
export function normalizeRuns(runs: readonly RichTextRun[]): RichTextRun[] {
  const normal: RichTextRun[] = [];
  for (const run of runs) {
    const last = normal.at(-1);
    if (!run.text) continue;
    if (last && sameRunStyle(last, run)) last.text += run.text;
    else normal.push({ ...runStyle(run), text: run.text });
  }
  return normal;
}

export const hasRichStyle = (runs: readonly RichTextRun[] | null | undefined) =>
  runs?.some(run => Object.keys(runStyle(run)).length > 0) ?? false;

export const plainText = (runs: readonly RichTextRun[]) => runs.map(run => run.text).join('');

/** The runs as formatted parts of their text, which can be moved and formatted. */
export function rangesOfRuns(runs: readonly RichTextRun[]): StyleRange<RunStyle>[] {
  let end = 0;
  return runs.map(run => {
    const start = end;
    end += run.text.length;
    return { start, end, style: runStyle(run) };
  });
}

export function runsOfRanges(text: string, ranges: readonly StyleRange<RunStyle>[]): RichTextRun[] {
  const runs: RichTextRun[] = [];
  let done = 0;
  for (const { start, end, style } of applyRangeStyle(ranges, 0, text.length, {})) {
    runs.push({ text: text.slice(done, start) }, { ...style, text: text.slice(start, end) });
    done = end;
  }
  return normalizeRuns([...runs, { text: text.slice(done) }]);
}

/** The font of a run in a comment of this font. */
export const runFont = (font: CommentFont | null | undefined, run: RunStyle = {}): Required<CommentFont> => ({
  family: font?.family ?? 'helvetica',
  bold: !!(font?.bold || run.bold),
  italic: !!(font?.italic || run.italic),
});

export const runSize = (fontSize: number, { script }: RunStyle) => (script ? 0.65 * fontSize : fontSize);

/** How far above the baseline it stands, in points. */
export function runRise(fontSize: number, { script }: RunStyle): number {
  if (script === 'sup') return 0.33 * fontSize;
  return script === 'sub' ? -0.15 * fontSize : 0;
}
