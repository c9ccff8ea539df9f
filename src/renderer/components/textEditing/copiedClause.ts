// Copying a part of a paragraph, and what a pasted text brings along.
import { textEditing } from '../../state/typing/textEditing';
import type { Span } from '../../state/typing/typedHistory';
import type { AppWindow } from '../../window/appWindow';
import { type CopiedClause, clauseClipboard } from './clauseClipboard';
import { cut, looksOf } from './letterLooks';

/** Of the paragraph that is being typed. */
export function copyClause(app: AppWindow, [start, end]: Span) {
  const { typed } = app.get(textEditing);
  if (!typed) return;
  const { edit } = typed.history.present;
  const looks = cut(looksOf(edit, typed.block), [start, end], -start);
  const id = crypto.randomUUID();
  app.set(clauseClipboard, { clause: { id, text: edit.text.slice(start, end), looks, from: typed.pageId } });
}

/** What is pasted may come from another program. */
export function clauseWith(app: AppWindow, text: string): CopiedClause | undefined {
  const { clause } = app.get(clauseClipboard);
  // Windows ends lines in its own way.
  return clause?.text === text.replace(/\r\n?/g, '\n') ? clause : undefined;
}
