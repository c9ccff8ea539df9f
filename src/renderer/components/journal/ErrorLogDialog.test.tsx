/*
 * Drives the dialog with a hand-made journal service whose text, report setting and setter vary by
 * test. Presses go through the buttons' labels, and the outcome is read from the text on screen.
 */
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import type { JournalService } from '../../platform/platform';
import ErrorLogDialog from './ErrorLogDialog';

/**
 * With null for reports, the part on automatic sending must be absent.
 */
function open(text: string, reports: boolean | null, set = async () => {}) {
  const journal: JournalService = {
    read: async () => ({ path: '/j/journal.log', folder: '/j', text, size: 300 }),
    openFolder: () => Promise.reject(new Error('pas de dossier')),
    support: {
      address: 'aide@example.org',
      copyAddress: async () => {},
      saveReport: async () => '/rapport.zip',
      autoReports: { get: async () => reports, set },
    },
  };
  const host = draw(playWindow().app, <ErrorLogDialog journal={journal} onClose={() => {}} />);
  // A label that matches no button does nothing here; the wait for words that follows then fails.
  const press = (label: string) =>
    [...host.querySelectorAll('button')].find(button => button.textContent === label)?.click();
  // Waits, because the journal and the setting arrive through promises.
  const says = (words: string) => vi.waitFor(() => expect(host.textContent).toContain(words));
  return { host, press, says };
}

test('the latest event comes first with its details, and a failure is said in the dialog', async () => {
  const lines = [
    'suite',
    '2025-01-02 10:00:00 · ancien',
    '2026-01-02 10:00:00.123 ERREUR x',
    '    at f',
    '2026-01-02 10:00:01.000 INFO y',
  ];
  const { host, press, says } = open(`${lines.join('\n')}\n\n`, null);
  await says('3 événement(s) · 1 Ko');
  expect(host.querySelector('textarea')?.value.split('\n')).toEqual([4, 2, 3, 1, 0].map(at => lines[at]));
  expect(host.textContent).not.toContain('automatiquement');
  press('Ouvrir le dossier du journal');
  await says('pas de dossier');
});

test('reports are saved and switched off where the core makes them', async () => {
  const set = vi.fn(async () => {});
  const { host, press, says } = open(' \n', true, set);
  await says('Journal encore vide.');
  host.querySelector('input')?.click();
  await says('Rien n’est envoyé');
  press('Enregistrer le rapport…');
  await says('Rapport enregistré : /rapport.zip. Envoyez ce fichier à aide@example.org.');
  // Blank text counts as no event, so there is no text area.
  expect([set.mock.calls, host.querySelector('textarea')]).toEqual([[[false]], null]);
});
