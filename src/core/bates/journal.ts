import { timeCell, writeCsv } from '../forms/data/csv';
import { t } from '../i18n';
import type { BatesLine } from './report';

/** For the file of a job that ended then. */
export const batesJournalName = (date: Date) =>
  `${t('Journal Bates {stamp}', { stamp: timeCell(date.toISOString()).replace(':', 'h') })}.csv`;

function cells(line: BatesLine): string[] {
  if ('result' in line) return [line.source, line.result, String(line.pages), line.first, line.last, line.note ?? ''];
  return [line.source, '', '', '', '', describeFailure(line)];
}

/** A row for each file, in the order of the numbers. */
export const batesJournalCsv = (date: Date, lines: readonly BatesLine[]) =>
  writeCsv([
    [
      t('Date'),
      t('Fichier d’origine'),
      t('Fichier numéroté'),
      t('Pages'),
      t('Premier numéro'),
      t('Dernier numéro'),
      t('Remarque'),
    ],
    ...lines.map(line => [timeCell(date.toISOString()), ...cells(line)]),
  ]);

/** "plus de place sur le disque (numéros VEXA-000006 à VEXA-000012 non utilisés)" */
export function describeFailure({ error, lost }: Omit<Extract<BatesLine, { error: string }>, 'source'>) {
  if (!lost) return error;
  return lost.first === lost.last
    ? t('{error} (numéro {first} non utilisé)', { error, first: lost.first })
    : t('{error} (numéros {first} à {last} non utilisés)', { error, ...lost });
}
