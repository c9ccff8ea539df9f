import { timeCell, writeCsv } from '../forms/data/csv';
import { t } from '../i18n';
import type { WatchLogEntry } from './watchLog';

export const logWord = (state: WatchLogEntry['state']) => (state === 'done' ? t('converti') : t('échec'));

/** For a spreadsheet: a row for each file. */
export const watchLogCsv = (log: readonly WatchLogEntry[]) =>
  writeCsv([
    [t('Date'), t('Fichier'), t('Résultat'), t('Détail')],
    ...log.map(({ date, name, state, detail }) => [timeCell(date), name, logWord(state), detail]),
  ]);
