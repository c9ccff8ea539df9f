import { existsSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import { flushJournal, journalOf } from '../journal/journal';
import { maskPrivate, privateHomes } from '../journal/masking';
import { documentWriteOptions, finishWrites, removeInterruptedWrites, writeDocument } from './documentWrite';
import { systemFiles } from './fileOps';
import { createRegistry } from './registry';
import { documentQueue } from './writeQueue';

const profile = temporaryProfile();

const registry = join(profile, 'enregistrements-en-cours');
const chunks = [Buffer.from('%PDF-'), Buffer.alloc(1_500_000)];

let path: string;
beforeEach(() => {
  flushJournal();
  rmSync(join(profile, 'journal'), { recursive: true, force: true });
  rmSync(registry, { recursive: true, force: true });
  path = join(temporaryFolder(), 'acte.pdf');
});

/** On Windows the temporary folder belongs to the user. */
const masked = maskPrivate(privateHomes());
/** The journal without what changes from run to run. */
const written = () =>
  journalOf()
    .tail()
    .replace(/^\S+ \S+ /gm, '')
    .replaceAll(masked(path), 'PATH')
    .replace(/\d+ ms|[\d,.]+ s\b/g, 'TIME');

/** The first renames fail, as while an antivirus reads the file. */
function heldFor(renames: number, code: string) {
  let left = renames;
  return {
    ...documentWriteOptions(path),
    sleep: async () => {},
    ops: {
      ...systemFiles,
      async rename(from: string, to: string) {
        if (left-- > 0) throw Object.assign(new Error(code), { code });
        await systemFiles.rename(from, to);
      },
    },
  };
}

test('a document written at once leaves one line, and nothing in the register', async () => {
  await writeDocument(path, chunks);
  await writeDocument(path.replace('pdf', 'png'), chunks);
  expect(written()).toBe(
    'INFO   [enregistrement] acte.pdf · 1,4 Mo · TIME · réussi\nINFO   [export] acte.png · 1,4 Mo · TIME · réussi\n',
  );
  expect(readdirSync(registry)).toEqual([]);
});

test('the journal tells that a file was held for a moment', async () => {
  await writeDocument(path, chunks, heldFor(2, 'EBUSY'));
  expect(written()).toBe(
    `INFO   [enregistrement] acte.pdf · 1,4 Mo · TIME · réussi (3 essais)
AVERT  [enregistrement] Enregistré après 3 essais : le fichier était tenu un instant par un autre programme (antivirus, indexation, synchronisation).
    PATH
    1.4 Mo · TIME
`,
  );
});

test('the journal tells that a file was rewritten where it lies', async () => {
  writeFileSync(path, 'former');
  await writeDocument(path, chunks, heldFor(9, 'EBUSY'));
  expect(written()).toContain('· réussi (9 essais) (réécriture sur place)\nAVERT  [enregistrement] Enregistré par réé');
});

test('the journal tells how far a failed write had come', async () => {
  await expect(writeDocument(path, chunks, heldFor(9, 'EACCES'))).rejects.toMatchObject({ reason: 'rights' });
  expect(written()).toMatch(
    /^ERREUR \[enregistrement\] Enregistrement impossible : Vous n’avez pas le droit d’écrire « acte.pdf » dans .*\n {4}PATH\n {4}code EACCES · étape : remplacement du fichier · 1.4 Mo · TIME · 9 essais de remplacement\n {4}Le fichier d’origine n’a pas été modifié.\n$/,
  );
});

test('a profile that takes no more files stops no save', async () => {
  writeFileSync(registry, '');
  await writeDocument(path, chunks);
  expect(existsSync(path)).toBe(true);
});

test('the next start removes what a write has left, and names it', async () => {
  const left = join(path, '../~ostrel-abc123.tmp');
  const gone = join(path, '../~ostrel-abc124.tmp');
  for (const file of [left, path]) writeFileSync(file, '');
  for (const file of [left, gone]) createRegistry(registry).add(file);
  await removeInterruptedWrites();
  expect([left, path].map(existsSync)).toEqual([false, true]);
  expect(readdirSync(registry)).toEqual([]);
  expect(written()).toBe(
    `AVERT  [enregistrement] Fichiers temporaires d’un enregistrement interrompu retirés : 2.\n    ${masked(left)}\n    ${masked(gone)}\n`,
  );
  await removeInterruptedWrites();
  expect(written().match(/retirés/g)).toHaveLength(1);
});

test('the program that ends after the last write has noted it', async () => {
  const writing = writeDocument(path, chunks);
  await documentQueue.whenIdle();
  expect(written()).toContain('réussi');
  await writing;
});

test('the program ends without a save whose disk no longer answers, and waits for any other', async () => {
  const ask = vi
    .spyOn(systemFiles, 'ask')
    .mockResolvedValueOnce(undefined)
    .mockReturnValue(new Promise(() => {}));
  vi.spyOn(console, 'error').mockReturnValue();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers().restoreAllMocks());
  void writeDocument(path, chunks, undefined, () => new Promise(() => {}));
  let hasEnded = false;
  const ending = finishWrites().then(() => (hasEnded = true));
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(2));
  expect(hasEnded).toBe(false);
  await vi.advanceTimersByTimeAsync(20_000);
  await ending;
  expect(written()).toContain('Enregistrement impossible : Le dossier réseau');
});
