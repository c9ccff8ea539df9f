/*
 * Plays the keys, commands and state changes of the window against a window from playWindow, and
 * reads back what the user would notice: commands that ran, the status line, the focus, the bars.
 * Each test passes in just the features it needs, some with commands or screens of its own that
 * record being asked for. A key enters at the body or at a field and bubbles to the listeners that
 * frameFeature sets up, so it takes the same way as a real press. Where an answer comes through a
 * promise or a timer, the test polls, awaits or moves fake time on before it looks.
 */
import { flushSync } from 'react-dom';
import { expect, onTestFinished, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { playWindow, showPages } from '../../../../test/playWindow';
import type { PageRef } from '../../../core/document/pageRef';
import type { CommandId } from '../../commands';
import { authorState } from '../../state/comments/author';
import { documentState } from '../../state/document/document';
import { advancedEditor, backstage, docBars, reading, windowNumber } from '../../state/frame/frame';
import { ribbonMode } from '../../state/frame/ribbon';
import { selection, selectPageInView, selectPages } from '../../state/selection';
import { chooseTool, toolSettings } from '../../state/tools';
import { mainViewer, type ViewerHandle, viewPosition, viewSettings } from '../../state/viewer/viewer';
import { cancelActions, holdAsSave } from '../../window/runner';
import { clipboardFeature } from '../clipboard/feature';
import { readingFeature } from '../reading/feature';
import { ribbonFeature } from '../ribbonTabs/feature';
import { selectionFeature } from '../selection/feature';
import { StatusBar } from '../statusBar/StatusBar';
import { TitleBar } from '../titleBar/TitleBar';
import { Frame, MainArea } from './Frame';
import { frameFeature } from './feature';

/**
 * True when somebody took the key. dispatchEvent returns false after preventDefault, hence the
 * negation, and without cancelable preventDefault would have no effect. The body is the target, so
 * no field has a first claim to the key.
 */
const press = (key: string, more: KeyboardEventInit = {}) =>
  !document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more }));

/**
 * To be called before the window sets its timers, since those set earlier would run on real time.
 * The real timers come back even when the test fails.
 */
function fakeTime() {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
}

test('from outside only a few commands can be asked for', async () => {
  const ran: string[] = [];
  // Does nothing until the window subscribes and hands over its listener.
  let send = (_id: string) => {};
  const commands = { open: () => ran.push('open'), batch: () => ran.push('batch'), new: () => ran.push('new') };
  playWindow([frameFeature, { commands }], {
    takeStartupCommand: async () => 'batch',
    onRunCommand(listener) {
      send = listener;
      return () => {};
    },
  });
  // A command exists for "new" too, yet it must not run from outside. "constructor" is a name that
  // plain objects inherit, so looking it up carelessly in a table would find something.
  for (const id of ['new', 'constructor', 'open']) send(id);
  // "open" is sent at once, while "batch" waits for the promise of the startup command and so
  // comes second.
  await expect.poll(() => ran).toEqual(['open', 'batch']);
});

// With nothing stored the name of the account signs. A stored name such as Durand goes before it,
// unless the account is preferred.
test.each([
  [undefined, false, 'compte'],
  ['', false, ''],
  ['Durand', false, 'Durand'],
  ['Durand', true, 'compte'],
])(
  'with the stored author %j and the account preferred (%s), comments are signed %j',
  async (stored, systemAuthor, author) => {
    // Storing undefined would write the word "undefined" as a name, so that row leaves the key
    // out.
    if (stored !== undefined) localStorage.setItem('quorvin-pdf.auteur', stored);
    localStorage.setItem('ostrel.commentaires.options', JSON.stringify({ systemAuthor }));
    const { app } = playWindow([frameFeature], { userName: async () => 'compte' });
    // The name of the account comes from a promise. One timeout lets it arrive before the state is
    // read.
    await new Promise(resolve => setTimeout(resolve));
    expect(app.get(authorState).author).toBe(author);

    // Typed in another tab.
    localStorage.setItem('quorvin-pdf.auteur', 'Roux');
    // Browsers tell only the other tabs about a change to the storage, so here the event has to be
    // sent by hand.
    dispatchEvent(new StorageEvent('storage', { key: 'quorvin-pdf.auteur' }));
    await expect.poll(() => app.get(authorState).author).toBe(systemAuthor ? 'compte' : 'Roux');
  },
);

test('fields, objects and comments are asked in this order for the clipboard, by key and by command', async () => {
  const offers: string[] = [];
  // Notes that it was asked, and takes just the one action it was given.
  const taking = (name: string, what: string) => (_app: unknown, action: string) => {
    offers.push(`${name} ${action}`);
    return action === what;
  };
  // Written in another order than the one expected below, so that the order of the keys in this
  // object can't make the test pass.
  const clipboards = {
    comments: taking('comments', ''),
    fields: taking('fields', ''),
    objects: taking('objects', 'paste'),
  };
  const { app, said } = playWindow([frameFeature, clipboardFeature, { clipboards }]);
  showPages(app, 1);
  expect(press('v', { ctrlKey: true })).toBe(true);
  app.command('cut');
  // For the paste, the objects take it and the comments are not asked any more. Nobody takes the
  // cut, so all three are asked, and the user is told to select something first.
  expect(offers).toEqual(['fields paste', 'objects paste', 'fields cut', 'objects cut', 'comments cut']);
  expect(said()).toMatch(/^Sélectionnez d’abord du texte/);
});

test('whoever copies pages by key or by command is told how, unless a click in the view has selected them', () => {
  const { app, said } = playWindow([frameFeature, clipboardFeature]);
  const [page] = showPages(app, 2) as [PageRef, PageRef];
  selectPageInView(app, page.id, { shiftKey: false, ctrlKey: false });
  // After a click in the view the key is left alone, and the command speaks of text and not of
  // pages.
  expect(press('c', { ctrlKey: true })).toBe(false);
  app.command('copy');
  expect(said()).toMatch(/^Sélectionnez d’abord du texte/);
  // The same page, now selected by other means than the click: the key is taken and the advice
  // about pages appears.
  selectPages(app, [page]);
  expect(press('c', { ctrlKey: true })).toBe(true);
  expect(said()).toMatch(/^Pour copier ou déplacer des pages/);
});

test('in a field, Ctrl+F and Ctrl+S do their work before the next key comes, the save once the field has told its text', async () => {
  const ran: string[] = [];
  const { app } = playWindow([
    frameFeature,
    { commands: { find: () => ran.push('find'), save: () => ran.push('save') } },
  ]);
  showPages(app, 1);
  const field = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => field.remove());
  // Tells its text one microtask after the blur, as a field does whose value is handed on by a
  // promise. A save that ran within the key press would miss it.
  field.addEventListener('blur', () => queueMicrotask(() => ran.push('told')));
  for (const key of ['f', 's']) {
    field.focus();
    field.dispatchEvent(new KeyboardEvent('keydown', { key, ctrlKey: true, bubbles: true, cancelable: true }));
    // Escape would give up what was typed. It comes after what is done at once, but before any timeout.
    for (let turn = 0; turn < 5; turn++) await Promise.resolve();
    ran.push('next key');
  }
  // For Ctrl+F the search runs within the key press, before the microtask that tells the text. For
  // Ctrl+S the command is itself queued after the blur, so it comes behind "told" but still ahead
  // of the next key.
  expect(ran).toEqual(['find', 'told', 'next key', 'told', 'save', 'next key']);
});

test('Escape ends long work, but not the writing of a file that the user has asked for', async () => {
  const { app } = playWindow([frameFeature]);
  // Starts an action within an action. The inner one ends only when its signal aborts, so whatever
  // ends here was cancelled.
  const begin = (isSave: boolean) =>
    app.run('travail', async app => {
      if (isSave) holdAsSave(app);
      // What it consists of is held with it.
      await app.run(
        'partie',
        ({ signal }) => new Promise((_, stop) => signal.addEventListener('abort', () => stop(signal.reason))),
      );
    });
  const ended: string[] = [];
  const work = begin(false).then(() => ended.push('work'));
  const save = begin(true).then(() => ended.push('save'));
  press('Escape');
  // A cancelled action resolves and does not reject, or this would throw.
  await work;
  expect(ended).toEqual(['work']);
  // Without the option to spare saves, which Escape passes, the save is cancelled as well. That
  // also lets the test end.
  cancelActions(app);
  await save;
});

test('after Ctrl+S one writes on where one was, also in a field that selects its text when one comes', () => {
  const { app } = playWindow([frameFeature, { commands: { save() {} } }]);
  showPages(app, 1);
  const field = document.body.appendChild(document.createElement('textarea'));
  onTestFinished(() => field.remove());
  field.value = 'Trois';
  // The save makes the field lose the focus and get it back, which runs this again and marks the
  // whole word.
  field.addEventListener('focus', () => field.select());
  field.focus();
  field.setSelectionRange(5, 5);
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 's', ctrlKey: true, bubbles: true, cancelable: true }));
  expect(document.activeElement).toBe(field);
  // With the word still marked the selection would start at 0, and the next letter would replace
  // it. At 5 the caret is back behind "Trois".
  expect(field.selectionStart).toBe(5);
});

test('F9 first ends reading mode, then brings back what the document has hidden, and only then folds the ribbon', () => {
  const { app } = playWindow([frameFeature, ribbonFeature]);
  app.set(reading, { readingMode: true });
  app.set(docBars, { hidden: { menubar: true, toolbar: false, windowUi: false } });
  // Pressed four times, with the state noted after each: reading mode, whether bars are hidden,
  // the ribbon. The fourth press unfolds what the third has folded.
  const states = ['F9', 'F9', 'F9', 'F9'].map(key => {
    press(key);
    return [app.get(reading).readingMode, !!app.get(docBars).hidden, app.get(ribbonMode).mode].join();
  });
  expect(states).toEqual(['false,true,full', 'false,false,full', 'false,false,collapsed', 'false,false,full']);
});

// Three pages, starting at index 0, looked at after each of four intervals. Without the loop it
// stays at 2; with it, 0 follows 2.
test.each([
  [false, [1, 2, 2, 2]],
  [true, [1, 2, 0, 1]],
])(
  'a presentation turns its pages by itself (loop: %s), and gives the view back at its last page',
  (loop, expected) => {
    fakeTime();
    localStorage.setItem('ostrel.pleinEcran', JSON.stringify({ seconds: 5, loop }));
    const { app } = playWindow([frameFeature, readingFeature]);
    showPages(app, 3);
    // Moving the view also writes the position, so that the next turn counts on from the page that
    // was reached.
    const show = vi.fn((current: number) => app.set(viewPosition, { current }));
    app.set(mainViewer, { handle: { scrollToPage: show, showPage: show } as unknown as ViewerHandle });
    // Differs from what a presentation sets, so that the return to it can be seen.
    app.set(viewSettings, { twoPages: true, zoom: { mode: 'width' }, split: 'v' });
    const before = app.get(viewSettings);
    chooseTool(app, 'editObject');

    app.command('fullScreen');
    expect(app.get(toolSettings).tool).toBe('select');
    expect(app.get(viewSettings)).toMatchObject({ twoPages: false, continuous: false, zoom: { mode: 'page' } });
    // advanceTimersByTime returns vi, which is truthy, so the expression yields the page reached
    // after 5 seconds.
    expect(expected.map(() => vi.advanceTimersByTime(5000) && app.get(viewPosition).current)).toEqual(expected);
    expect(document.body.className).toBe('presentation-idle');

    press('Escape');
    // Only what the viewer is asked after Escape counts. Twenty seconds would hold four more
    // turns, so a single call, to the last page shown, proves that the turning has stopped.
    show.mockClear();
    vi.advanceTimersByTime(20_000);
    expect([app.get(viewSettings), show.mock.calls.map(([page]) => page), document.body.className]).toEqual([
      before,
      [expected.at(-1)],
      '',
    ]);
  },
);

test('reading ends with its full screen, but not with the one before, which takes its time to go', () => {
  const { app } = playWindow([frameFeature, readingFeature]);
  showPages(app, 1);
  app.command('readingMode');
  const isReadingWith = (fullscreenElement: Element | null) => {
    // Set on the document itself, it hides the getter of the prototype. Deleting it at the end
    // brings the getter back.
    Object.defineProperty(document, 'fullscreenElement', { value: fullscreenElement, configurable: true });
    document.dispatchEvent(new Event('fullscreenchange'));
    return app.get(reading).readingMode;
  };
  // The first null is the end of an earlier full screen and must not end the reading. Only after
  // one was entered does null end it.
  expect([null, document.body, null].map(isReadingWith)).toEqual([true, true, false]);
  Reflect.deleteProperty(document, 'fullscreenElement');
});

test('a selected comment or zone is let go when it leaves its page', () => {
  const { app } = playWindow([selectionFeature]);
  const [page] = showPages(app, 1) as [PageRef];
  // Starts from the original page every time, so an annotation or a zone that is not named in the
  // change is gone.
  const show = (change: Partial<PageRef>) => app.set(documentState, { pages: [{ ...page, ...change }] });
  app.set(selection, {
    comment: { pageId: page.id, annotationId: 'c' },
    content: { pageId: page.id, redactionIndex: 0 },
  });
  const left = () => [!!app.get(selection).comment, !!app.get(selection).content];
  show({ annotations: [{ id: 'c' } as never], redactions: [[0, 0, 1, 1]] });
  expect(left()).toEqual([true, true]);
  show({ annotations: [{ id: 'c' } as never] });
  expect(left()).toEqual([true, false]);
  show({});
  expect(left()).toEqual([false, false]);
});

test('the bars serve what has the window: the document, the File view or the advanced editor', () => {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  const { app } = playWindow([frameFeature, { screens: { backstage: () => 'File', advancedEditor: () => 'Editor' } }]);
  const host = draw(
    app,
    <Frame>
      <TitleBar />
      <MainArea>
        <main>Pages</main>
      </MainArea>
      <StatusBar />
    </Frame>,
  );
  // flushSync has React draw the change before the page is read. The pages stay in place behind
  // the File view but are inert, hence the search for the main part that is not.
  const after = (change: () => unknown) => {
    flushSync(change);
    return [
      host.querySelector('h1')?.textContent,
      [...host.querySelectorAll('main')].find(main => !main.closest('[inert]'))?.textContent,
      host.querySelector<HTMLInputElement>('.zoom-percent')?.value,
    ];
  };
  // Grants zoomIn and refuses every other command, which the check of the enabled commands below
  // relies on.
  const editor = {
    scale: 1,
    current: 0,
    pageCount: 3,
    startsAt: { index: 0 },
    zoomTo: vi.fn(),
    goTo: vi.fn(),
    runTool: vi.fn(),
    tools: { save: { label: 'Enregistrer', description: 'Enregistrer', icon: 'save' as const } },
    can: (id: string) => id === 'zoomIn',
    run: vi.fn(),
    takeKeyFirst: vi.fn(),
    takeKeyLast: vi.fn(),
  };

  expect(after(() => showPages(app, 2))).toEqual(['rapport.pdf — Ostrel PDF', 'Pages', '75 %']);
  app.set(windowNumber, { number: 1 });
  app.set(documentState, { dirty: true });
  expect(after(() => app.set(backstage, { shown: { page: 'home' } }))).toEqual([
    '• rapport.pdf:1 — Ostrel PDF',
    'File',
    undefined,
  ]);
  press('Escape');
  expect(after(() => app.set(advancedEditor, { editor })).slice(1)).toEqual(['Editor', '100 %']);
  for (const label of ['Zoom avant', 'Enregistrer'])
    host.querySelector<HTMLElement>(`[aria-label="${label}"]`)?.click();
  // A command of the window goes to the editor by its id, while a tool of its own goes through
  // runTool.
  expect([editor.run.mock.calls, editor.runTool.mock.calls]).toEqual([[['zoomIn']], [['save']]]);
  // What lies behind it is out of reach.
  press('Delete');
  // Both keys are offered to the editor first, but F6 is kept from its second turn, because it
  // moves between the parts of the window. That makes 2 calls and 1.
  press('F6');
  expect(['delete', 'twoPages', 'crop', 'zoomIn'].map(id => app.enabled(id as CommandId))).toEqual([
    false,
    false,
    false,
    true,
  ]);
  expect([editor.takeKeyFirst.mock.calls.length, editor.takeKeyLast.mock.calls.length]).toEqual([2, 1]);
  expect(after(() => app.set(documentState, { pages: [], file: null, dirty: false }))).toEqual([
    'Ostrel PDF',
    'Pages',
    undefined,
  ]);
});
