// Which comments of a document a list shows, and in which order.
import { byText } from '../../shared/byText';
import type { Pages } from '../document/pageList';
import type { Rgb } from '../geometry/color';
import { french } from '../i18n';
import type { Annotation, MigrationState, ReviewState } from './annotation';
import { describeAnnotation } from './labels';
import { commentsToRead, type ReadComment } from './proposals';

export interface ListedComment extends ReadComment {
  pageId: string;
  /** The position of its page, from 0. */
  index: number;
}

/** In the order of the pages, and then of drawing. */
export const listComments = (pages: Pages): ListedComment[] =>
  pages.flatMap((page, index) => commentsToRead(page).map(read => ({ pageId: page.id, index, ...read })));

/** Of all that the pages show of them. */
export const idsOf = (listed: readonly ListedComment[]): ReadonlySet<string> =>
  new Set(listed.flatMap(({ annotation, parts = [] }) => [annotation, ...parts].map(({ id }) => id)));

const hasFile = (comment: Annotation) => comment.kind === 'note' && !!comment.attachment;
const isOf =
  (...kinds: Annotation['kind'][]) =>
  ({ kind }: Annotation) =>
    kinds.includes(kind);

const FAMILIES = {
  notes: { label: french('Notes'), has: comment => isOf('note', 'caret')(comment) && !hasFile(comment) },
  texts: { label: french('Zones de texte et légendes'), has: isOf('freetext', 'callout') },
  marks: { label: french('Surlignages, soulignements, barrés'), has: isOf('highlight', 'underline', 'strikeout') },
  shapes: {
    label: french('Formes et dessins'),
    has: isOf('rectangle', 'ellipse', 'line', 'arrow', 'ink', 'polygon', 'cloud', 'polyline'),
  },
  stamps: { label: french('Tampons'), has: isOf('stamp') },
  attachments: { label: french('Pièces jointes'), has: hasFile },
} satisfies Record<string, { label: string; has(comment: Annotation): boolean }>;

export type CommentFamily = keyof typeof FAMILIES;

export const FAMILY_LABELS = Object.fromEntries(
  Object.entries(FAMILIES).map(([id, { label }]) => [id, label]),
) as Record<CommentFamily, string>;

/** Null lets everything through. */
export interface CommentFilters {
  family: CommentFamily | null;
  /** Who wrote it, or an answer to it. */
  who: string | null;
  state: ReviewState | 'none' | null;
  checked: 'marked' | 'unmarked' | null;
  migration: MigrationState | null;
}

export const NO_FILTERS: Readonly<CommentFilters> = {
  family: null,
  who: null,
  state: null,
  checked: null,
  migration: null,
};

/** Of the comments and of their answers, in alphabetical order. */
export function authorsOf(comments: readonly ListedComment[]): string[] {
  const names = comments.flatMap(({ annotation: { author, replies = [] } }) => [
    author,
    ...replies.map(reply => reply.author),
  ]);
  return [...new Set(names)].filter(name => name.trim()).sort(byText);
}

const lowerCase = (text: string) => text.toLocaleLowerCase('fr');

/** A comment is never changed, and people search letter by letter. */
const searchedTexts = new WeakMap<Annotation, string>();

function searchedText(comment: Annotation) {
  const { contents, author, replies = [] } = comment;
  const known = searchedTexts.get(comment);
  if (known !== undefined) return known;
  const answers = replies.flatMap(reply => [reply.contents, reply.author]);
  const text = lowerCase([contents, author, describeAnnotation(comment), ...answers].join(' '));
  searchedTexts.set(comment, text);
  return text;
}

/** The comments that have all words of the search, and pass all filters. */
export function filterComments(comments: readonly ListedComment[], query: string, filters: CommentFilters) {
  const { family, who, state, checked, migration } = filters;
  const words = lowerCase(query).split(/\s+/).filter(Boolean);
  return comments.filter(
    ({ annotation }) =>
      (!family || FAMILIES[family].has(annotation)) &&
      (!checked || !!annotation.marked === (checked === 'marked')) &&
      (!migration || annotation.migrated === migration) &&
      (!who || annotation.author === who || !!annotation.replies?.some(({ author }) => author === who)) &&
      (!state || (annotation.review?.state ?? 'none') === state) &&
      words.every(word => searchedText(annotation).includes(word)),
  );
}

/** In degrees; greys come after all colours, the lightest first. */
export function hueOf([red, green, blue]: Rgb): number {
  const most = Math.max(red, green, blue);
  const spread = most - Math.min(red, green, blue);
  if (spread < 0.08) return 400 + (1 - most) * 10;
  const sixth =
    most === red ? (green - blue) / spread : most === green ? (blue - red) / spread + 2 : (red - green) / spread + 4;
  return (60 * sixth + 360) % 360;
}

type Order = (a: Annotation, b: Annotation) => number;

const ORDERS = {
  page: () => 0,
  date: (a, b) => (Date.parse(b.modified) || 0) - (Date.parse(a.modified) || 0),
  author: (a, b) => byText(a.author, b.author),
  type: (a, b) => byText(describeAnnotation(a), describeAnnotation(b)),
  color: (a, b) => hueOf(a.color) - hueOf(b.color),
  marked: (a, b) => Number(!!b.marked) - Number(!!a.marked),
} satisfies Record<string, Order>;

export type CommentOrder = keyof typeof ORDERS;

/** Equal comments stay in the order of the pages. */
export const sortComments = (comments: readonly ListedComment[], order: CommentOrder) =>
  order === 'page' ? comments : comments.toSorted((a, b) => ORDERS[order](a.annotation, b.annotation));
