import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeShell, type FakeView } from '../../../test/fakeShell';
import type { ToolAnswer } from '../tools/toolAnswer';
import { ToolError } from '../tools/toolError';
import { createImagePicker } from './imagePicker';

const ask = { title: 'Insérer une image', extensions: ['png', 'jpg', '*.exe'], several: true };

let folder: string;
let image: string;
let shell: FakeShell;
let view: FakeView;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ostrel-images-'));
  image = join(folder, 'logo.png');
  await writeFile(image, 'png');
  shell = new FakeShell();
  view = shell.createView();
  shell.createWindow({ bounds: { x: 0, y: 0, width: 800, height: 600 } }).add(view);
});
afterEach(() => rm(folder, { recursive: true }));

test('the helper program shows its dialog, one at a time', async () => {
  let answer = (_given: ToolAnswer) => {};
  const runTool = vi.fn(
    () =>
      new Promise<ToolAnswer>(resolve => {
        answer = resolve;
      }),
  );
  const pickImages = createImagePicker(shell.dialogs, runTool);
  const picked = pickImages(view, ask);
  expect(view.window?.blocked).toBe(true);
  expect(await pickImages(view, ask)).toEqual([]);
  answer({ code: 0, data: { files: [` ${image}\n`, ' '] }, stdout: '' });

  expect((await picked).map(({ name }) => name)).toEqual(['logo.png']);
  expect(view.window?.blocked).toBe(false);
  expect(shell.dialogs.asked).toEqual([]);
  const filter = 'Images (*.png;*.jpg)|*.png;*.jpg|Tous les fichiers (*.*)|*.*';
  expect(runTool.mock.calls).toEqual([
    [
      'boite-images',
      ['--titre', 'Insérer une image', '--filtre', filter, '--plusieurs', '1', '--fenetre', '1'],
      { timeout: 0, readyTimeout: 15_000 },
    ],
  ]);
});

test.each([
  ['not answering', () => Promise.reject(new ToolError('timeout', 'boite-images')), 'à temps'],
  ['failing', async () => ({ code: 1, data: { error: 'Accès refusé' }, stdout: '' }) as const, 'Accès refusé'],
])('a helper program %s gives way to the shell for the rest of the run', async (_case, run, reason) => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const runTool = vi.fn(run);
  const pickImages = createImagePicker(shell.dialogs, runTool);
  shell.dialogs.picks.push([image], null);

  expect((await pickImages(view, ask)).map(({ path }) => path)).toEqual([image]);
  expect(await pickImages(view, { ...ask, several: false })).toEqual([]);
  expect(runTool).toHaveBeenCalledTimes(1);
  expect(String(warn.mock.lastCall)).toContain(reason);
  expect(shell.dialogs.asked).toMatchObject([{ several: true }, { several: false }]);
  warn.mockRestore();
});
