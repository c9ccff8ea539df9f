import { EventEmitter } from 'node:events';
import { rmSync } from 'node:fs';
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { temporaryProfile } from '../../../test/temporaryFolder';
import { expectRendererExit, onCoreFailed, registerErrorLog, watchShell } from './errorLog';
import { journalFolder, journalOf } from './journal';

temporaryProfile();
beforeEach(() => rmSync(journalFolder(), { recursive: true, force: true }));

/** The journal without its times. */
const written = () =>
  journalOf()
    .tail()
    .replace(/^\S+ \S+ /gm, '');

test('the end of a page’s process is noted, unless it was in order or expected', () => {
  const shell = new FakeShell();
  watchShell(shell);
  const view = shell.createView();
  view.load('interface', { reprise: '1' });
  view.gone.emit('clean-exit', 0);
  expectRendererExit(view.id);
  view.gone.emit('killed', 9);
  expect(written()).toBe('');
  view.gone.emit('crashed', 139);
  expect(written()).toBe(
    'ERREUR [affichage] Processus d’affichage arrêté : crashed (code 139)\n    interface?reprise=1\n',
  );
});

test('the end of the graphics process is noted, unless it was in order', () => {
  const shell = new FakeShell();
  watchShell(shell);
  shell.graphicsGone.emit(true);
  expect(written()).toBe('');
  shell.graphicsGone.emit(false);
  expect(written()).toBe('ERREUR [carte graphique] Processus arrêté de façon inattendue\n');
});

test('errors that nothing has caught are noted, some of them when there are many, and told', async () => {
  const output = vi.spyOn(console, 'error').mockImplementation(() => {});
  const core = new EventEmitter();
  registerErrorLog(core as NodeJS.Process);
  const shown = vi.fn(() => {
    throw new Error('no window');
  });
  onCoreFailed(shown);

  core.emit(
    'uncaughtException',
    Object.assign(new TypeError('x is null'), { stack: 'TypeError: x is null\n    at f' }),
  );
  expect(written()).toBe('ERREUR [processus principal] TypeError: x is null\n    at f\n');
  expect(shown.mock.calls).toEqual([['TypeError: x is null\n    at f']]);
  expect(output.mock.lastCall).toEqual([
    'Ostrel PDF a rencontré un problème\nTypeError: x is null\n    at f\n' +
      'Le détail est noté dans le journal du logiciel (Aide › Journal et rapport).',
  ]);

  for (let count = 0; count < 31; count++) core.emit('unhandledRejection', 'plus de place');
  expect(written().split('[processus principal (promesse)] plus de place\n')).toHaveLength(31);
  expect(output).toHaveBeenCalledTimes(32);
  output.mockRestore();
});
