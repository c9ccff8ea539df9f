// Copying a part of a paragraph, and what a pasted text brings along.
import type { AddedText } from '../../../core/addedObjects/addedObject';
import type { EditStyle } from '../../../core/text/edits/textEdit';
import { applyRangeStyle } from '../../../core/textStyle/textSpans';
import { SPAN_KEYS, type TextSpan } from '../../../core/textStyle/textStyle';
import type { AppWindow } from '../../window/appWindow';
import { type CopiedClause, clauseClipboard } from './clauseClipboard';
import { cut, type LetterLook, type LetterLooks, looksOf, type PastedLooks, withScript } from './letterLooks';
import { textEditing } from './textEditing';
import type { Span } from './typedHistory';

/** Of the paragraph that is being typed. */
export function copyClause(app: AppWindow, [start, end]: Span) {
  const { typed } = app.get(textEditing);
  if (!typed) return;
  const { edit } = typed.history.present;
  const looks = cut(looksOf(edit, typed.block), [start, end], -start);
  const id = crypto.randomUUID();
  app.set(clauseClipboard, { clause: { id, text: edit.text.slice(start, end), looks, from: typed.pageId } });
}

/** Of an added text. */
export function copyAdded(
  app: AppWindow,
  { text, style, spans = [] }: Pick<AddedText, 'text' | 'style' | 'spans'>,
  [start, end]: Span,
) {
  const plain: LetterLooks = [
    { start: 0, end: text.length, style: { ...style, baseFont: '', fontKey: '', like: 'helvetica' } },
  ];
  const all = spans.reduce((looks, span) => applyRangeStyle(looks, span.start, span.end, span.style), plain);
  const looks = cut(all, [start, end], -start);
  app.set(clauseClipboard, { clause: { id: crypto.randomUUID(), text: text.slice(start, end), looks, isAdded: true } });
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
  return clause?.text === text.replace(/\r\n?/g, '\n') ? clause : undefined;
}
