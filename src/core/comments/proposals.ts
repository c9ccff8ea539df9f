import type { PageRef } from '../document/pageRef';
import { t } from '../i18n';
import type { Annotation } from './annotation';
import { proposalsOn } from './takenComment';

/** A comment as people read it. */
export interface ReadComment {
  annotation: Annotation;
  /** What is seen of the same proposal on the page, and says nothing itself: the line through the old word. */
  parts?: readonly Annotation[];
}

type Page = Pick<PageRef, 'annotations' | 'takenComments'>;

const saysSomething = ({ contents, replies, review, marked }: Annotation) =>
  !!contents.trim() || !!replies?.length || !!review || !!marked;

/**
 * The comments of a page, where a word that another program proposes and the line through the old one are a single
 * comment.
 */
export function commentsToRead(page: Page): readonly ReadComment[] {
  const { annotations } = page;
  const proposals = proposalsOn(page);
  if (!proposals) return annotations.map(annotation => ({ annotation }));
  const read = new Map(Array.from(proposals.values()).flatMap(readProposal));
  return annotations.flatMap(comment => read.get(comment) ?? []);
}

function readProposal(members: readonly Annotation[]): [Annotation, ReadComment][] {
  const speaking = members.filter(saysSomething);
  const [first = members[0], ...others] = speaking;
  if (!first || members.length === 1) return members.map(annotation => [annotation, { annotation }]);
  const parts = members.filter(member => member !== first && !others.includes(member));
  const annotation = isReplacement(members) ? named(first) : first;
  return [
    [first, { annotation, parts }],
    ...others.map((other): [Annotation, ReadComment] => [other, { annotation: other }]),
  ];
}

const isReplacement = (members: readonly Annotation[]) =>
  ['caret', 'strikeout'].every(kind => members.some(member => member.kind === kind));

/** A comment is never changed: lists show the same as long as it stays. */
const names = new WeakMap<Annotation, Annotation>();

function named(comment: Annotation): Annotation {
  if (comment.subject?.trim()) return comment;
  const known = names.get(comment) ?? { ...comment, subject: t('Remplacement de texte') };
  names.set(comment, known);
  return known;
}

/** The comment as which this one is read. */
export function readAs(page: Page, comment: Annotation): Annotation {
  const whole = commentsToRead(page).find(({ parts }) => parts?.includes(comment));
  return page.annotations.find(({ id }) => id === whole?.annotation.id) ?? comment;
}
