import { isRecord } from '../../shared/json';
import type { Annotation } from '../comments/annotation';
import { changedKeys } from '../comments/takenComment';

/** What others say of a comment, and what belongs to one reader alone. */
const BESIDE = new Set('replies review history marked created modified origin id proposal'.split(' '));

const inOrder = (_key: string, value: unknown) =>
  isRecord(value) ? Object.fromEntries(Object.entries(value).sort()) : value;

/** Whether the comments say something else themselves, whatever was said of them. */
export const differ = (a: Annotation, b: Annotation) =>
  changedKeys(a, b).some(
    key =>
      !BESIDE.has(key) && JSON.stringify(Reflect.get(a, key), inOrder) !== JSON.stringify(Reflect.get(b, key), inOrder),
  );

/** When its own content was changed: an answer or a state leaves its date on the whole comment. */
export function contentDate({ created, modified, history = [] }: Annotation): string {
  const changes = history.filter(({ action }) => action === 'text' || action === 'moved' || action === 'style');
  if (!history.length) return modified;
  return changes.at(-1)?.date ?? created;
}
