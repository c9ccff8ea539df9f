// A text box or callout while its text is typed and formatted. Positions count in its whole text.
import { applyRangeStyle, type StylePatch } from '../../textStyle/textSpans';
import type { Callout, FreeText, RichTextRun } from '../annotation';
import { plainText, type RunStyle, rangesOfRuns, runStyle, runsOfRanges } from './richText';
import { changeText, fitFrame } from './textFrame';

type Written = FreeText | Callout;

/** What a part of a text can have of its own, and the whole as well. */
const SHARED_STYLES = ['bold', 'italic', 'underline', 'strike'] as const;

const runsOf = ({ runs, contents }: Written): readonly RichTextRun[] => runs ?? [{ text: contents }];

/** What the whole text has, whatever its parts have besides. */
export const wholeStyle = ({ font, text }: Written) =>
  runStyle({
    ...(font?.bold && { bold: true }),
    ...(font?.italic && { italic: true }),
    ...(text?.underline && { underline: true }),
    ...(text?.strike && { strike: true }),
  });

export function textBetween(comment: Written, start: number, end = comment.contents.length): RichTextRun[] {
  const runs = runsOf(comment);
  return rangesOfRuns(runs).flatMap((range, index) => {
    const text = runs[index]?.text.slice(Math.max(0, start - range.start), Math.max(0, end - range.start));
    return text ? { ...range.style, text } : [];
  });
}

export function replaceText<Comment extends Written>(
  comment: Comment,
  start: number,
  end: number,
  typed: readonly RichTextRun[],
): Comment {
  const runs = [...textBetween(comment, 0, start), ...typed, ...textBetween(comment, end)];
  return changeText(comment, plainText(runs), runs);
}

/** Formats a part. What the whole text had, and this part is to be without, stays with the others. */
export function formatText<Comment extends Written>(
  comment: Comment,
  start: number,
  end: number,
  change: StylePatch<RunStyle>,
): Comment {
  const { contents, font, text } = comment;
  const whole = wholeStyle(comment);
  const taken = SHARED_STYLES.filter(key => whole[key] && key in change && !change[key]);
  const off = (key: (typeof SHARED_STYLES)[number]) => taken.includes(key) && { [key]: false };
  const spread = Object.fromEntries(taken.map(key => [key, true]));
  const ranges = applyRangeStyle<RunStyle>(rangesOfRuns(runsOf(comment)), 0, contents.length, spread);
  const restyled = taken.length
    ? fitFrame({
        ...comment,
        ...(font && { font: { ...font, ...off('bold'), ...off('italic') } }),
        ...(text && { text: { ...text, ...off('underline'), ...off('strike') } }),
      })
    : comment;
  return changeText(restyled as Comment, contents, runsOfRanges(contents, applyRangeStyle(ranges, start, end, change)));
}

/** What the runs of all of a part have; at the caret, those of the letter before it. */
export function styleBetween(comment: Written, start: number, end: number): RunStyle {
  const from = start < end ? start : Math.max(0, start - 1);
  const [first = { text: '' }, ...others] = textBetween(comment, from, Math.max(end, from + 1));
  const shared = runStyle(first);
  for (const key of Object.keys(shared) as (keyof RunStyle)[]) {
    if (others.some(part => part[key] !== shared[key])) delete shared[key];
  }
  return shared;
}
