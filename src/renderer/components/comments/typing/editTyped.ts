// What can be done with the text that is being typed on a page. The document knows nothing of it yet.

import { type Callout, type FreeText, isWritten, type RichTextRun } from '../../../../core/comments/annotation';
import { plainText, type RunStyle, runStyle } from '../../../../core/comments/text/richText';
import { changeText, keepOnPage } from '../../../../core/comments/text/textFrame';
import { formatText, replaceText, styleBetween, wholeStyle } from '../../../../core/comments/text/typedText';
import { push, type redo, type undo } from '../../../../core/document/history';
import type { StylePatch } from '../../../../core/textStyle/textSpans';
import { viewOfPage } from '../../../state/comments/comments';
import { type TypedState, type TypedText, typing } from '../../../state/typing/commentTyping';
import type { Span } from '../../../state/typing/typedHistory';
import type { AppWindow } from '../../../window/appWindow';
import { typingStep } from '../../kit/typedBox/typingStep';

type Written = FreeText | Callout;
export type TypedOnPage = TypedText<Written>;

/** The text of a comment on the page; nothing for a note, which is plain text. */
export const onPage = (typed: TypedText | null) =>
  typed && isWritten(typed.history.present.comment) ? (typed as TypedOnPage) : undefined;

function change(
  app: AppWindow,
  edit: (present: TypedState<Written>) => Partial<TypedState<Written>>,
  { goesOn = false, ...rest }: Pick<TypedText, 'made' | 'style'> & { goesOn?: boolean } = {},
) {
  const typed = onPage(app.get(typing).typed);
  if (!typed) return;
  const { history } = typed;
  const edited = { ...history.present, ...edit(history.present) };
  const present = { ...edited, comment: keepOnPage(edited.comment, viewOfPage(app, typed.editor.pageId)) };
  const next = goesOn ? { ...history, present, future: [] } : push(history, present);
  app.set(typing, { typed: { ...typed, made: undefined, style: undefined, ...rest, history: next } });
}

/** Puts a text in the place of another, and the caret after it. What is typed goes on in the style of its place. */
export function typeText(app: AppWindow, [start, end]: Span, text: string | readonly RichTextRun[]) {
  const typed = onPage(app.get(typing).typed);
  if (!typed) return;
  const { comment } = typed.history.present;
  const style = typed.style ?? styleBetween(comment, start, end);
  const runs = typeof text === 'string' ? [{ ...style, text }] : text;
  const added = plainText(runs);
  const caret = start + added.length;
  const step = typingStep(typed.made, comment.contents, [start, end], added);
  change(app, () => ({ comment: replaceText(comment, start, end, runs), selected: [caret, caret] }), step);
}

/** The selected part alone; at the caret, what is typed next. */
export function formatTyped(app: AppWindow, patch: StylePatch<RunStyle>) {
  const typed = onPage(app.get(typing).typed);
  if (!typed) return;
  const [start, end] = typed.history.present.selected;
  const comment = formatText(typed.history.present.comment, start, end, patch);
  const next = { ...(typed.style ?? styleBetween(comment, start, end)), ...patch } as RunStyle;
  change(app, () => ({ comment }), { style: start === end ? runStyle(next) : undefined });
}

/** How the selection looks. */
export const typedFormat = ({ history: { present }, style }: TypedOnPage): RunStyle => ({
  ...(style ?? styleBetween(present.comment, ...present.selected)),
  ...wholeStyle(present.comment),
});

/** Takes a format away where all of the selection has it. */
export function toggleTyped(app: AppWindow, format: RunStyle) {
  const typed = onPage(app.get(typing).typed);
  const shown = typed && typedFormat(typed);
  const isOn = shown && Object.entries(format).every(([key, value]) => Reflect.get(shown, key) === value);
  formatTyped(app, isOn ? Object.fromEntries(Object.keys(format).map(key => [key, undefined])) : format);
}

/** The look of the whole, in which the parts of a text cannot differ. */
export const restyleTyped = (app: AppWindow, restyle: (comment: Written) => Written) =>
  change(app, ({ comment }) => ({ comment: restyle(comment) }));

export function selectTyped(app: AppWindow, selected: Span) {
  const { typed } = app.get(typing);
  if (!typed || String(typed.history.present.selected) === String(selected)) return;
  const history = { ...typed.history, present: { ...typed.history.present, selected } };
  app.set(typing, { typed: { ...typed, history, style: undefined, made: undefined } });
}

export function stepBack(app: AppWindow, step: typeof undo | typeof redo) {
  const { typed } = app.get(typing);
  if (typed) app.set(typing, { typed: { ...typed, history: step(typed.history), style: undefined, made: undefined } });
}

/** The field of a note has the browser's own undo. */
export function writeNote(app: AppWindow, contents: string, selected: Span) {
  const { typed } = app.get(typing);
  if (!typed) return;
  const comment = changeText(typed.history.present.comment, contents);
  app.set(typing, { typed: { ...typed, history: { ...typed.history, present: { comment, selected } } } });
}
