import { expect, test } from 'vitest';
import { playWindow } from '../../../test/playWindow';
import { PasswordError } from '../../core/pdf/encryption/passwordError';
import { busy, setStatus } from '../state/frame/status';
import type { ActionWindow, AppWindow } from './appWindow';
import { cancelActions } from './runner';

function play() {
  const journal: string[] = [];
  const activity: string[] = [];
  const window = playWindow([], {
    logEvent: ({ level, message }) => void journal.push(`${level} ${message.replace(/\d+ ms/, '…')}`),
    noteActivity: (kind, text) => void activity.push(`${kind} ${text}`),
  });
  return { ...window, journal, activity };
}

/** An action that lasts until the test ends it. */
function begin(app: AppWindow, label: string) {
  const outcome = { given: {} as ActionWindow, end() {}, fail(_error: unknown) {} };
  const ended = app.run(label, given => new Promise<void>((end, fail) => Object.assign(outcome, { given, end, fail })));
  return { ...outcome, ended };
}

const named = (name: string) => Object.assign(new Error('No password given'), { name });

test('an action keeps the window busy, shows its steps, and its result at the end', async () => {
  const { app, said, journal } = play();
  const { given, end, ended } = begin(app, 'envoi');
  setStatus(given, 'Envoyé.');
  expect([app.get(busy), said()]).toEqual([true, 'Traitement en cours…']);
  const step = given.track('Pages');
  step(0, 3);
  expect(said()).toBe('Pages : 1/3…');
  step(3, 3);
  expect(said()).toBe('Pages : 3/3…');

  end();
  expect([await ended, app.get(busy), said()]).toEqual([true, false, 'Envoyé.']);
  expect(journal).toEqual(['INFO envoi : terminé en …']);

  step(1, 3);
  expect(said()).toBe('Envoyé.');
});

test.each([
  [new Error('Le disque est plein.'), 'Le disque est plein.'],
  [new PasswordError('faux'), 'mot de passe requis ou incorrect'],
  [named('PasswordException'), 'mot de passe requis ou incorrect'],
  [named('InvalidPDFException'), "ce fichier n'est pas un PDF valide"],
  [new Error('annulé'), 'annulé'],
  [new RangeError(), 'RangeError'],
  [404, '404'],
])('the failure %s is reported, and its caller told', async (error, text) => {
  const { app, said, journal } = play();
  const succeeded = await app.run('ouverture', () => {
    throw error;
  });
  expect([succeeded, app.get(busy), said()]).toEqual([false, false, `Erreur (ouverture) : ${text}`]);
  expect(journal).toEqual([`AVERT ouverture : échec après … : ${text}`]);
});

test('a flow within a flow stops the outer one when it fails, and leaves it busy when it does not', async () => {
  const { app, said, activity } = play();
  const open = (app: AppWindow, name: string) =>
    app.run('ouverture', async () => {
      if (name === 'abîmé') throw new Error('illisible');
    });
  const convert = (name: string) =>
    app.run('conversion', async app => {
      await open(app, name);
      expect([app.get(busy), activity.at(-1)]).toEqual([true, 'start conversion']);
      setStatus(app, `${name} converti.`);
    });

  expect([await convert('plan'), said()]).toEqual([true, 'plan converti.']);
  expect([await convert('abîmé'), said()]).toEqual([false, 'Erreur (conversion) : illisible']);
});

test('a flow that outlives the one that began it reports for itself', async () => {
  const { app, said } = play();
  const outer = begin(app, 'conversion');
  const inner = begin(outer.given, 'ouverture');
  outer.end();
  await outer.ended;
  expect(app.get(busy)).toBe(true);
  inner.fail(new Error('illisible'));
  expect([await inner.ended, said()]).toEqual([false, 'Erreur (ouverture) : illisible']);
});

test('a cancel ends an action at its next step, also in a flow that it begins later; no other is concerned', async () => {
  const { app, said, journal } = play();
  const done: number[] = [];
  const recognise = (cancelAt?: number) =>
    app.run('lot', async app => {
      for (const page of [0, 1, 2]) {
        await app.run('page', async app => app.track('page')(page, 3));
        done.push(page);
        if (page === cancelAt) cancelActions(app);
      }
    });

  expect([await recognise(0), done, said()]).toEqual([false, [0], 'Annulé (lot).']);
  expect(journal.at(-1)).toBe('INFO lot : annulé après …');
  // After its last step nothing is left to stop.
  expect([await recognise(2), await recognise()]).toEqual([true, true]);
});

test('of two actions at once, each keeps its progress, and a success hides no failure', async () => {
  const { app, said } = play();
  const [first, second] = [begin(app, 'ajout'), begin(app, 'envoi')];
  first.given.track('ajout')(1, 5);
  second.given.track('envoi')(0, 2);
  second.fail(new Error('refusé'));
  await second.ended;
  expect(said()).toBe('ajout : 2/5…');

  setStatus(app, '5 pages ajoutées.');
  first.end();
  await first.ended;
  expect(said()).toBe('Erreur (envoi) : refusé — 5 pages ajoutées.');
});
