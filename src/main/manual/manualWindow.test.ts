import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { manualMembers } from '../../bridge/manual';
import { speakLanguage } from '../i18n';
import { serve } from '../shell/serve';
import { createManual } from './manualWindow';

afterEach(() => speakLanguage('fr'));

function play(...files: string[]) {
  const shell = new FakeShell();
  const folder = temporaryFolder();
  for (const name of files) writeFileSync(join(folder, name), name);
  serve(shell, manualMembers, createManual(shell, folder));
  const tab = shell.createView();
  const owner = shell.createWindow({ bounds: { x: 0, y: 0, width: 1000, height: 600 } });
  owner.add(tab);
  owner.reveal();
  const ask = (topic?: string) => shell.ask(tab, 'openManual', topic);
  /** What the window of the manual shows. */
  const read = async () => {
    const { pdf, topic } = (await shell.ask(shell.views.at(-1) ?? tab, 'readManual')) as {
      pdf: Uint8Array;
      topic: string;
    };
    return [String(pdf), topic];
  };
  return { shell, folder, owner, tab, ask, read };
}

test('one window shows the section asked for last, and goes with its owner', async () => {
  const { shell, owner, ask, read } = play('manuel.pdf');
  await ask('s-ocr');
  expect(await read()).toEqual(['manuel.pdf', 's-ocr']);
  const [, manual] = shell.windows;
  await ask('s-ocr');
  await ask('ch-pages');
  expect([shell.windows.length, manual?.raises]).toEqual([2, 2]);
  expect(shell.views.at(-1)?.told.map(({ values }) => values)).toEqual([['s-ocr'], ['ch-pages']]);

  manual?.closeAsked.emit();
  expect([manual?.alive, owner.raises]).toEqual([false, 1]);
  await ask();
  owner.destroy();
  expect(shell.windows.map(({ alive }) => alive)).toEqual([false, false, false]);
});

test.each(['a'.repeat(41), 'S-ocr', 's ocr', 's-ocr#'])('the place %j is none', async topic => {
  const { ask, read } = play('manuel.pdf');
  await ask(topic);
  expect(await read()).toEqual(['manuel.pdf', '']);
});

test('the manual comes in the language of the program, else in French, and a missing one is told', async () => {
  const { shell, folder, tab, ask, read } = play('manuel.pdf', 'manuel.de.pdf');
  for (const [language, file] of [
    ['de', 'manuel.de.pdf'],
    ['es', 'manuel.pdf'],
  ] as const) {
    speakLanguage(language);
    await ask();
    expect((await read())[0]).toBe(file);
    shell.windows.at(-1)?.destroy();
  }
  speakLanguage('fr');
  rmSync(join(folder, 'manuel.pdf'));
  await expect(ask()).rejects.toThrow('introuvable');
  await expect(shell.ask(tab, 'readManual')).rejects.toThrow('not the window');
});
