import { answered } from '../../../core/comments/answered';
import type { Pages } from '../../../core/document/pageList';
import { replaceAnnotation } from '../../../core/opening/pageEdits';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';

type Texts = ReadonlyMap<string, string>;

/** What is being written beside the page. It outlives its field, which goes when its list is filtered or closed. */
export const typedTexts = defineSlice({
  /** Of comments and answers, by their ids: the document gets them as soon as their field is left. */
  changes: new Map() as Texts,
  /** Answers that have not been sent, by the id of the comment. An empty one has only been begun. */
  answers: new Map() as Texts,
  /** The answer in which the user goes on writing, once its field is there. */
  goesOn: undefined as string | undefined,
});

/** Without a text, what was typed is forgotten. */
export function setTyped(app: AppWindow, kind: 'changes' | 'answers', id: string, text?: string) {
  const texts = new Map(app.get(typedTexts)[kind]);
  if (text === undefined) texts.delete(id);
  else texts.set(id, text);
  app.set(typedTexts, { [kind]: texts });
}

/**
 * The pages with the answers that were begun; the same list without any. Whoever goes on writing finds his last space.
 */
export const withAnswers = (pages: Pages, answers: Texts, author: string): Pages =>
  [...answers].reduce((before, [id, text]) => {
    const page = before.find(({ annotations }) => annotations.some(comment => comment.id === id));
    const comment = page?.annotations.find(comment => comment.id === id);
    return page && comment && text.trim()
      ? replaceAnnotation(before, page.id, answered(comment, author, text), author)
      : before;
  }, pages);
