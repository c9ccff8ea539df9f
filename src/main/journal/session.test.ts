import { expect, test } from 'vitest';
import { temporaryProfile } from '../../../test/temporaryFolder';
import { VERSION } from '../../shared/version';
import { programLabel, programOutcome } from './childProcesses';
import { beginSession, parseMarker, previousEnd } from './session';
import { usefulArgs } from './startupLines';

temporaryProfile();

test.each([
  [{ finWindows: 'x', version: '0.0.1' }, 'windows'],
  [{ debut: '2020-01-01', version: '0.0.1' }, 'redemarrage'],
  [{ version: '0.0.1' }, 'mise-a-jour'],
  [{ fenetres: 0 }, 'arriere-plan'],
  [{ fenetres: -1 }, 'brutale'],
  [{ debut: 'hier' }, undefined],
])('a marker with %j', (fields, end) => {
  const marker = parseMarker({ debut: '2026-01-02', version: VERSION, ...fields });
  expect(marker && previousEnd(marker, Date.parse('2026-01-01'))).toBe(end);
});

test('only a run that neither ended nor was told to end counts as abrupt', () => {
  beginSession().endSession();
  const told = beginSession();
  told.systemEnds();
  expect([told.abrupt, beginSession().abrupt, beginSession().abrupt?.pid]).toEqual([undefined, undefined, process.pid]);
});

test('the journal learns nothing of documents from arguments', () => {
  expect(usefulArgs(['--sans-echec', '--commande=open', '--dir=C:\\x', 'a.pdf', 'B.PDF', 'notes.txt'])).toBe(
    '--sans-echec, --commande=open, --dir=…, 2 fichier(s) PDF, 1 autre(s)',
  );
  expect(programLabel('C:\\w\\powershell.exe', ['-File', 'C:\\s\\x.ps1', 'a.pdf'])).toBe(
    'powershell.exe (script x.ps1)',
  );
  expect([programOutcome(3221225477, null, true, 1200), programOutcome(-2, null, false, 0)]).toEqual([
    ['AVERT', 'code 3221225477 (0xC0000005) · 1,2 s'],
    ['AVERT', 'lancement impossible (ENOENT)'],
  ]);
});
