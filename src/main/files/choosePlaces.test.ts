import { mkdirSync, writeFileSync } from 'node:fs';
import { join, normalize } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { savedIn } from '../../../test/savedIn';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { fileMembers, type PreparedFiles } from '../../bridge/files';
import { serve } from '../shell/serve';
import { createFileHandlers } from './fileHandlers';

let folder: string;
let shell: FakeShell;
let refusal: Error | null;
beforeEach(() => {
  folder = temporaryFolder();
  shell = new FakeShell();
  refusal = null;
  const refuseFollower = () => {
    if (refusal) throw refusal;
  };
  serve(shell, fileMembers, createFileHandlers(shell.dialogs, refuseFollower));
});

/** Each file contains its position. */
async function save(names: string[], answer?: string) {
  const view = shell.createView();
  shell.createWindow({ bounds: { x: 0, y: 0, width: 800, height: 600 } }).add(view);
  shell.dialogs.picks.push(folder);
  if (answer) shell.dialogs.presses.push(answer);
  const prepared = (await shell.ask(view, 'prepareFiles', 'Où enregistrer', names)) as PreparedFiles | null;
  if (!prepared) return null;
  for (const index of names.keys())
    await shell.ask(view, 'addToFile', prepared.token, index, new TextEncoder().encode(String(index)));
  await shell.ask(view, 'placeFiles', prepared.token);
  return prepared.folder;
}
const saved = () => savedIn(folder);

test('every file lands inside the folder, also those of one name', async () => {
  const names = ['Plan.pdf', 'plan.PDF', 'Plan (2).pdf', 'Annexe/a.pdf', '../Annexe\\A.pdf', '..', 'PLAN.pdf'];
  expect(await save(names)).toBe(folder);
  expect(saved()).toEqual({
    'Plan.pdf': '0',
    'plan (3).PDF': '1',
    'Plan (2).pdf': '2',
    'Annexe/a.pdf': '3',
    'Annexe/A (2).pdf': '4',
    Document: '5',
    'PLAN (4).pdf': '6',
  });
});

test('files already there are replaced only after the question has named them', async () => {
  const names = Array.from({ length: 12 }, (_, number) => `lot/${number}.pdf`);
  mkdirSync(join(folder, 'lot'));
  for (const name of names.slice(2)) writeFileSync(join(folder, name), 'ancien');
  writeFileSync(join(folder, 'a (2).pdf'), 'ancien');
  const before = saved();

  expect(await save(names)).toBeNull();
  expect(shell.dialogs.boxes[0]).toMatchObject({
    message: '10 fichier(s) du même nom existe(nt) déjà dans ce dossier.',
    detail: [...names.slice(2, 10).map(normalize), '… et 2 autre(s)'].join('\n'),
  });
  expect(await save(['a.pdf', 'a.pdf'])).toBeNull();
  expect(shell.dialogs.boxes[1]?.detail).toBe('a (2).pdf');
  expect(saved()).toEqual(before);

  expect(await save(names, 'Remplacer')).toBe(folder);
  expect(saved()['lot/11.pdf']).toBe('11');
});

test('a follow window is refused before any dialog', async () => {
  refusal = new Error('elle n’enregistre rien');
  await expect(save(['a.pdf'])).rejects.toThrow('elle n’enregistre rien');
  expect(shell.dialogs.asked).toEqual([]);
});
