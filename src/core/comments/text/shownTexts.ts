import type { PageRef } from '../../document/pageRef';
import type { Annotation, CommentFont } from '../annotation';
import { runFont } from './richText';

type Commented = Pick<PageRef, 'annotations' | 'takenComments'>;

interface ShownText {
  text: string;
  font: Required<CommentFont>;
}

/** What new and changed comments show as text. An annotation that stays has its own fonts. */
export function shownTexts(pages: readonly Commented[]): ShownText[] {
  const changed = pages.flatMap(({ annotations, takenComments = [] }) => {
    const read = new Set(takenComments.map(taken => taken.read));
    return annotations.filter(comment => !read.has(comment));
  });
  return changed.flatMap(textsOf);
}

function textsOf(comment: Annotation): ShownText[] {
  if (comment.kind === 'stamp' && !comment.image) {
    const { label, sublabel = '' } = comment;
    return [
      { text: label, font: runFont(null, { bold: true }) },
      { text: sublabel, font: runFont(null) },
    ];
  }
  if (comment.kind !== 'freetext' && comment.kind !== 'callout') return [];
  const { font, contents, runs = [{ text: contents }] } = comment;
  return runs.map(run => ({ text: run.text, font: runFont(font, run) }));
}
