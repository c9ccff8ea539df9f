import { expect, test } from 'vitest';
import { FakeView } from '../../../test/fakeShell';
import { PRINT_DIALOG_OPEN } from '../../bridge/journal';
import {
  activityDetail,
  activityText,
  forgetActivity,
  hungStack,
  recordActivity,
  shortStack,
  waitingOnSystemDialog,
} from './activity';

type Note = [kind: 'start' | 'step' | 'end', text: string, at: number];
let pages = 0;
function pageThatNoted(...notes: Note[]) {
  const view = new FakeView(++pages);
  for (const [kind, text, at] of notes) recordActivity(view.id, kind, text, at);
  return view;
}

const steps = Array.from({ length: 10 }, (_, index): Note => ['step', `S${index + 1}`, 1000 + index]);

test.each<[string, Note[], string]>([
  ['a page that did nothing', [], 'action en cours : aucune (interface au repos)'],
  ['an end without an action', [['end', 'A', 0]], 'action en cours : aucune (interface au repos)'],
  ['an action', [['start', 'A', 42_600]], 'action en cours : A (depuis 400 ms)'],
  [
    'an action with many steps',
    [['start', 'A', 1000], ...steps, ['step', 'S11', 41_500]],
    'action en cours : A (depuis 42,0 s) › S11 (depuis 1,5 s)\nétapes précédentes : S4 → S5 → S6 → S7 → S8 → S9 → S10',
  ],
  [
    'an action that has ended',
    [
      ['start', 'A', 0],
      ['step', 'S1', 1],
      ['step', 'S2', 2],
      ['end', 'A', 41_000],
    ],
    'action en cours : aucune (interface au repos)\ndernière action : A, finie il y a 2,0 s\nses étapes : S1 → S2',
  ],
  [
    'a step after the end of an action',
    [
      ['start', 'A', 0],
      ['end', 'A', 1],
      ['step', 'T', 41_000],
    ],
    'action en cours : T (depuis 2,0 s) › T (depuis 2,0 s)',
  ],
])('%s', async (_, notes, detail) => expect(await activityDetail(pageThatNoted(...notes), 43_000)).toBe(detail));

test('the detail ends with what the process uses, also of a page forgotten meanwhile', async () => {
  const view = pageThatNoted(['start', 'A', 0]);
  view.use = { memoryBytes: 300.4 * 1024 ** 2, cpuSeconds: 12.34 };
  const detail = activityDetail(view, 1500);
  forgetActivity(view.id);
  expect(await detail).toBe(
    'action en cours : A (depuis 1,5 s)\n' +
      "processus d'affichage : 300 Mo de mémoire, 12,3 s de processeur depuis son lancement",
  );
  expect(activityText(view.id)).toBeUndefined();
});

test('a page waits for the system while its print dialog is the current step', () => {
  const { id } = pageThatNoted(['start', 'Imprimer', 0], ['step', PRINT_DIALOG_OPEN, 1]);
  expect(waitingOnSystemDialog(id)).toBe(true);
  recordActivity(id, 'end', 'Imprimer');
  expect(waitingOnSystemDialog(id)).toBe(false);
});

test.each([
  ['at f (file:///C:/Program%20Files%20(x86)/Ostrel/page.js:10:5)', 'at f (page.js:10:5)'],
  ['  at http://ostrel.localhost/assets/page.js?v=a/b:10:5\r', 'at page.js:10:5'],
  ['at async Promise.all (index 0)', 'at async Promise.all (index 0)'],
])('the call %s', (call, expected) => expect(shortStack(`\n${call}\n\n`)).toBe(expected));

test('the stack of a page that does not answer', async () => {
  const view = pageThatNoted();
  view.stack = Array(30).fill('    at f (file:///a/b.js:1:2)').join('\n');
  expect(await hungStack(view)).toBe(`pile JavaScript :\n${Array(25).fill('at f (b.js:1:2)').join('\n')}`);
  view.stack = 'no call';
  expect(await hungStack(view)).toBe('');
  view.callStack = () => Promise.reject(new Error('gone'));
  expect(await hungStack(view)).toBe('');
});
