// What earlier runs have made of their files. Names stand in it, and never a password.

import { isRecord } from '../../shared/json';
import { BATCH_OUTPUTS, type BatchOutput } from '../document/outputs';
import { timeCell, writeCsv } from '../forms/data/csv';
import { t } from '../i18n';

export interface JournalFile {
  name: string;
  /** `begun` until the run has ended: it stays when the program is closed or breaks off meanwhile. */
  state: 'done' | 'failed' | 'stopped' | 'skipped' | 'begun';
  /** Where it is now, or its name when it lies in no folder. */
  result?: string;
  /** Why nobody should send it before a look at it; empty for a result that is as it was asked. Older runs didn't note it. */
  toCheck?: string;
  error?: string;
}

export interface BatchJournalEntry {
  /** Of its end, as ISO text; of its beginning, as long as it has none. */
  date: string;
  /** A `BatchOutput`, unless another version of the program has written it. */
  output: string;
  folder: string;
  files: readonly JournalFile[];
  /** What they became together. */
  combined?: JournalFile;
}

type Journal = readonly BatchJournalEntry[];

const MOST_RUNS = 50;

/** The last run comes first. */
export const addJournalEntry = (journal: Journal, entry: BatchJournalEntry): Journal =>
  [entry, ...journal].slice(0, MOST_RUNS);

/** In the place of what was noted when the run began. */
export const endJournalEntry = (journal: Journal, begun: BatchJournalEntry, entry: BatchJournalEntry): Journal =>
  addJournalEntry(
    journal.filter(({ date, files }) => date !== begun.date || files[0]?.state !== 'begun'),
    entry,
  );

const isEntry = (entry: unknown): entry is BatchJournalEntry =>
  isRecord(entry) &&
  [entry.date, entry.output, entry.folder].every(text => typeof text === 'string') &&
  Array.isArray(entry.files) &&
  entry.files.every(file => isRecord(file) && typeof file.name === 'string');

export const readJournal = (stored: unknown): BatchJournalEntry[] =>
  Array.isArray(stored) ? stored.filter(isEntry) : [];

export const outputLabel = (id: string) =>
  Object.hasOwn(BATCH_OUTPUTS, id) ? t(BATCH_OUTPUTS[id as BatchOutput].label) : id;

function notTreated({ state }: JournalFile) {
  if (state === 'begun') return t('en cours, ou interrompu avant la fin');
  return state === 'stopped' ? t('arrêté') : t('non traité');
}

export function describeJournalFile(file: JournalFile): string {
  const { state, result, error = '' } = file;
  if (state === 'done') return result || t('fait');
  return state === 'failed' ? t('erreur — {error}', { error }) : notTreated(file);
}

export const countFiles = ({ files }: BatchJournalEntry, state: JournalFile['state']) =>
  files.filter(file => file.state === state).length;

/** The files of a run, after what they became together. */
export const journalFiles = ({ files, combined }: BatchJournalEntry) => (combined ? [combined, ...files] : files);

function resultCells(file: JournalFile): [outcome: string, made: string, toCheck: string] {
  const { state, result = '', error, toCheck = t('non noté : traitement ancien') } = file;
  if (state === 'done') return [t('fait'), result, toCheck];
  return state === 'failed' ? [t('erreur'), '', error || t('erreur')] : [notTreated(file), '', notTreated(file)];
}

/** A row for each file. Those that need no look at them are the ones whose last cell is empty. */
export const journalCsv = (journal: Journal) =>
  writeCsv([
    [
      t('Date'),
      t('Format du fichier'),
      t('Dossier'),
      t('Fichier'),
      t('Résultat'),
      t('Fichier produit'),
      t('À vérifier'),
    ],
    ...journal.flatMap(entry =>
      journalFiles(entry).map(file => [
        timeCell(entry.date),
        outputLabel(entry.output),
        entry.folder,
        file.name,
        ...resultCells(file),
      ]),
    ),
  ]);
