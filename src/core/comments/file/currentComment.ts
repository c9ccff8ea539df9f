import { compact } from '../../../shared/compact';
import type { Fields } from '../../document/soundValues';
import type { Annotation, Line } from '../annotation';
import { checkedComment } from '../checkComment';
import { calloutAttach } from '../shape/callout';
import { lineEndsOf } from '../shape/lineEnds';

/** What the entries of an annotation can say of a comment by one of its keys, and the keys that go with it. */
interface Word {
  of(comment: Annotation): unknown;
  with?: readonly string[];
}

/**
 * Where they say less than the key holds, or more. Of a dash they know only that it is one, of a date no fractions of a
 * second, and of a callout without a leader nothing of that.
 */
const WORDS: Readonly<Record<string, Word>> = {
  created: { of: ({ created }) => secondOf(created) },
  modified: { of: ({ modified }) => secondOf(modified) },
  contents: { of: comment => [comment.contents, runsOf(comment)], with: ['runs', 'fixedWidth'] },
  text: { of: comment => 'text' in comment && ['center', 'right'].indexOf(comment.text?.align ?? '') },
  font: { of: comment => 'font' in comment && comment.font?.family },
  border: { of: comment => 'border' in comment && comment.border && [comment.border.width, !comment.border.dash] },
  dash: { of: comment => 'dash' in comment && comment.kind !== 'ink' && !!comment.dash },
  width: { of: comment => 'width' in comment && (hasNoFrame(comment) || comment.width) },
  kind: { of: comment => (isLine(comment) ? lineEndsOf(comment) : comment.kind), with: ['ends'] },
  icon: { of: iconOf },
  tip: { of: leaderOf, with: ['tipStyle', 'knee'] },
};
/** Keys that are told with another one. */
const FOLLOWERS = new Set(Object.values(WORDS).flatMap(word => word.with ?? []));

const secondOf = (date: string) => Math.floor(Date.parse(date) / 1000);
const runsOf = (comment: Annotation) => ('runs' in comment && comment.runs ? JSON.stringify(comment.runs) : undefined);
const hasNoFrame = (comment: Annotation) => 'frameStyle' in comment && comment.frameStyle === 'none';
const isLine = (comment: Annotation): comment is Line => comment.kind === 'line' || comment.kind === 'arrow';

function iconOf(comment: Annotation) {
  if (comment.kind !== 'note') return undefined;
  const { icon = 'Comment', attachment } = comment;
  return attachment && icon !== 'Graph' && icon !== 'Tag' ? 'Paperclip' : icon;
}

function leaderOf(comment: Annotation) {
  if (comment.kind !== 'callout' || !calloutAttach(comment.rect, comment.tip)) return undefined;
  return [comment.tip, comment.tipStyle, comment.knee];
}

/** Numbers are rounded on their way. */
function areSame(a: unknown, b: unknown): boolean {
  if (typeof a === 'number' && typeof b === 'number') return Math.abs(a - b) < 0.01;
  if (Array.isArray(a) && Array.isArray(b)) return a.length === b.length && a.every((part, at) => areSame(part, b[at]));
  return (a || undefined) === (b || undefined);
}

/**
 * A comment of the editor's as other programs have left it. These change the entries of its annotation, and keep our
 * private copy and often even its date: the copy holds only where the entries say the same, or nothing.
 */
export function currentComment(copy: Annotation, entries: Fields): Annotation {
  const text = { ...('text' in copy && copy.text), ...(entries.text as object) };
  const found = Object.assign({ ...copy }, compact(entries), { text });
  const changedIn = (comment: Annotation) =>
    Object.keys(entries).filter(key => {
      if (FOLLOWERS.has(key)) return false;
      const of = WORDS[key]?.of ?? ((comment: Annotation) => Reflect.get(comment, key));
      return !areSame(of(copy), of(comment));
    });
  // Nearly all are as we left them: there is nothing to check.
  if (found.kind === copy.kind && changedIn(found).length === 0) return copy;
  const told = checkedComment(found);
  const changed = told ? changedIn(told) : [];
  if (!told || changed.length === 0) return copy;
  if (changed.includes('kind') && !(isLine(told) && isLine(copy))) return told;
  const keys = changed.flatMap(key => [key, ...(WORDS[key]?.with ?? [])]);
  return compact({ ...copy, ...Object.fromEntries(keys.map(key => [key, Reflect.get(told, key)])) });
}
