import { expect, test } from 'vitest';
import { causeOfCode, isOutOfMemory, SaveFailure, writeFailureText } from './saveFailure';

test.each([
  ['EBUSY', 'C:\\a.pdf', 'locked'],
  ['ENOENT', 'C:\\a.pdf', 'folderMissing'],
  ['ENOENT', '\\\\serveur\\partage\\a.pdf', 'network'],
  ['ENOENT', '//serveur/a.pdf', 'network'],
  ['ENOENT', '\\\\?\\C:\\a.pdf', 'folderMissing'],
  ['EIO', '/a.pdf', 'other'],
  ['UNKNOWN', '\\\\serveur\\a.pdf', 'network'],
  ['ETIMEDOUT', '/a.pdf', 'network'],
  // Linux, for a mounted folder whose server has gone.
  ['ENOTCONN', '/a.pdf', 'network'],
  ['constructor', '/a.pdf', 'other'],
])('%s for %s means %s', (code, path, cause) => {
  expect(causeOfCode(code, path)).toBe(cause);
});

test.each([
  [{ cause: 'diskFull', path: 'D:\\Dossiers\\a.pdf' }, 'Le disque de « D:\\Dossiers » est plein'],
  [{ cause: 'rights', path: 'a.pdf' }, 'le droit d’écrire « a.pdf » dans « a.pdf »'],
  [{ cause: 'rights', path: 'E:\\a.pdf' }, 'le droit d’écrire « a.pdf » dans « E:\\ »'],
  [
    { cause: 'other', path: '/d/a.pdf', backup: '/p/x.pdf' },
    '« a.pdf » n’a pas pu être écrit. Le fichier d’origine a été mis de côté ici : /p/x.pdf',
  ],
] as const)('%o is told to the user', (failure, text) => {
  expect(writeFailureText(failure)).toContain(text);
});

test('a page shows why the core could not save, and keeps where the copy is', () => {
  const failure = new SaveFailure({ ok: false, cause: 'locked', code: 'EBUSY', path: '/d/a.pdf', backup: '/p/x.pdf' });
  expect(failure).toMatchObject({ name: 'SaveFailure', reason: 'locked', code: 'EBUSY', location: '/d/a.pdf' });
  expect(failure.message).toMatch(/^« a.pdf » est ouvert dans un autre programme.*\/p\/x.pdf$/);
});

test('what the engine says when memory is short is recognised', () => {
  const thrownBy = (run: () => unknown) => {
    try {
      return run();
    } catch (error) {
      return error;
    }
  };
  const failures = [
    () => new ArrayBuffer(2 ** 52),
    () => new Uint8Array(2 ** 52),
    () => new Array(2 ** 32),
    () => 'x'.repeat(2 ** 30),
  ].map(thrownBy);
  expect(failures.map(isOutOfMemory)).toEqual([true, true, true, true]);
  expect(isOutOfMemory(new Error('WebAssembly: Out of Memory'))).toBe(true);
  expect(isOutOfMemory(thrownBy(() => (1).toFixed(200)))).toBe(false);
});
