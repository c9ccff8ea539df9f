/*
 * Checks with fake timers how long the status bar keeps what it says. An ordinary sentence goes
 * with time or with a change of the document, while a notice and an error outlast ten minutes and
 * go after a later action.
 */
import { flushSync } from 'react-dom';
import { expect, onTestFinished, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import { documentState } from '../../state/document/document';
import { setNotice, setStatus } from '../../state/frame/status';
import { frameFeature } from '../frame/feature';
import { StatusBar } from './StatusBar';

test('a sentence goes once it has been read, or is no longer true; a notice waits for the next action', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { app } = playWindow([frameFeature, { commands: { about: () => {} } }]);
  const host = draw(app, <StatusBar />);
  const said = () => host.querySelector('[role=status]')?.textContent;
  const after = (seconds: number) => flushSync(() => vi.advanceTimersByTime(1000 * seconds));

  // These 17 characters are given 8 + 2 = 10 seconds: the sentence is still there after 6 and gone
  // after 12.
  flushSync(() => setStatus(app, 'Page 3 supprimée.'));
  after(6);
  expect(said()).toBe('Page 3 supprimée.');
  after(6);
  expect(said()).toBe('');

  flushSync(() => setStatus(app, 'Page 3 supprimée.'));
  flushSync(() => app.set(documentState, { revision: {} }));
  expect(said()).toBe('');

  flushSync(() => setNotice(app, 'Fichier introuvable.'));
  after(600);
  expect(said()).toBe('Fichier introuvable.');
  await app.command('about');
  after(12);
  expect(said()).toBe('');

  await app.run('envoi', async () => {
    throw new Error('refusé');
  });
  after(600);
  expect(said()).toBe('Erreur (envoi) : refusé');
  await app.run('envoi', async () => {});
  // No time passes here: the action that succeeds is enough to remove the error.
  after(0);
  expect(said()).toBe('');
});
