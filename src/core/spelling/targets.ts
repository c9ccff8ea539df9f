import type { Annotation, AnnotationKind } from '../comments/annotation';
import { annotationBounds } from '../comments/shape/bounds';
import type { PageRef } from '../document/pageRef';
import type { Rect } from '../geometry/geometry';
import { french, t } from '../i18n';
import type { TextBlock } from '../text/lines/textBlocks';

/** A text of the document that the user can correct. */
export interface SpellTarget {
  kind: 'block' | 'annotation' | 'reply' | 'object' | 'field';
  /** Of the paragraph, the comment or the object; of a field its name. */
  id: string;
  /** The page on which it is seen: a field may be on none. */
  pageId?: string | undefined;
  /** Of an answer to a comment. */
  replyId?: string;
  /** What it is, for the user. */
  label: string;
  text: string;
  /** Where it stands, in page space. */
  rect?: Rect | undefined;
  /** Of a paragraph, as JSON: a long document has thousands, and few are looked at. One of a picture has none. */
  block?: string;
}

export const blockOf = ({ block }: SpellTarget): TextBlock | undefined => block && JSON.parse(block);

const ANNOTATION_LABELS: { readonly [Kind in AnnotationKind]?: string } = {
  note: french('Note'),
  freetext: french('Zone de texte'),
  callout: french('Légende'),
};

const isFilled = ({ text }: SpellTarget) => text.trim() !== '';

/** A comment with the answers to it. What is protected can't be corrected. */
export function commentTargets(pageId: string, comment: Annotation): SpellTarget[] {
  const { id, contents, locked, replies = [] } = comment;
  if (locked) return [];
  const place = { id, pageId, rect: annotationBounds(comment) };
  const label = t(ANNOTATION_LABELS[comment.kind] ?? french('Commentaire'));
  const answers = replies.map(
    (reply): SpellTarget => ({
      ...place,
      kind: 'reply',
      replyId: reply.id,
      label: t('Réponse'),
      text: reply.contents,
    }),
  );
  return [{ ...place, kind: 'annotation', label, text: contents } as SpellTarget, ...answers].filter(isFilled);
}

export const objectTargets = ({ id: pageId, objects }: Pick<PageRef, 'id' | 'objects'>): SpellTarget[] =>
  objects
    .flatMap((object): SpellTarget[] => {
      if (object.kind !== 'text') return [];
      const { id, text, rect } = object;
      return [{ kind: 'object', id, pageId, rect, text, label: t('Texte ajouté') }];
    })
    .filter(isFilled);
