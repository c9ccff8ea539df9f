import { folderOf } from '../../shared/fileName';
import { timeCell, writeCsv } from '../forms/data/csv';
import { t } from '../i18n';
import type { WatchLogEntry } from './watchLog';

const checked = ({ state, detail, toCheck = t('non noté : traitement ancien') }: WatchLogEntry) =>
  state === 'done' ? [detail, toCheck] : ['', detail];

export const logWord = (state: WatchLogEntry['state']) => (state === 'done' ? t('converti') : t('échec'));

/** For a spreadsheet: a row for each file. Those that need no look at them are the ones with nothing to check. */
export const watchLogCsv = (log: readonly WatchLogEntry[]) =>
  writeCsv([
    [
      t('Date'),
      t('Fichier'),
      t('Résultat'),
      t('Détail'),
      t('À vérifier'),
      t('Dossier d’origine'),
      t('Premier numéro'),
      t('Dernier numéro'),
    ],
    ...log.map(entry => [
      timeCell(entry.date),
      entry.name,
      logWord(entry.state),
      ...checked(entry),
      folderOf(entry.location ?? ''),
      entry.numbers?.first ?? '',
      entry.numbers?.last ?? '',
    ]),
  ]);
