import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import type { FollowState } from '../../../bridge/followWindows';
import { Signal } from '../../../shared/signal';
import { currentView } from '../../state/openingView';
import { zoomTo } from '../../state/viewer';
import { addFiles } from '../pages/addFiles';
import { followWindowsFeature } from './feature';
import { followOrigin } from './followOrigin';

async function play() {
  const [requests, states] = [new Signal<[number]>(), new Signal<[FollowState]>()];
  const sent: FollowState[] = [];
  const followRelease = vi.fn();
  const origin = playDocuments([followWindowsFeature], {
    onFollowRequest: requests.on,
    followRelease,
    followSend(_, state) {
      sent.push(state);
      states.emit(structuredClone(state));
    },
  });
  await origin.open('/a.pdf', handmade('A B C'));
  zoomTo(origin.app, 2);
  const follower = playDocuments([], {
    onFollowState: states.on,
    async followStart() {
      requests.emit(2);
      return { copy: 2 };
    },
  });
  onTestFinished(followOrigin(follower.app));
  const inStep = () => vi.waitFor(() => expect(follower.state().pages).toEqual(origin.state().pages));
  await inStep();
  return { origin, follower, sent, states, inStep, followRelease };
}

test('a follow window starts in the view of its origin, and is sent each file and each page once', async () => {
  const { origin, follower, sent, inStep, followRelease } = await play();
  expect(follower.app.get(currentView).zoom).toBe(2);
  const shape = ({ sources, pages, extras }: FollowState) => [
    sources.filter(({ bytes }) => bytes).length,
    pages.filter(page => typeof page !== 'string').length,
    !!extras,
  ];

  origin.select(0);
  for (let count = 0; count < 9; count++) origin.app.command('rotateRight');
  await inStep();
  await addFiles(origin.app, [{ name: 'b.pdf', bytes: handmade('D E') }]);
  await inStep();
  origin.reverse();
  await inStep();
  expect(sent.map(shape)).toEqual([
    [1, 3, true],
    [0, 1, false],
    [1, 2, false],
    [0, 0, false],
  ]);

  expect(followRelease).not.toHaveBeenCalled();
  origin.app.doc.close();
  expect(followRelease).toHaveBeenCalledOnce();
});

test('one that has lost track asks for the whole document again', async () => {
  const { sent, states, inStep } = await play();
  states.emit({ full: false, sources: [], pages: ['inconnue'], title: '' });
  await vi.waitFor(() => expect(sent.map(({ full }) => full)).toEqual([true, true]));
  await inStep();
});
