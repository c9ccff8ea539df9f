import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, vi } from 'vitest';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import { testWith } from '../../../../../test/testWith';
import { runWindowsTool } from '../../../../../test/windowsTool';

const NAME_FIELD = 0x480;
const COMMAND = 0x111;
const OPEN = 1;
const CANCEL = 2;

testWith.windows('the dialog gives whole paths, and none when its user cancels', async () => {
  const user32 = (await import('../calls/library')).library('user32.dll');
  const find = user32.func('intptr_t __stdcall FindWindowW(str16 name, str16 title)');
  const type = user32.func('bool __stdcall SetDlgItemTextW(intptr_t window, int field, str16 text)');
  const post = user32.func(
    'bool __stdcall PostMessageW(intptr_t window, uint32 message, uintptr_t wide, intptr_t large)',
  );
  /** Plays the user, who presses a button of the dialog. */
  async function choose(several: boolean, names: string, button: number) {
    const title = `Insérer ${names} ${button}`;
    const filter = 'Images (*.png)|*.png|Tous les fichiers (*.*)|*.*';
    const answer = runWindowsTool('boite-images', [
      ...['--titre', title],
      ...['--filtre', filter],
      ...['--plusieurs', several ? '1' : '0'],
    ]);
    const window = await vi.waitUntil(() => find(null, title));
    type(window, NAME_FIELD, names);
    post(window, COMMAND, button, 0);
    return (await answer).data;
  }

  const folder = temporaryFolder();
  const files = ['été.png', 'b c.png'].map(name => join(folder, name));
  for (const file of files) writeFileSync(file, '');
  const [first, last] = files as [string, string];
  const answers = [choose(true, `"${first}" "${last}"`, OPEN), choose(false, last, OPEN), choose(false, last, CANCEL)];
  expect(await Promise.all(answers)).toEqual([{ files }, { files: [last] }, { files: [] }]);
});
