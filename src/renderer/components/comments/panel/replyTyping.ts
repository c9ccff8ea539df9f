import { authorState } from '../../../state/comments/author';
import { documentState } from '../../../state/document/document';
import { selection } from '../../../state/selection';
import { typedTexts, withAnswers } from '../../../state/typing/typedTexts';
import type { Typing } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { derive } from '../../../window/slices';

/** The answers that wait in the panel. */
export const replyTyping: Typing = {
  pages: derive(
    ({ get }) => [get(typedTexts).answers, get(authorState).author],
    (answers, author) => pages => withAnswers(pages, answers, author),
  ),
  send: sendAnswers,
};

function sendAnswers(app: AppWindow) {
  const { answers } = app.get(typedTexts);
  const { pages } = app.get(documentState);
  const answered = withAnswers(pages, answers, app.get(authorState).author);
  if (answered === pages) return;
  const isWriting = !!document.activeElement?.closest('.comment-discussion');
  const selected = isWriting ? app.get(selection).comment?.annotationId : undefined;
  const comment = answered.flatMap(({ annotations }) => annotations).find(({ id }) => id === selected);
  app.doc.update(() => answered);
  app.set(typedTexts, { answers: new Map(), goesOn: comment?.replies?.at(-1)?.id });
}
