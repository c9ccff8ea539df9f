import { folderOf } from '../../shared/fileName';
import { batesRange } from '../decorations/bates';
import type { HeaderFooterSettings } from '../decorations/headerFooter';
import { t } from '../i18n';

/** What came of one file of a numbering. */
export type BatesLine = { source: string } & (
  | {
      result: string;
      pages: number;
      first: string;
      last: string;
      /** What else the user has to know of it, as that its signatures are gone. */
      note?: string;
    }
  | {
      error: string;
      /** Numbers that were given to it, and stand on no page: no other file gets them. */
      lost?: { first: string; last: string };
    }
);

export interface BatesReport {
  lines: readonly BatesLine[];
  /** That were numbered. */
  pages: number;
  first?: string;
  last?: string;
  /** The folders of the results. */
  folders: readonly string[];
  /** The file that tells all this. */
  journal?: string;
  journalError?: string;
}

/** How a file ended. Its numbers are told as how many pages had theirs before it, and how many got one here. */
export type BatesOutcome = { numbered?: { before: number; pages: number } } & (
  | { state: 'done'; name: string; location: string; note?: string }
  | { state: 'failed'; error: string }
  | { state: 'stopped' }
);

/** `unreached` says why files that were never begun have no outcome. */
export function batesReport(
  settings: HeaderFooterSettings,
  files: readonly { location: string }[],
  outcomes: ReadonlyMap<number, BatesOutcome>,
  unreached = t('non traité'),
): BatesReport {
  let pages = 0;
  const lines = files.map(({ location: source }, index): BatesLine => {
    const outcome = outcomes.get(index);
    const { before = 0, pages: own = 0 } = outcome?.numbered ?? {};
    const range = batesRange(settings, before, own);
    if (outcome?.state === 'done') {
      pages += own;
      const { name, location, note } = outcome;
      return { source, result: location || name, pages: own, ...range, ...(note && { note }) };
    }
    const error = outcome?.state === 'failed' ? outcome.error : outcome ? t('arrêté') : unreached;
    return { source, error, ...(own > 0 && { lost: range }) };
  });
  const numbered = lines.filter(line => 'result' in line);
  const [first, last] = [numbered[0]?.first, numbered.at(-1)?.last];
  const folders = new Set(numbered.map(({ result }) => folderOf(result)).filter(folder => folder));
  return { lines, pages, ...(first && last && { first, last }), folders: [...folders] };
}
