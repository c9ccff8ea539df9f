import { t } from '../i18n';
import type { Annotation, AnnotationHistoryEntry } from './annotation';
import { GEOMETRY_KEYS, STYLE_KEYS } from './commentKeys';

const MAX_ENTRIES = 100;
/** The same change by the same author within this time is one line. */
const SAME_CHANGE_MS = 60_000;

/** The changed comment, with a line in its history for each kind of change. */
export function recordHistory(before: Annotation, after: Annotation, author: string, date: string): Annotation {
  const differ = (keys: readonly string[]) =>
    keys.some(key => JSON.stringify(Reflect.get(before, key)) !== JSON.stringify(Reflect.get(after, key)));
  const state = after.review?.state ?? null;
  const changes: [AnnotationHistoryEntry['action'], boolean][] = [
    ['state', state !== (before.review?.state ?? null)],
    ['text', after.contents !== before.contents],
    ['reply', (after.replies?.length ?? 0) > (before.replies?.length ?? 0)],
    ['moved', differ(GEOMETRY_KEYS)],
    ['style', differ(STYLE_KEYS)],
    ['marked', after.marked !== before.marked],
  ];
  if (!changes.some(([, changed]) => changed)) return after;

  const history = [...(after.history ?? before.history ?? [])];
  for (const [action, changed] of changes) {
    if (!changed) continue;
    const entry = { date, author: author || t('Anonyme'), action, ...(action === 'state' && { state }) };
    const last = history.at(-1);
    const goesOn = last?.action === action && last.author === entry.author && action !== 'state';
    if (goesOn && Date.parse(date) - Date.parse(last.date) < SAME_CHANGE_MS) history.pop();
    history.push(entry);
  }
  return { ...after, history: history.slice(-MAX_ENTRIES) };
}
