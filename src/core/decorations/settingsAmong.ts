import { endRange, inRange, type PageRange } from './pageRange';

interface Ranged {
  range: PageRange;
}

/**
 * The settings for a document of several files, of which some pages are to be left alone: `isOwn` tells the others. Null
 * when no range can do that.
 */
export function settingsAmong<Settings extends Readonly<Record<string, Ranged | null>>>(
  isOwn: readonly boolean[],
  settings: Settings,
): Settings | null {
  const limited = Object.entries(settings).map(([name, setting]) => {
    const range = setting && rangeAmong(isOwn, setting.range);
    return { name, setting: range ? { ...setting, range } : null, isLost: !!setting && !range };
  });
  if (limited.some(({ isLost }) => isLost)) return null;
  return Object.fromEntries(limited.map(({ name, setting }) => [name, setting])) as Settings;
}

/** A range can end before the pages of others, but not go on after them. */
function rangeAmong(isOwn: readonly boolean[], range: PageRange): PageRange | null {
  const numbers = isOwn.flatMap((own, index) => (inRange(range, index + 1) ? [{ own, page: index + 1 }] : []));
  const last = numbers.findLast(({ own }) => own)?.page ?? 0;
  if (numbers.some(({ own, page }) => !own && page < last)) return null;
  return numbers.every(({ own }) => own) ? range : endRange(range, last);
}
