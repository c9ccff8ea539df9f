import { useLayoutEffect } from 'react';
import { commentsUi } from '../../../state/comments/comments';
import { typing } from '../../../state/typing/commentTyping';
import { useAppWindow, useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { onPage } from './editTyped';
import { NoteField } from './NoteField';
import { openAsked } from './openTyping';
import { TextBox } from './TextBox';

/** The field of the text that is being typed, on its page. */
export function TypingPart(frame: PageFrame) {
  const app = useAppWindow();
  const { page } = frame;
  const editor = useSlice(commentsUi, ui => (ui.editor?.pageId === page.id ? ui.editor : null));
  const request = useSlice(commentsUi, ui => (ui.editRequest?.pageId === page.id ? ui.editRequest : null));
  const typed = useSlice(typing, ({ typed }) => (typed?.editor === editor ? typed : null));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a comment that is asked for may come with the page
  useLayoutEffect(() => openAsked(app, page.id), [app, editor, request, page]);
  if (!typed || !editor) return null;

  const written = editor.target === 'freetext' ? onPage(typed) : undefined;
  const { id } = typed.history.present.comment;
  return written ? (
    <TextBox key={id} frame={frame} typed={written} />
  ) : (
    <NoteField key={id} frame={frame} typed={typed} />
  );
}
