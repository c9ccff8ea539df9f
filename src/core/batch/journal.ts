// What earlier runs have made of their files. Names stand in it, and never a password.

import { isRecord } from '../../shared/json';
import { BATCH_OUTPUTS, type BatchOutput } from '../document/outputs';
import { timeCell, writeCsv } from '../forms/data/csv';
import { t } from '../i18n';

export interface JournalFile {
  name: string;
  state: 'done' | 'failed' | 'stopped' | 'skipped';
  /** Where it is now, or its name when it lies in no folder. */
  result?: string;
  error?: string;
}

export interface BatchJournalEntry {
  /** Of its end, as ISO text. */
  date: string;
  /** A `BatchOutput`, unless another version of the program has written it. */
  output: string;
  folder: string;
  files: readonly JournalFile[];
}

type Journal = readonly BatchJournalEntry[];

const MOST_RUNS = 50;

/** The last run comes first. */
export const addJournalEntry = (journal: Journal, entry: BatchJournalEntry): Journal =>
  [entry, ...journal].slice(0, MOST_RUNS);

const isEntry = (entry: unknown): entry is BatchJournalEntry =>
  isRecord(entry) &&
  [entry.date, entry.output, entry.folder].every(text => typeof text === 'string') &&
  Array.isArray(entry.files) &&
  entry.files.every(file => isRecord(file) && typeof file.name === 'string');

export const readJournal = (stored: unknown): BatchJournalEntry[] =>
  Array.isArray(stored) ? stored.filter(isEntry) : [];

export const outputLabel = (id: string) =>
  Object.hasOwn(BATCH_OUTPUTS, id) ? t(BATCH_OUTPUTS[id as BatchOutput].label) : id;

export function describeJournalFile({ state, result, error = '' }: JournalFile): string {
  if (state === 'done') return result || t('fait');
  if (state === 'failed') return t('erreur — {error}', { error });
  return state === 'stopped' ? t('arrêté') : t('non traité');
}

export const countFiles = ({ files }: BatchJournalEntry, state: JournalFile['state']) =>
  files.filter(file => file.state === state).length;

/** A row for each file. */
export const journalCsv = (journal: Journal) =>
  writeCsv([
    [t('Date'), t('Format du fichier'), t('Dossier'), t('Fichier'), t('Résultat')],
    ...journal.flatMap(({ date, output, folder, files }) =>
      files.map(file => [timeCell(date), outputLabel(output), folder, file.name, describeJournalFile(file)]),
    ),
  ]);
