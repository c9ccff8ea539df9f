import { groupBy } from '../../shared/groupBy';
import type { PageRef } from '../document/pageRef';
import { t } from '../i18n';
import type { Annotation } from './annotation';

/** A comment as people read it. */
export interface ReadComment {
  annotation: Annotation;
  /** What is seen of the same proposal on the page, and says nothing itself: the line through the old word. */
  parts?: readonly Annotation[];
}

type Page = Pick<PageRef, 'annotations' | 'takenComments'>;

/**
 * The comments of a page by proposal, such as the new word of a colleague and the line through the old one; most stand
 * alone. Nothing where all do.
 */
function proposalsOn({ annotations, takenComments }: Page) {
  const isLed = takenComments?.some(({ partOf }) => partOf !== undefined);
  if (!isLed && !annotations.some(({ proposal }) => proposal)) return undefined;
  const leaders = new Map(takenComments?.map(({ index, partOf = index }) => [index, partOf]));
  return groupBy(annotations, comment => leaders.get(comment.origin ?? -1) ?? comment.proposal ?? comment);
}

/** The comments, and all that make one proposal with them: what happens to one would give the others another meaning. */
export function withPartners(page: Page, comments: readonly Annotation[]): readonly Annotation[] {
  const proposals = proposalsOn(page);
  if (!proposals) return comments;
  const chosen = new Set(comments);
  const going = new Set(Array.from(proposals.values()).flatMap(all => (all.some(one => chosen.has(one)) ? all : [])));
  return page.annotations.filter(comment => going.has(comment));
}

/** For a file of comments alone, which has nothing else to tell it by. */
export function withProposals(page: Page): readonly Annotation[] {
  const proposals = proposalsOn(page);
  if (!proposals) return page.annotations;
  const names = new Map(
    Array.from(proposals.values()).flatMap(all =>
      all.length > 1 ? all.map(comment => [comment, leaderOf(all).id] as const) : [],
    ),
  );
  return page.annotations.map(comment => {
    const proposal = names.get(comment);
    return proposal ? { ...comment, proposal } : comment;
  });
}

/** Readers show what the one says that the others belong to. */
const leaderOf = (proposal: readonly Annotation[]) =>
  (proposal.find(({ contents }) => contents.trim()) ?? proposal[0]) as Annotation;

/** By the comments that belong to another one: that one. */
export function leadersAmong(comments: readonly Annotation[]): ReadonlyMap<Annotation, Annotation> {
  const proposals = groupBy(
    comments.filter(({ proposal }) => proposal),
    ({ proposal }) => proposal,
  );
  return new Map(
    Array.from(proposals.values()).flatMap(all =>
      all.flatMap(comment => (comment === leaderOf(all) ? [] : [[comment, leaderOf(all)] as const])),
    ),
  );
}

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
  if (withPartners(page, [comment]).length === 1) return comment;
  const whole = commentsToRead(page).find(({ parts }) => parts?.includes(comment));
  return page.annotations.find(({ id }) => id === whole?.annotation.id) ?? comment;
}
