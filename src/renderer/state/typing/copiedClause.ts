// Copying a part of a paragraph, and what a pasted text brings along.
import type { AddedText } from '../../../core/addedObjects/addedObject';
import type { EditStyle } from '../../../core/text/edits/textEdit';
import { raisedBeside } from '../../../core/text/raisedDigits';
import { applyRangeStyle } from '../../../core/textStyle/textSpans';
import { SPAN_KEYS, type TextSpan } from '../../../core/textStyle/textStyle';
import type { AppWindow } from '../../window/appWindow';
import { type CopiedClause, clauseClipboard } from './clauseClipboard';
import { cut, isRaised, type LetterLook, type LetterLooks, looksOf, type PastedLooks, withScript } from './letterLooks';
import { textEditing } from './textEditing';
import type { Span } from './typedHistory';

/** For other programs: raised numbers beside an amount have signs of their own, or they would make another one of it. */
const plainText = ({ text, looks }: Pick<CopiedClause, 'text' | 'looks'>) =>
  looks.reduce((plain, { start, end, style }) => {
    const [before, part, after] = [plain.slice(0, start), plain.slice(start, end), plain.slice(end)];
    return isRaised(style) ? before + raisedBeside(part, before, after) + after : plain;
  }, text);

function copy(app: AppWindow, copied: Omit<CopiedClause, 'id'>) {
  app.set(clauseClipboard, { clause: { id: crypto.randomUUID(), ...copied } });
  return plainText(copied);
}

/** Of the paragraph that is being typed. Answers what the clipboard of the system gets. */
export function copyClause(app: AppWindow, [start, end]: Span): string {
  const { typed } = app.get(textEditing);
  if (!typed) return '';
  const { edit } = typed.history.present;
  const looks = cut(looksOf(edit, typed.block), [start, end], -start);
  return copy(app, { text: edit.text.slice(start, end), looks, from: typed.pageId });
}

/** Of an added text, likewise. */
export function copyAdded(
  app: AppWindow,
  { text, style, spans = [] }: Pick<AddedText, 'text' | 'style' | 'spans'>,
  [start, end]: Span,
): string {
  const plain: LetterLooks = [
    { start: 0, end: text.length, style: { ...style, baseFont: '', fontKey: '', like: 'helvetica' } },
  ];
  const all = spans.reduce((looks, span) => applyRangeStyle(looks, span.start, span.end, span.style), plain);
  const looks = cut(all, [start, end], -start);
  return copy(app, { text: text.slice(start, end), looks, isAdded: true });
}

/** What letters of a paragraph keep in an added text, and the other way round. Font and size are those of their new place. */
const FORMATS = [
  'bold',
  'italic',
  'underline',
  'underlineStyle',
  'strike',
  'script',
  'outline',
  'outlineColor',
] as const;

function formatsOf(printed: LetterLook): EditStyle {
  const look = withScript(printed);
  const isColored = look.color?.some(part => part > 0);
  return Object.fromEntries(
    [...FORMATS, ...(isColored ? ['color' as const] : [])].flatMap(key => (look[key] ? [[key, look[key]]] : [])),
  );
}

/** As they look in a paragraph. */
export const looksInParagraph = ({ looks, isAdded }: CopiedClause): PastedLooks =>
  isAdded ? looks.map(({ style, ...part }) => ({ ...part, style: formatsOf(style) })) : looks;

/** As they look in an added text. */
export const looksInAdded = ({ looks, isAdded }: CopiedClause): TextSpan[] =>
  looks.map(({ style, ...part }) => ({
    ...part,
    style: isAdded ? Object.fromEntries(SPAN_KEYS.map(key => [key, style[key]])) : formatsOf(style),
  }));

/** What is pasted may come from another program. */
export function clauseWith(app: AppWindow, text: string): CopiedClause | undefined {
  const { clause } = app.get(clauseClipboard);
  // Windows ends lines in its own way.
  return clause && plainText(clause) === text.replace(/\r\n?/g, '\n') ? clause : undefined;
}
