import { expect, test } from 'vitest';
import { addJournalEntry, type BatchJournalEntry, journalCsv, readJournal } from './journal';

const entry = (files: BatchJournalEntry['files'], output = 'pdf'): BatchJournalEntry => ({
  date: '2026-11-25T09:37:12.345Z',
  folder: '/out',
  output,
  files,
});

test('the journal keeps the last fifty runs, and passes over what is none', () => {
  let journal: readonly BatchJournalEntry[] = [];
  for (let run = 0; run <= 50; run++) journal = addJournalEntry(journal, entry([], String(run)));
  expect([journal.length, journal[0]?.output, journal.at(-1)?.output]).toEqual([50, '50', '1']);
  expect(readJournal([{ date: 'x' }, null, ...journal]).length).toBe(50);
  expect(readJournal({ files: [] })).toEqual([]);
});

test('a spreadsheet tells files of one name apart, and where each has its numbers', () => {
  const numbers = { first: 'VEXA-000001', last: 'VEXA-000003' };
  const csv = journalCsv([
    entry([
      { name: 'a.pdf', location: '/in/Nord/a.pdf', state: 'done', result: '/out/a.pdf', toCheck: '', numbers },
      { name: 'a.pdf', location: '/in/Sud.pdf', inside: 'a.pdf', state: 'skipped' },
    ]),
  ]);
  const rows = csv.trimEnd().split('\r\n');
  expect(rows.map(row => row.split(';').slice(7))).toEqual([
    ['Dossier d’origine', 'Premier numéro', 'Dernier numéro'],
    ['/in/Nord', 'VEXA-000001', 'VEXA-000003'],
    ['/in', '', ''],
  ]);
});

test('no name becomes a formula in a spreadsheet', () => {
  const csv = journalCsv([entry([{ name: '=HYPERLINK("http://x").pdf', state: 'done', result: '/out/a.pdf' }])]);
  expect(csv.split('\r\n')[1]).toMatch(/^2026-11-2\d \d\d:37;PDF;\/out;"'=HYPERLINK/);
});

test('in a spreadsheet, only results that need no look at them have nothing to check', () => {
  const csv = journalCsv([
    {
      ...entry([
        { name: 'a', state: 'done', result: '/out/a.pdf', toCheck: '' },
        { name: 'b', state: 'done', result: '/out/b.pdf', toCheck: '1 fichier(s) joint(s) non caviardé(s)' },
        { name: 'c', state: 'failed', error: 'protégé' },
        { name: 'd', state: 'stopped' },
        { name: 'e', state: 'skipped' },
        { name: 'f', state: 'done', result: '/out/f.pdf' },
        { name: 'g', state: 'begun' },
      ]),
      combined: { name: 'Lot combiné.pdf', state: 'done', result: '/out/Lot combiné.pdf', toCheck: 'b' },
    },
  ]);
  const rows = csv
    .trimEnd()
    .split('\r\n')
    .map(row => row.split(';').slice(3, 7));
  expect(rows).toEqual([
    ['Fichier', 'Résultat', 'Fichier produit', 'À vérifier'],
    ['Lot combiné.pdf', 'fait', '/out/Lot combiné.pdf', 'b'],
    ['a', 'fait', '/out/a.pdf', ''],
    ['b', 'fait', '/out/b.pdf', '1 fichier(s) joint(s) non caviardé(s)'],
    ['c', 'erreur', '', 'protégé'],
    ['d', 'arrêté', '', 'arrêté'],
    ['e', 'non traité', '', 'non traité'],
    ['f', 'fait', '/out/f.pdf', 'non noté : traitement ancien'],
    ['g', 'en cours, ou interrompu avant la fin', '', 'en cours, ou interrompu avant la fin'],
  ]);
});
