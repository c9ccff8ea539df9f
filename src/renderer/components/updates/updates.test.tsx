/*
 * Tests the update dialog and the watch for new versions in a played window, with a core whose
 * downloads end on demand. `play` sets up the window and draws the start offers; `says` then waits
 * for words in the open dialog, and `answer` is given such words and the button to press. The
 * `updater` and the session choices are shared by all tests, so they are reset after each one.
 * Where delays matter, the timers are faked and moved on by hand.
 */
import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { playWindow, showPages } from '../../../../test/playWindow';
import type { Desktop } from '../../../bridge/contract';
import { Signal } from '../../../shared/signal';
import { documentState } from '../../state/document/document';
import { statusLine } from '../../state/frame/status';
import { clearSessionChoices } from '../../state/storage/sessionChoices';
import { updater } from '../../state/updates';
import { until } from '../../window/slices';
import { accessibilityFeature, screenReaderPrompt } from '../accessibility/feature';
import { documentFeature } from '../document/feature';
import { isAtRest } from '../files/opening/openDocuments';
import { defaultAppPrompt, workstationFeature } from '../workstation/feature';
import { watchUpdates } from './watchUpdates';

// Keeps the real module except for the two flags, which are forced on.
vi.mock('../../startUp', async original => ({ ...(await original<object>()), hasHelper: true, hasUpdates: true }));

const check = {
  current: '1.0',
  latest: '1.1',
  upToDate: false,
  url: 'https://maj.example/a.exe',
  notes: '**Neuf**',
  date: null,
};

// An open step or an offer already made would otherwise carry over and change what the next test
// sees.
afterEach(() => {
  vi.useRealTimers();
  updater.close();
  clearSessionChoices();
});

/**
 * Gives a signal that aborts when the test ends, so that the interval and the listeners of
 * `watchUpdates` do not outlive it.
 */
function untilEnd() {
  const leaving = new AbortController();
  onTestFinished(() => leaving.abort());
  return leaving.signal;
}

/** The dialog that is open says this. */
const says = (words: string) =>
  vi.waitFor(() => expect(document.querySelector('[role=dialog]')?.textContent).toContain(words));

/** The core's service, whose downloads end as the test wants. */
function play(members: Partial<Desktop> = {}) {
  const progress = new Signal<[number, number]>();
  // Both do nothing until a download starts. Each call of `downloadUpdate` then replaces them with
  // the ends of its own promise, so they act on the latest download.
  const end = { succeed() {}, fail(_: Error) {} };
  const core = {
    downloadUpdate: vi.fn(
      () =>
        new Promise<{ version: string }>((resolve, fail) => {
          Object.assign(end, { succeed: () => resolve({ version: '1.1' }), fail });
        }),
    ),
    cancelUpdate: vi.fn(() => end.fail(new Error('interrompu'))),
    restartToUpdate: vi.fn(async () => {}),
  };
  // `members` come last, so that a test can replace any of the answers given here.
  const { app, platform } = playWindow([documentFeature, accessibilityFeature, workstationFeature], {
    isPrimaryTab: async () => true,
    isDefaultPdfApp: async () => null,
    onUpdateProgress: progress.on,
    ...core,
    ...members,
  });
  // The update dialog is reached through this one, where it competes with the other offers of the
  // start.
  const StartOffer = accessibilityFeature.dialogs?.startOffer as () => ReactNode;
  draw(app, <StartOffer />);
  return { app, platform, core, progress, end };
}

test('an update is offered, received, installed; what fails says why and can be tried again', async () => {
  const { core, platform, progress, end } = play();
  updater.offer(check);
  await says('La version 1.1 est disponible. Vous utilisez la version 1.0.Neuf');
  await answer('1.1', 'Mettre à jour maintenant');
  // Pressed twice, and offered once more meanwhile.
  await updater.install(platform, check);
  updater.offer(check);
  flushSync(() => progress.emit(13_107_200, 52_428_800));
  await says('25 % — 13 Mo sur 50 Mo');
  // A total that is not a number means that the size is unknown: the percentage goes, the amount
  // received stays.
  flushSync(() => progress.emit(13_107_200, Number.NaN));
  // `textContent` joins the parts without spaces: the end of the first paragraph, the hint, then
  // the label of the button.
  await says('…13 MoAnnuler');

  end.fail(new Error('Le serveur ne répond pas.'));
  await answer('Le serveur ne répond pas.', 'Réessayer');
  await says('Téléchargement');
  // This time the download succeeds and the restart fails, which must lead to the same error step
  // with its own message.
  core.restartToUpdate.mockRejectedValueOnce(new Error('Le fichier a changé.'));
  end.succeed();
  await answer('Le fichier a changé.', 'Réessayer');
  end.succeed();
  await says('Installation de la version 1.1 : Ostrel PDF se ferme');
  // One download for the first press and one for each of the two retries; the second `install`
  // during the first download added none.
  expect(core.downloadUpdate).toHaveBeenCalledTimes(3);
});

test('a download that is cancelled says nothing and closes nothing, even if it was complete', async () => {
  const { core, platform, end } = play();
  void updater.install(platform, check);
  await answer('Téléchargement', 'Annuler');
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull());

  // The download completes at the very moment it is cancelled: its promise resolves instead of
  // failing, and still no restart may follow.
  core.cancelUpdate.mockImplementationOnce(() => end.succeed());
  void updater.install(platform, check);
  await answer('Téléchargement', 'Annuler');
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull());
  expect(core.restartToUpdate).not.toHaveBeenCalled();
});

test('who reads a document is offered nothing before he has closed it, and a line tells of the update', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'clearTimeout', 'Date'] });
  const { app } = play({ isDefaultPdfApp: async () => false, checkUpdates: async () => check });
  await until(app, isAtRest, atRest => atRest);
  showPages(app, 1);
  watchUpdates(app, untilEnd());
  // A minute passes with a document open. The version has been found by then, yet only the status
  // line tells of it.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(document.querySelector('[role=dialog]')).toBeNull();
  expect(app.get(statusLine)).toBe('La version 1.1 est disponible : Fichier › À propos.');
  app.set(documentState, { pages: [], file: null });
  // With the document closed, both offers of the start come through. Their order is left open, so
  // the titles are collected and compared sorted.
  const offers: unknown[] = [];
  for (const _each of [1, 2]) {
    await says('Plus tard');
    offers.push(document.querySelector('[role=dialog] h2')?.textContent);
    await answer('', 'Plus tard');
  }
  expect(offers.sort()).toEqual(['Logiciel PDF par défaut', 'Mise à jour d’Ostrel PDF']);
});

test('of the offers at the start one is shown at a time', async () => {
  const openDefaultAppsSettings = vi.fn(async () => {});
  const { app } = play({ openDefaultAppsSettings });
  // The three are opened in one order and shown in the reverse: the screen reader first, the
  // update last.
  updater.offer(check);
  app.set(defaultAppPrompt, { open: true });
  app.set(screenReaderPrompt, { open: true });
  await answer('Un lecteur d’écran est actif', 'Fermer');
  await says('n’est pas le logiciel qui ouvre vos fichiers PDF');
  // Ticks the box in the dialog, which is what keeps the question from coming back in the second
  // half of the test.
  flushSync(() => document.querySelector<HTMLElement>('[role=dialog] input')?.click());
  await answer('PDF', 'Choisir Ostrel PDF');
  expect(openDefaultAppsSettings).toHaveBeenCalledOnce();
  await answer('La version 1.1', 'Plus tard');

  // He did not want to be asked again.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const isDefaultPdfApp = vi.fn(async () => false);
  // A second window after that choice: ten seconds pass without it asking whether it is the
  // default program.
  play({ isDefaultPdfApp });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(isDefaultPdfApp).not.toHaveBeenCalled();
});

test('the page that has the role looks for updates, and offers each version once', async () => {
  // `Date` is faked along with the timers because the watch measures the hour between two looks
  // with `Date.now()`.
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'clearTimeout', 'Date'] });
  let isPrimary = false;
  const checkUpdates = vi.fn(async () => check);
  // `isPrimaryTab` reads the variable at each call, so the role can arrive in the middle of the
  // test.
  const { app } = play({ isPrimaryTab: async () => isPrimary, checkUpdates });
  watchUpdates(app, untilEnd());
  await vi.advanceTimersByTimeAsync(10_000);
  // The first tab has closed.
  isPrimary = true;
  // This focus comes ten seconds after the first look. That look counts although the page did not
  // have the role, so nothing happens within the hour.
  dispatchEvent(new Event('focus'));
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect(checkUpdates).not.toHaveBeenCalled();
  // An hour and ten seconds have now passed since the first look, more than the hour that has to
  // lie between, so this focus starts a new one.
  dispatchEvent(new Event('focus'));
  await vi.advanceTimersByTimeAsync(1000);
  // Who types is not interrupted.
  dispatchEvent(new KeyboardEvent('keydown'));
  // One second after the key press there is still no dialog: the offer is waiting for a free
  // moment.
  await vi.advanceTimersByTimeAsync(1000);
  expect(document.querySelector('[role=dialog]')).toBeNull();
  await vi.advanceTimersByTimeAsync(1000);
  await answer('La version 1.1', 'Plus tard');

  // In these four hours the interval fires once, which makes the second check. The version is
  // already among the session choices, so no dialog returns.
  await vi.advanceTimersByTimeAsync(4 * 3_600_000);
  expect(checkUpdates).toHaveBeenCalledTimes(2);
  expect(document.querySelector('[role=dialog]')).toBeNull();
});
