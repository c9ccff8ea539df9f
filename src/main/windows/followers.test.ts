import { expect, test } from 'vitest';
import type { FakeView } from '../../../test/fakeShell';
import { playWindows } from '../../../test/playWindows';

async function follow(titles: string) {
  const play = playWindows();
  const { tabs } = await play.open(titles);
  const open = async () => {
    const tab = play.windows.addTab(play.windows.newFrame(), undefined, tabs[0]);
    await play.show(tab.view, 'a', true);
    return tab;
  };
  return { play, open };
}

test('the windows of one document are numbered, and the origin learns when the last other one has gone', async () => {
  const { play, open } = await follow('[a*]');
  const second = await open();
  await open();
  expect(play.strips()).toBe('[a:1*] | [a:2] | [a:3]');
  expect(play.shell.windows[0]?.title).toBe('• a:1 — Ostrel PDF');
  expect(play.shell.views[1]?.loads[0]?.query).toEqual({ suivi: '1' });

  second.view.close();
  await open();
  expect(play.strips()).toBe('[a:1*] | [a:3] | [a:4]');
  const origin = play.page('a:1');
  for (const title of ['a:3', 'a:4']) {
    expect(origin.lastTold('onFollowEnd')).toBeUndefined();
    await play.shell.ask(play.page(title), 'closeTab', play.page(title).id);
  }
  expect(origin.lastTold('onFollowEnd')).toEqual([]);
  expect(play.strips()).toBe('[a*]');
});

test.each([
  ['its tab closes', '[b]'],
  ['its page fails', 'a [b]'],
])('follow windows go with their document when %s', async (how, left) => {
  const { play, open } = await follow('a [b]');
  await open();
  const origin = play.page('a:1');
  if (how === 'its page fails') origin.kill();
  else await play.shell.ask(play.page('b'), 'closeTab', origin.id);
  expect(play.strips()).toBe(left);
});

test('a window that others only follow is the last one', async () => {
  const { play, open } = await follow('[a*]');
  await open();
  play.shell.windows[0]?.closeAsked.emit();
  await play.settle();
  expect(play.shell.dialogs.boxes[0]?.buttons).toContain('Quitter sans enregistrer');
});

test('a document goes from its tab to its own follow windows, and nowhere else', async () => {
  const play = playWindows();
  await play.open('a [b]');
  const { shell } = play;
  const [origin, stranger] = [play.page('a'), play.page('b')];
  await shell.ask(origin, 'followOpen');
  const second = shell.views.at(-1) as FakeView;
  await shell.ask(second, 'followOpen');
  const third = shell.views.at(-1) as FakeView;
  expect([await shell.ask(third, 'followStart'), await shell.ask(stranger, 'followStart')]).toEqual([
    { copy: 3 },
    null,
  ]);
  expect(origin.lastTold('onFollowRequest')).toEqual([third.id]);

  for (const [from, to, state] of [
    [origin, null, 1],
    [origin, third.id, 2],
    [origin, stranger.id, 3],
    [second, null, 4],
    [stranger, third.id, 5],
  ] as const)
    await shell.ask(from, 'followSend', to, state);
  const received = ({ told }: FakeView) => told.flatMap(({ name, values }) => (name === 'onFollowState' ? values : []));
  expect([second, third, stranger].map(received)).toEqual([[1], [1, 2], []]);
  await shell.ask(origin, 'followRelease');
  expect(play.strips()).toBe('a [b]');
});
