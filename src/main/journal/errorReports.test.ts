import { expect, test, vi } from 'vitest';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import { askServer } from '../net/askServer';
import type { Caller } from '../shell/serve';
import { anonymize } from './anonymize';
import { createErrorReports, type ErrorReport } from './errorReports';
import { note } from './journal';

temporaryProfile();

test.each([
  ["Impossible d'ouvrir « Contrat d'Anne.PDF » ici", "Impossible d'ouvrir « fichier.pdf » ici"],
  ['„Akte Anne.docx“ und “Anne.pdf”', '„fichier.docx“ und “fichier.pdf”'],
  ['10:00 INFO [ouverture] Dossier [2] d’Anne.pdf · 3 Ko · lu', '10:00 INFO [ouverture] «fichier».pdf · 3 Ko · lu'],
  ['lu · Relevé Anne.docx · copie de Anne.pdf', 'lu · «fichier».docx · «fichier».pdf'],
  ['C:\\Users\\X\\a b.pdf · \\\\serveur\\Anne · %USERPROFILE%/Anne', '«chemin» · «chemin» · «chemin»'],
  ["EACCES, open '/srv/l'acte d'Anne'", "EACCES, open '«chemin»"],
  ["copy 'C:\\Program Files\\Ostrel\\a.dll' -> 'D:\\Anne.pdf'", "copy '«chemin»> '«chemin»"],
  ['D:\\Anne.pdf par C:\\Program Files\\Ostrel\\main.js:1:2', 'main.js:1:2'],
  ['    at save (file:///home/anne/dist/index.js:10:5)', '    at save (index.js:10:5)'],
  ['lien https://a.fr/Anne?x=1', 'lien «adresse»'],
  ['de anné.d@mairie.fr, page 3/12', 'de «e-mail», page 3/12'],
])('%s', (text, safe) => {
  expect(anonymize(text)).toBe(safe);
});

vi.mock('../net/askServer');

function play(profile = temporaryFolder(), address = 'https://erreurs.example') {
  const posted: ErrorReport[][] = [];
  const answers: number[] = [];
  vi.mocked(askServer).mockImplementation(async (_, { body }) => {
    posted.push(JSON.parse(String(body)).reports);
    return { status: answers.shift() ?? 200, statusText: '' };
  });
  return { profile, posted, answers, ...createErrorReports(profile, address) };
}

test('an error is sent once with its count, without the names in the journal, and thirty kinds at most', async () => {
  const { queueReport, flushReports, posted } = play();
  note('INFO', 'ouverture', 'Plainte Anne.pdf · 3 Ko');
  for (const page of [3, 12]) queueReport({ source: 'x', message: `page ${page}`, detail: 'dans /srv/Anne' });
  for (let kind = 1; kind <= 31; kind++) queueReport({ source: 'x', message: 'a'.repeat(kind) });
  await flushReports();
  expect([posted.map(batch => batch.length), posted[0]?.[0]?.count]).toEqual([[20, 10], 2]);
  expect([posted[0]?.[0]?.context.includes('[ouverture]'), JSON.stringify(posted).includes('Anne')]).toEqual([
    true,
    false,
  ]);
});

test('what the service could not take waits for the next run, unless the user says no', async () => {
  const first = play();
  first.answers.push(503);
  first.queueReport({ source: 'x', message: 'un' });
  await first.flushReports();

  const { flushReports, queueReport, handlers, posted, answers } = play(first.profile);
  answers.push(503);
  await flushReports();
  await handlers.errorReportsSet?.({} as Caller, false);
  queueReport({ source: 'x', message: 'deux' });
  await handlers.errorReportsSet?.({} as Caller, true);
  await flushReports();
  expect(posted.flat().map(({ message }) => message)).toEqual(['un']);
});

test('an administrator who gives no address keeps all errors on the computer', async () => {
  const { queueReport, flushReports, handlers, posted } = play(undefined, 'non');
  queueReport({ source: 'x', message: 'un' });
  await flushReports();
  expect([posted, await handlers.errorReportsGet?.({} as Caller)]).toEqual([[], null]);
});
