import { readFileSync, writeFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { playWindows } from '../../../test/playWindows';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { startupPrefsFile } from '../startupPrefs';

function profile(content: string) {
  const startupPrefs = startupPrefsFile(temporaryFolder());
  writeFileSync(startupPrefs.path, content);
  return { startupPrefs, stored: () => readFileSync(startupPrefs.path, 'utf8') };
}

test('the theme colours every window, and the first one of the next launch', async () => {
  const { startupPrefs, stored } = profile('{"ecran":false}');
  const play = playWindows({ startupPrefs });
  await play.open('a');
  await play.open('b');
  expect(play.shell.windows[0]?.colors).toEqual(['#0d182c', '#ffffff']);

  await play.shell.ask(play.page('a'), 'setTheme', 'dark', { background: '#1e1e1e', text: '#fff' });
  expect(play.shell.windows.map(({ colors }) => colors)).toEqual(Array(2).fill(['#1e1e1e', '#fff']));
  expect(play.shell.colorScheme).toBe('dark');
  expect(stored()).toBe('{"ecran":false,"couleurs":{"background":"#1e1e1e","text":"#fff"}}');

  const next = playWindows({ startupPrefs });
  next.windows.createFrame();
  expect(next.shell.windows[0]?.colors).toEqual(['#1e1e1e', '#fff']);
});

test.each(['white', 'rgb(0,0,0)', '#12345', '#0d182g', undefined])('the colour %s changes no window', async text => {
  const { startupPrefs, stored } = profile('no settings');
  const play = playWindows({ startupPrefs });
  await play.open('a');
  await play.shell.ask(play.page('a'), 'setTheme', 'light', { background: '#fff', text });
  expect(play.shell.windows[0]?.colors).toEqual(['#0d182c', '#ffffff']);
  expect(stored()).toBe('no settings');
});
