/*
 * Applies built-in and personal styles to whole paragraphs. Both kinds rebuild the edit in the
 * same way: formatting of single letters is dropped, settings of the paragraph are kept, and what
 * the style asks for is laid over them. A mark with the name of the style is stored beside the
 * edit, so that the paragraph can later be found by it. A personal style may end with an
 * alignment, which needs the room on the page.
 */
import type { CustomStyle } from '../../../../core/advancedEditor/textRules/customStyles';
import { type ParagraphStyle, toHalf } from '../../../../core/advancedEditor/textRules/paragraphStyles';
import { fontFamilyName } from '../../../../core/pdfFonts/fontNames';
import type { EditStyle, TextEdit } from '../../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { compact } from '../../../../shared/compact';
import { makeEdit } from '../../../pdf/editing/pageEditing';
import { advancedPrefs } from '../../../state/advancedEditor/advancedPrefs';
import { printedLooks } from '../../../state/typing/letterLooks';
import type { AppWindow } from '../../../window/appWindow';
import { aligned, alignRoom } from './alignParagraph';
import { presentParagraph } from './presentParagraph';
import { rewriteParagraph } from './setParagraph';

/** A style says how the letters look; of these it changes only what it names. */
const OF_THE_PARAGRAPH: readonly (keyof EditStyle)[] = [
  'align',
  'lineHeight',
  'indent',
  'rightIndent',
  'firstIndent',
  'tabInterval',
  'columns',
  'columnGap',
  'spaceBefore',
  'spaceAfter',
  'pushed',
  'border',
  'shading',
  'hScale',
];

/**
 * Numbers may differ by less than 0.05, so 11.97 and 12 are alike. Other values are compared as
 * text, by which a missing flag equals false and colours are compared part by part.
 */
const isAlike = (a: unknown, b: unknown) =>
  typeof a === 'number' && typeof b === 'number' ? Math.abs(a - b) < 0.05 : String(a ?? false) === String(b ?? false);

/** Makes all letters look like most of them, but for what is `wanted`. What is printed so already is left alone. */
function evenLook(block: TextBlock, wanted: EditStyle): EditStyle {
  const looks = printedLooks(block).map(({ style }) => style);
  const { bold, italic, color, fontSize: size, fontName } = block;
  // The block's own values come first and the wanted ones override them.
  const even: EditStyle = { bold, italic, ...(color && { color }), size, ...wanted };
  // Keeps a value only if some stretch of letters is printed otherwise. In a plain paragraph with
  // one bold word, bold: false is kept to even it out, while a size shared by all letters is left
  // out.
  const changed = Object.entries(even).filter(([key, value]) =>
    looks.some(look => !isAlike(Reflect.get(look, key), value)),
  );
  const family = fontFamilyName(fontName);
  // A family wanted by the style settles the font already. Otherwise differing printed families
  // are brought to that of the block.
  const isMixed = !wanted.family && looks.some(({ baseFont }) => fontFamilyName(baseFont) !== family);
  return { ...(isMixed && { fontName: family }), ...Object.fromEntries(changed) };
}

/** With nothing left of how its letters were formatted. */
function dressed(edit: TextEdit, block: TextBlock, letters: EditStyle, paragraph: EditStyle): TextEdit {
  // Picks the paragraph settings out of the old style, so its letter settings fall away.
  const kept = Object.fromEntries(OF_THE_PARAGRAPH.map(key => [key, edit.style?.[key]]));
  // Later spreads win. A key given as undefined in the last one therefore clears the kept setting,
  // while a key left out lets it stand.
  const style = compact({ ...kept, ...evenLook(block, letters), ...paragraph });
  // An empty style is stored as undefined, so the edit does not carry a style that says nothing.
  return makeEdit(block, edit, { charStyles: undefined, style: Object.keys(style).length ? style : undefined });
}

/**
 * The letters of each built-in style, from the printed size. For text of 12 points a title asks
 * for 19.2 and a subtitle for 15, before toHalf. Since the size is that of the block and not of
 * the edit, applying a title twice does not enlarge it twice.
 */
const LETTERS: Readonly<Record<ParagraphStyle, (size: number) => EditStyle>> = {
  normal: () => ({}),
  title: size => ({ size: toHalf(1.6 * size), bold: true }),
  subtitle: size => ({ size: toHalf(1.25 * size), bold: true }),
  quote: () => ({ italic: true }),
};

/**
 * Only a quote sets an indent, 24. The other styles clear it, which also undoes an earlier quote,
 * and the line height is cleared by all four. Other entries of the mark are carried over.
 */
export const applyStyle = (app: AppWindow, style: ParagraphStyle) =>
  rewriteParagraph(
    app,
    (edit, block) =>
      dressed(edit, block, LETTERS[style](block.fontSize), {
        indent: style === 'quote' ? 24 : undefined,
        lineHeight: undefined,
      }),
    { mark: { ...app.get(presentParagraph)?.mark, style } },
  );

/**
 * The prefix keeps marks of personal styles apart from the built-in names, and the id lets a style
 * be renamed without losing its paragraphs.
 */
export const markOf = ({ id }: Pick<CustomStyle, 'id'>) => `custom:${id}`;

/** The paragraph as the user's own style wants it. */
export function inCustomStyle(app: AppWindow, pageId: string, edit: TextEdit, block: TextBlock, style: CustomStyle) {
  const { family, size, bold, italic, underline, color, align, indent, lineHeight, firstIndent } = style;
  // Indents, spaces and line height that the style lacks are cleared in the paragraph, but its tab
  // interval and columns, which are not named here, stay.
  const styled = dressed(edit, block, compact({ family, size, bold, italic, underline, color }) as EditStyle, {
    indent: indent || undefined,
    rightIndent: style.rightIndent || undefined,
    firstIndent,
    spaceBefore: style.spaceBefore || undefined,
    spaceAfter: style.spaceAfter || undefined,
    lineHeight,
  });
  // Done last, because it works on the edit with the new style. Without an alignment in the style,
  // the paragraph keeps its own.
  return align ? aligned(styled, block, align, alignRoom(app, pageId, block)) : styled;
}

export function applyCustom(app: AppWindow, id: string) {
  const style = app.get(advancedPrefs).styles.find(style => style.id === id);
  // The id may no longer be in the list, and then nothing is changed.
  if (!style) return;
  const { pageId = '', mark } = app.get(presentParagraph) ?? {};
  rewriteParagraph(app, (edit, block) => inCustomStyle(app, pageId, edit, block, style), {
    mark: { ...mark, style: markOf(style) },
  });
}
