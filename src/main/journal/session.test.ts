import { statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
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

test('only a run that neither ended nor was told to end counts as abrupt', async () => {
  (await beginSession()).endSession();
  const told = await beginSession();
  told.systemEnds();
  const [afterTold, afterNothing] = [await beginSession(), await beginSession()];
  expect([told.abrupt, afterTold.abrupt, afterNothing.abrupt?.pid]).toEqual([undefined, undefined, process.pid]);
  afterNothing.windowsAre(0);
  const afterWaiting = await beginSession(true);
  afterWaiting.windowsAre(2);
  expect([afterWaiting.abrupt, (await beginSession()).abrupt?.fenetres]).toEqual([undefined, 2]);
});

test.runIf(process.platform === 'linux')(
  'a run that began before its user has logged on anew was ended by that',
  async () => {
    await beginSession();
    const folder = temporaryFolder();
    vi.stubEnv('XDG_RUNTIME_DIR', folder);
    onTestFinished(() => void vi.unstubAllEnvs());
    // As programs do as soon as he is there.
    await vi.waitFor(() => {
      writeFileSync(join(folder, `${performance.now()}`), '');
      const { birthtimeMs, ctimeMs } = statSync(folder);
      expect(birthtimeMs).toBeLessThan(ctimeMs);
    });
    expect((await beginSession()).abrupt).toBeUndefined();
  },
);

test('the journal learns nothing of documents from arguments', () => {
  expect(usefulArgs(['--sans-echec', '--commande=open', '--dir=C:\\x', 'a.pdf', 'B.PDF', 'notes.txt'])).toBe(
    '--sans-echec, --commande=open, --dir=…, 2 fichier(s) PDF, 1 autre(s)',
  );
  expect(programLabel('C:\\w\\powershell.exe', ['-File', 'C:\\s\\x.ps1', 'a.pdf'])).toBe(
    'powershell.exe (script x.ps1)',
  );
  expect([
    programOutcome(3221225477, null, true, 1200),
    programOutcome(process.platform === 'win32' ? -4058 : -2, null, false, 0),
  ]).toEqual([
    ['AVERT', 'code 3221225477 (0xC0000005) · 1,2 s'],
    ['AVERT', 'lancement impossible (ENOENT)'],
  ]);
});
