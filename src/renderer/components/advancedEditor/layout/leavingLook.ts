import { partsBeside, type StyleRange } from '../../../../core/addedObjects/textSpans';
import { DEFAULT_TEXT_STYLE, SPAN_KEYS, type TextSpan, type TextStyle } from '../../../../core/addedObjects/textStyle';
import type { LeavingLook } from '../../../../core/advancedEditor/layout/flowedPages';
import { plainSigns } from '../../../../core/pdfFonts/plainSigns';
import { cut, type LetterLook, looksOf, printedLook } from '../../textEditing/letterLooks';

const FRAME_KEYS = ['lineHeight', 'hScale'] as const;

/** As far as a text that is added to a page can look so: its letters get the standard font that is most like theirs. */
function addedLook(look: LetterLook): Partial<TextStyle> {
  const style: Partial<TextStyle> = { family: look.family ?? look.like };
  for (const key of SPAN_KEYS)
    if (key !== 'family' && look[key] !== undefined) Object.assign(style, { [key]: look[key] });
  return style;
}

export const leavingLook: LeavingLook = (block, edit, from) => {
  const base = addedLook(printedLook(block));
  const { style = {} } = edit;
  const align = style.align ?? block.align;
  const text = plainSigns(edit.text.slice(from)).replaceAll('\u000e', '\n');
  const frame = Object.fromEntries(FRAME_KEYS.flatMap(key => (style[key] === undefined ? [] : [[key, style[key]]])));
  const lineHeight = style.lineHeight ?? block.lineSpacing / block.fontSize;
  const looks: readonly StyleRange<LetterLook>[] = cut(looksOf(edit, block), [from, edit.text.length], -from);
  const spans: TextSpan[] = partsBeside(
    base,
    looks.map(({ style, ...part }) => ({ ...part, style: addedLook(style) })),
  );
  return {
    text,
    spans,
    style: {
      ...DEFAULT_TEXT_STYLE,
      ...base,
      ...frame,
      ...(lineHeight > 0.8 && { lineHeight }),
      ...(align !== 'left' && { align: align.startsWith('distribute') ? 'justify' : (align as TextStyle['align']) }),
    } as TextStyle,
  };
};
