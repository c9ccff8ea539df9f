import { loadFaces } from '../../../../core/addedObjects/textRuns';
import { isContinued } from '../../../../core/advancedEditor/layout/continuation';
import type { LeavingLook } from '../../../../core/advancedEditor/layout/leavings';
import type { LeavingParagraph } from '../../../../core/advancedEditor/layout/pageFlow';
import type { PageRef } from '../../../../core/document/pageRef';
import { plainSigns } from '../../../../core/pdfFonts/plainSigns';
import { editOf, makeEdit } from '../../../../core/text/edits/makeEdit';
import { partsBeside, type StyleRange } from '../../../../core/textStyle/textSpans';
import { DEFAULT_TEXT_STYLE, SPAN_KEYS, type TextSpan, type TextStyle } from '../../../../core/textStyle/textStyle';
import { cut, type LetterLook, looksOf, printedLook, withScript } from '../../../state/typing/letterLooks';
import { listFonts, textStyles } from '../../../state/typing/textStyles';
import type { AppWindow } from '../../../window/appWindow';
import { familyOf } from '../letters/familyOf';

const FRAME_KEYS = ['lineHeight', 'hScale'] as const;

/** As far as a text that is added to a page can look so. */
function addedLook(printed: LetterLook, installed: readonly string[]): Partial<TextStyle> {
  const look = withScript(printed);
  const style: Partial<TextStyle> = { family: familyOf(look, installed) };
  for (const key of SPAN_KEYS)
    if (key !== 'family' && look[key] !== undefined) Object.assign(style, { [key]: look[key] });
  return style;
}

/** With the families of this computer, of which `loadLeavingFaces` has loaded those that it names. */
export const leavingLook =
  (installed: readonly string[]): LeavingLook =>
  (block, edit, from) => {
    const base = addedLook(printedLook(block), installed);
    const { style = {} } = edit;
    const align = style.align ?? block.align;
    const text = plainSigns(edit.text.slice(from)).replaceAll('\u000e', '\n');
    const frame = Object.fromEntries(FRAME_KEYS.flatMap(key => (style[key] === undefined ? [] : [[key, style[key]]])));
    const lineHeight = style.lineHeight ?? block.lineSpacing / block.fontSize;
    const looks: readonly StyleRange<LetterLook>[] = cut(looksOf(edit, block), [from, edit.text.length], -from);
    const spans: TextSpan[] = partsBeside(
      base,
      looks.map(({ style, ...part }) => ({ ...part, style: addedLook(style, installed) })),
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

/** Without them, the lines on further pages would break elsewhere. */
export async function loadLeavingFaces(
  app: AppWindow,
  page: PageRef,
  leaving: readonly Pick<LeavingParagraph, 'block'>[],
) {
  if (!leaving.length) return;
  await listFonts(app);
  const lookOf = leavingLook(app.get(textStyles).installed);
  await Promise.all(
    leaving.map(({ block }) => {
      // What has come from another page has its faces already.
      if (isContinued({ kind: 'text', id: block.key })) return undefined;
      const { style, spans } = lookOf(block, makeEdit(block, editOf(page, block), {}), 0);
      return loadFaces(style, spans);
    }),
  );
}
