/*
 * Makes a text box out of the end of a paragraph, for a page of a given size. The looks of the
 * letters are cut to the part that is taken; the one that covers the most letters becomes the
 * style of the box, and what differs from it becomes spans. The height comes from wrapping the
 * text at the width between the margins.
 */
import { loadFaces } from '../../../../core/addedObjects/textRuns';
import type { TextBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { wrapText } from '../../../../core/advancedEditor/layout/wrapText';
import { toHalf } from '../../../../core/advancedEditor/textRules/paragraphStyles';
import type { Size } from '../../../../core/geometry/geometry';
import { plainSigns } from '../../../../core/pdfFonts/plainSigns';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { partsBeside } from '../../../../core/textStyle/textSpans';
import { SPAN_KEYS, type TextSpan, type TextStyle } from '../../../../core/textStyle/textStyle';
import { compact } from '../../../../shared/compact';
import { heaviest } from '../../../../shared/heaviest';
import { type LetterLook, looksOf } from '../../../state/typing/letterLooks';
import { familyOf } from '../letters/familyOf';

const MARGIN = 72;
const LINE = 1.2;

/**
 * The keys are put in the order of SPAN_KEYS, so equal looks give the same JSON when they are
 * weighed against each other below.
 */
function styleOf(look: LetterLook, installed: readonly string[]) {
  const all = { ...look, family: familyOf(look, installed), size: toHalf(look.size) };
  return compact(Object.fromEntries(SPAN_KEYS.map(key => [key, all[key]]))) as TextSpan['style'] &
    Pick<TextStyle, 'family' | 'size' | 'bold' | 'italic' | 'color'>;
}

/** What stands in a paragraph from a position on, as the text box of a page of this size. Nothing for spaces alone. */
export async function takenText(
  edit: TextEdit,
  block: TextBlock,
  from: number,
  page: Size,
  installed: readonly string[],
): Promise<Omit<TextBox, 'id' | 'page'> | undefined> {
  // What began the next column now begins a line.
  const whole = plainSigns(edit.text.trimEnd()).replaceAll('\u000e', '\n');
  // Spaces after the position are skipped: from 3 in "one  two", the text starts at 5.
  const start = from + (/^\s*/.exec(whole.slice(from))?.[0].length ?? 0);
  const text = whole.slice(start);
  if (!text) return undefined;

  const looks = looksOf(edit, block).flatMap(({ start: first, end, style }) => {
    // Positions now count from the start of the taken text. If that is at 5, a look from 0 to 8
    // becomes 0 to 3, and one from 0 to 4 ends before it and is dropped.
    const part = { start: Math.max(0, first - start), end: Math.min(end - start, text.length) };
    return part.end > part.start ? { ...part, style: styleOf(style, installed) } : [];
  });
  const most = heaviest(looks.map(({ start, end, style }) => [JSON.stringify(style), end - start] as const));
  const { family, size, bold, italic, color } = JSON.parse(most ?? '{}') as ReturnType<typeof styleOf>;
  const style = { family, size, bold, italic, color };
  const spans: TextSpan[] = partsBeside(style, looks);

  // The faces have to be loaded before the text is wrapped, as the line breaks depend on the
  // widths of the letters.
  await loadFaces(style, spans);
  // A page 595 wide gives a box of 451, and its text is wrapped at 447.
  const width = page.width - 2 * MARGIN;
  const lines = wrapText(text, width - 4, style).split('\n').length;
  // Two lines at size 12 take 28.8 plus 4, which is rounded up to 33.
  const height = Math.ceil(lines * size * LINE + 4);
  return { kind: 'text', x: MARGIN, y: MARGIN, width, height, text, ...style, ...(spans.length > 0 && { spans }) };
}
