import { basename, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { commandArg, fileArgs, readArguments } from './arguments';

test.skipIf(process.platform === 'win32').each([
  ['rapport.pdf', '/home/anne/rapport.pdf'],
  ['../Budget 2026.PDF', '/home/Budget 2026.PDF'],
  ['/srv/plan.pdf', '/srv/plan.pdf'],
  ['C:\\Dossier\\Rapport.PDF', 'C:\\Dossier\\Rapport.PDF'],
  ['c:/Actes/../vente.pdf', 'c:\\vente.pdf'],
  ['\\\\serveur\\actes\\vente.pdf', '\\\\serveur\\actes\\vente.pdf'],
  ['file:///home/anne/%C3%A9t%C3%A9%20100%25.pdf', '/home/anne/été 100%.pdf'],
  ['file://ailleurs/plan.pdf', '/home/anne/file:/ailleurs/plan.pdf'],
])('the argument %s names the file %s', (argument, path) => {
  expect(fileArgs(readArguments([argument], '/home/anne'))).toEqual([path]);
});

test('files that the program takes are opened, in their order, and so are others that are there', () => {
  const [a, b, notes] = ['/a.pdf', '/b.pdf', '/Notes.DOCX'].map(path => resolve(path)) as [string, string, string];
  const args = ['--sans-echec', b, 'C:\\Rapport.pdf.exe', 'notes', '', notes, a, basename(import.meta.filename)];
  expect(fileArgs(readArguments(args, import.meta.dirname))).toEqual([b, notes, a, import.meta.filename]);
});

test.each([
  [['--commande=scan'], 'scan'],
  [['--commande=print', 'rapport.pdf', '--commande=batch', '--commande=open'], 'batch'],
  [['--commande=Scan', '--commande=scan2', '--commande=', 'commande=scan'], null],
])('%j asks for the command %s', (args, command) => {
  expect(commandArg(args)).toBe(command);
});
