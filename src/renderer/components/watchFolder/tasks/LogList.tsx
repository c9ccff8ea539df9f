/*
 * Shows the newest part of the watched folder's log as a list that scrolls, or a short hint when
 * the log is empty.
 */
import type { WatchLogEntry } from '../../../../core/watchFolder/watchLog';
import { logWord } from '../../../../core/watchFolder/watchLogCsv';
import { t } from '../../../i18n';
import { shownDate } from '../../kit/shownDate';

/** The saved log has them all. */
const SHOWN = 200;

/**
 * Expects the newest entry first. A row's key counts from the oldest end: of 3 entries the last
 * has key 3 - 2 = 1, and after a fourth arrives in front it is still 4 - 3 = 1, so React keeps its
 * row.
 */
export function LogList({ log }: { log: readonly WatchLogEntry[] }) {
  if (!log.length) return <p className="hint watch-log">{t('Journal vide.')}</p>;
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrows scroll it
    <ul className="watch-log" aria-label={t('Journal')} tabIndex={0}>
      {log.slice(0, SHOWN).map(({ date, name, location, state, detail, toCheck }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: new ones come before the others
        <li key={log.length - index} title={location}>
          {shownDate(date) ?? date} — {t('{name} :', { name })} <strong className={state}>{logWord(state)}</strong>
          {detail && ` (${detail})`}
          {toCheck && <span className="to-check"> — {t('à vérifier : {toCheck}', { toCheck })}</span>}
        </li>
      ))}
    </ul>
  );
}
