// What earlier runs have made of their files. Names stand in it, and never a password.

import { folderOf } from '../../shared/fileName';
import { isRecord } from '../../shared/json';
import { BATCH_OUTPUTS, type BatchOutput } from '../document/outputs';
import { timeCell, writeCsv } from '../forms/data/csv';
import { t } from '../i18n';
import type { BatchRange } from './range';

export interface JournalFile {
  name: string;
  /** Its path, or that of the portfolio in which it is. Older runs didn't note it. */
  location?: string;
  /** The name that it has there. */
  inside?: string;
  /** All pages without it. */
  range?: BatchRange;
  /** `begun` until something has come of it: it stays when the program is closed or breaks off meanwhile. */
  state: 'done' | 'failed' | 'stopped' | 'skipped' | 'begun';
  /** Where it is now, or its name when it lies in no folder. */
  result?: string;
  /** Why nobody should send it before a look at it; empty for a result that is as it was asked. Older runs didn't note it. */
  toCheck?: string;
  /** The first and the last Bates number of its pages. */
  numbers?: { first: string; last: string };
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
  /** As long as it has no end: how many pages may have their Bates numbers. */
  pagesNumbered?: number;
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

function notTreated({ state }: JournalFile) {
  if (state === 'begun') return t('en cours, ou interrompu avant la fin');
  return state === 'stopped' ? t('arrêté') : t('non traité');
}

/** Two folders may have files of one name. */
export function describeSource({ name, location, inside }: JournalFile): string {
  if (location === undefined) return name;
  return inside === undefined ? location : t('{name}, dans le porte-documents {location}', { name, location });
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

/** A row for each file. Those that need no look at them are the ones with nothing to check. */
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
      t('Dossier d’origine'),
      t('Premier numéro'),
      t('Dernier numéro'),
    ],
    ...journal.flatMap(entry =>
      journalFiles(entry).map(file => [
        timeCell(entry.date),
        outputLabel(entry.output),
        entry.folder,
        file.name,
        ...resultCells(file),
        folderOf(file.location ?? ''),
        file.numbers?.first ?? '',
        file.numbers?.last ?? '',
      ]),
    ),
  ]);
