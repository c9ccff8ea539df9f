import { afterEach, expect, test, vi } from 'vitest';
import { noteAction, noteActionStart, noteEvent, noteStep, type Outcome } from './activityNotes';

afterEach(() => vi.unstubAllGlobals());

test.each<[Outcome, number, level: string, message: string]>([
  [{ ok: undefined }, 85, 'INFO', 'Enregistrer : terminé en 85 ms'],
  [{ cancelled: true }, 1234, 'INFO', 'Enregistrer : annulé après 1,2 s'],
  [{ error: 'disque plein' }, 65_000, 'AVERT', 'Enregistrer : échec après 65,0 s : disque plein'],
])('the outcome %j', (outcome, elapsedMs, level, message) => {
  const desktop = { noteActivity: vi.fn(), logEvent: vi.fn() };
  vi.stubGlobal('desktop', desktop);
  noteAction('Enregistrer', elapsedMs, outcome);
  expect(desktop.noteActivity.mock.calls).toEqual([['end', 'Enregistrer']]);
  expect(desktop.logEvent.mock.calls).toEqual([[{ level, category: 'interface', message }]]);
});

test('notes never disturb the page', () => {
  const failing = () => {
    throw new Error('closed');
  };
  for (const desktop of [undefined, { noteActivity: failing, logEvent: failing }]) {
    vi.stubGlobal('desktop', desktop);
    noteActionStart('Enregistrer');
    noteStep('page 3 sur 9');
    noteEvent('interface', 'prête');
    noteAction('Enregistrer', 1, { ok: true });
  }
});
