import { expect, test } from 'vitest';
import { playWindows } from '../../../test/playWindows';

const names = (documents: unknown) => (documents as { location: string }[][]).map(files => files[0]?.location);

test('the files of a launch reach the page of one window, which waits for the start-up', async () => {
  const play = playWindows();
  const win = play.windows.createFrame({ paths: ['/rapport.pdf', '/plan.pdf'] }, true);
  play.windows.openFromExplorer(['/note.pdf']);
  const page = play.page('rapport.pdf');

  expect(await play.start(page)).toEqual([
    [{ name: 'rapport.pdf', location: '/rapport.pdf', bytes: new Uint8Array([1]) }],
  ]);
  expect(page.lastTold('onOpenPaths')).toEqual([['/plan.pdf', '/note.pdf']]);
  expect(await play.shell.ask(page, 'initialDocuments')).toEqual([]);

  await play.windows.release(win);
  expect(win.visible).toBe(false);
  await play.show(page, 'rapport.pdf', true);
  await play.settle();
  expect(play.shell.windows).toMatchObject([
    {
      visible: true,
      raises: 0,
      current: 'maximized',
      normal: { x: 280, y: 80, width: 1360, height: 880 },
      title: '• rapport.pdf — Ostrel PDF',
    },
  ]);
});

test('a file that cannot be read does not keep the others from opening', async () => {
  const play = playWindows({
    async readPdf(path) {
      if (path.includes('perdu')) throw new Error(`« ${path} » est introuvable.`);
      return { path, name: path, bytes: new Uint8Array() };
    },
  });
  await play.open('[x]');
  const origin = play.page('x');
  await play.shell.ask(origin, 'openPathsElsewhere', ['a', 'perdu1', 'b', 'perdu2'], 'tabs');
  expect(play.strips()).toBe('[x] a perdu1 b perdu2');
  await play.start(play.page('perdu2'));
  await play.start(play.page('b'));
  await play.show(play.page('b'), 'b');
  expect(play.strips()).toBe('x a perdu1 [b]');
  await play.start(play.page('perdu1'));
  await play.settle();
  expect(play.shell.dialogs.boxes).toEqual([]);
  await play.start(play.page('a'));
  await play.show(play.page('a'), 'a');
  await play.settle();
  expect(play.strips()).toBe('x a [b]');
  expect(play.shell.dialogs.boxes).toMatchObject([
    { message: '« perdu2 » est introuvable.\n« perdu1 » est introuvable.', owner: play.shell.windows[0] },
  ]);
});

test('files and commands reach a listening page at once, and wait while it loads', async () => {
  const play = playWindows();
  await play.open('a');
  const page = play.page('a');
  play.windows.openFromExplorer(['/b.pdf']);
  expect(page.lastTold('onOpenPaths')).toEqual([['/b.pdf']]);

  page.kill();
  play.windows.openFromExplorer(['/c.pdf']);
  play.windows.sendCommand('scan');
  play.windows.openFromExplorer(['/d.pdf']);
  play.windows.sendCommand('batch');
  expect(page.lastTold('onRunCommand')).toBeUndefined();
  expect(names(await play.start(page))).toEqual(['/c.pdf']);
  expect(page.lastTold('onOpenPaths')).toEqual([['/d.pdf']]);
  expect(page.told.filter(({ name }) => name === 'onRunCommand').map(({ values }) => values)).toEqual([
    ['scan'],
    ['batch'],
  ]);
});

test('without a window, one opens for what comes', async () => {
  const play = playWindows();
  play.windows.openFromExplorer(['/a.pdf']);
  play.windows.sendCommand('scan');
  const page = play.page('a.pdf');
  expect(names(await play.start(page))).toEqual(['/a.pdf']);
  expect(page.lastTold('onRunCommand')).toEqual(['scan']);
  expect(play.strips()).toBe('[a.pdf]');
});

test('files for a dead page go to a new tab', async () => {
  const play = playWindows();
  await play.open('a');
  const page = play.page('a');
  page.kill();
  page.loadFailed.emit('ERR_FAILED');
  play.windows.openFromExplorer(['/b.pdf']);
  expect(play.strips()).toBe('[a] b.pdf');
  page.close();
  expect(names(await play.start(play.page('b.pdf')))).toEqual(['/b.pdf']);
});

test('documents opened from a page keep their order after its tab', async () => {
  const play = playWindows();
  await play.open('[a] b');
  await play.shell.ask(play.page('a'), 'openElsewhere', [[{ name: 'c' }], [], [{ name: 'd' }]], 'tabs');
  for (const name of ['c', 'd']) {
    expect(play.strips()).toBe('[a] c d b');
    const page = play.page(name);
    expect(await play.start(page)).toEqual([[{ name }]]);
    await play.show(page, name);
  }
  expect(play.strips()).toBe('a c [d] b');
});

test('documents opened in windows are all placed from the window that asked', async () => {
  const play = playWindows();
  const { win } = await play.open('a');
  win.place({ x: 100, y: 100, width: 1200, height: 800 });
  win.setState('maximized');
  win.focused.emit();
  const asked = play.shell.ask(play.page('a'), 'openElsewhere', [[{ name: 'b' }], [{ name: 'c' }]], 'windows');
  await asked;
  for (const page of play.shell.views) await play.shell.ask(page, 'tabReady');
  await play.settle();
  const shown = { visible: true, current: 'maximized', normal: { x: 128, y: 128, width: 1200, height: 800 } };
  expect(play.shell.windows.slice(1)).toMatchObject([shown, shown]);
});

test('a page learns of the documents elsewhere and can tell their pages, follow windows excepted', async () => {
  const play = playWindows();
  const { tabs } = await play.open('[a] b* c');
  const follower = play.windows.addTab(play.windows.newFrame(), undefined, tabs[1]);
  await play.show(follower.view, 'b');
  play.windows.createFrame();

  expect(await play.shell.ask(play.page('a'), 'openDocuments')).toEqual([
    { title: 'b', location: '/b', dirty: true },
    { title: 'c', location: '/c', dirty: false },
  ]);
  expect(await play.shell.ask(play.page('a'), 'applyRedactionsElsewhere')).toBe(2);
  expect(play.page('c').lastTold('onRunCommand')).toEqual(['applyRedactionsQuiet']);
});

test('one tab of the program is the primary one, never a follow window; when it closes, another is at once', async () => {
  const play = playWindows();
  const { tabs } = await play.open('a b');
  const primary = () => Promise.all(play.shell.views.map(view => play.shell.ask(view, 'isPrimaryTab')));
  expect(await primary()).toEqual([true, false]);

  await play.shell.ask(play.page('a'), 'closeTab', play.page('a').id);
  play.windows.addTab(play.windows.newFrame(), undefined, tabs[0]);
  play.windows.createFrame();
  expect((await primary()).slice(1)).toEqual([true, false, false]);

  // Its page can't be shown any more.
  for (const _ of [1, 2]) play.shell.views[1]?.loadFailed.emit('ERR_FAILED');
  expect((await primary()).slice(1)).toEqual([false, false, true]);
});

test('a file that is to be converted reaches the page of a tab that stays, though nothing opens at once', async () => {
  const play = playWindows();
  await play.open('[a]');
  const failed = play.page('a');
  failed.kill();
  failed.loadFailed.emit('ERR_FAILED');
  play.windows.openFromExplorer(['/lettre.docx', '/photo.heic']);
  const page = play.page('lettre.docx');
  expect(await play.start(page)).toEqual([]);
  expect(page.lastTold('onOpenPaths')).toEqual([['/lettre.docx', '/photo.heic']]);
  await play.shell.ask(page, 'openedNothing');
  expect(page.alive).toBe(true);
});
