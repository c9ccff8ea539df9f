/*
 * Sends commands to a window whose features are stubs, and checks which are enabled, which run at
 * once, which wait their turn and which are refused with a sentence. `play` gives every command a
 * stub that notes its id in `ran`, so a command that is grey there is grey because of a rule and
 * not for want of a feature. The tests set the slices of the state directly and then read
 * `enabled`, `ran` or `said`. Where something has to be running meanwhile, a test keeps the
 * `resolve` of its promise in `ends` and so decides when it is over.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { playWindow, restrict, showPages } from '../../../test/playWindow';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND } from '../../core/decorations/headerFooter';
import { type DocumentExtras, EMPTY_EXTRAS } from '../../core/document/extras';
import type { PageRef } from '../../core/document/pageRef';
import { ALL_PERMISSIONS, type DocumentRights } from '../../core/pdf/encryption/permissions';
import { COMMAND_IDS, type CommandId } from '../commands';
import { documentState, followNotice } from '../state/document/document';
import { reviewState } from '../state/document/review';
import { selection } from '../state/selection';
import { mainViewer, type ViewerHandle, viewArea, viewPosition } from '../state/viewer/viewer';
import type { AppWindow } from './appWindow';
import { descriptionOf } from './dispatch';

/** A window with three pages, in which every command is there. */
function play() {
  const ran: CommandId[] = [];
  // A stub returns the number that `push` gives, not a promise, so its command is over almost as
  // soon as it has begun.
  const commands = Object.fromEntries(COMMAND_IDS.map(id => [id, () => ran.push(id)]));
  const window = playWindow([{ commands }]);
  showPages(window.app, 3);
  return { ...window, ran, enabled: () => COMMAND_IDS.filter(window.app.enabled) };
}

/**
 * `with` copies the array, so the state gets a new list of pages and whatever is derived from it
 * is worked out again.
 */
const onLastPage = (change: Partial<PageRef>) => (app: AppWindow) => {
  const { pages } = app.get(documentState);
  app.set(documentState, { pages: pages.with(-1, { ...(pages.at(-1) as PageRef), ...change }) });
};
/**
 * Starts from `EMPTY_EXTRAS`, so a second call replaces what the first one set instead of adding
 * to it.
 */
const withExtras = (change: Partial<DocumentExtras>) => (app: AppWindow) =>
  app.set(documentState, { extras: { ...EMPTY_EXTRAS, ...change } });
const withFooter = (right: string) =>
  withExtras({ headerFooter: { ...DEFAULT_HEADER_FOOTER, footer: { ...EMPTY_BAND, right } } });
/**
 * The limit lies between the two values tried below: 79 counts as uncertain, 80 does not, and
 * neither does a word without any confidence.
 */
const withWord = (confidence?: number) => onLastPage({ ocrWords: [{ text: 'a', rect: [0, 0, 1, 1], confidence }] });
const protect = withExtras({ security: { userPassword: 'a', ownerPassword: '', permissions: ALL_PERMISSIONS } });

// The differences are written in the order of `COMMAND_IDS`, as the test filters that list. A
// command that stays as it was is not named, so an empty string means that nothing changed.
test.each<[what: string, change: (app: AppWindow) => void, difference: string]>([
  [
    'selected pages',
    app => app.set(selection, { pages: new Set(['p1']) }),
    '+rotateLeft +rotateRight +rotate180 +delete +replacePages +duplicate',
  ],
  ['a selected field', app => app.set(selection, { fields: { pageId: 'p1', ids: ['f'] } }), '+delete'],
  ['the first page scrolled', app => app.set(viewPosition, { atStart: false }), '+firstPage'],
  ['the last page', app => app.set(viewPosition, { current: 2 }), '+firstPage +previousPage -nextPage -lastPage'],
  ['a redaction zone', onLastPage({ redactions: [[0, 0, 1, 1]] }), '+clearRedactions +applyRedactions'],
  ['a mark of another program', onLastPage({ foreignRedactions: [{} as never] }), '+applyRedactions'],
  ['a comment', onLastPage({ annotations: [{} as never] }), '+commentSummary +exportComments'],
  ['an uncertain word', withWord(79), '+verifyOcr'],
  ['a sure word', withWord(80), ''],
  ['a word without confidence', withWord(), ''],
  ['a footer', withFooter('{page}'), '+headerFooterUpdate +headerFooterRemove'],
  ['a Bates number', withFooter('{bates2}'), '+headerFooterUpdate +headerFooterRemove +batesRemove'],
  ['a password', protect, '-digitalSign +removeProtection'],
  ['no file yet', app => app.set(documentState, { file: { name: 'a.pdf' } }), '-saveRevision'],
  ['a review without saving', app => app.set(reviewState, { forbidsSaving: true }), '-save -saveAs -saveFlattened'],
  [
    'restrictions',
    app => restrict(app, { printing: 'low' }),
    '-saveAsPdfA -exportMrc -protect +unlockRights -protectCertificates',
  ],
])('what %s enables and disables', (_what, change, difference) => {
  const { app, enabled } = play();
  // A list of ids made before the change; asking afterwards would compare the new state with
  // itself.
  const before = enabled();
  change(app);
  const changed = COMMAND_IDS.filter(id => app.enabled(id) !== before.includes(id));
  expect(changed.map(id => (app.enabled(id) ? `+${id}` : `-${id}`)).join(' ')).toBe(difference);
});

// One denial among several is enough: `{}` forbids nothing, yet beside `{ copying: false }` the
// two commands are grey. The expected ids follow the order of `asked`, and a forbidden command
// that is not in that list does not show up.
test.each<[Partial<DocumentRights>[], string]>([
  [[{ printing: 'low' }], ''],
  [[{}, { copying: false }], 'exportExcel advancedEdit'],
  [[{ printing: 'none' }], 'exportExcel print'],
  [[{ annotating: false }, { assembling: false }], 'rotateLeft rotate180 rotatePages importComments'],
])('the authors of %j forbid: %s', (denials, expected) => {
  const { app, enabled } = play();
  // Without a selected page the rotations would be grey for that reason, and would be blamed on
  // the authors in each row.
  app.set(selection, { pages: new Set(['p1']) });
  restrict(app, ...denials);
  const asked = [
    'rotateLeft',
    'rotate180',
    'rotatePages',
    'importComments',
    'exportExcel',
    'advancedEdit',
    'print',
    'save',
  ];
  expect(asked.filter(id => !enabled().includes(id as CommandId)).join(' ')).toBe(expected);
});

test('a file without pages is a document, and a service that is absent disables its commands', () => {
  const { app, enabled } = play();
  const among = () =>
    enabled().filter(id => ['open', 'close', 'save', 'extract', 'batch', 'windowsSearch'].includes(id));
  // `windowsSearch` is missing although it has a stub, because its service is absent from the
  // platform of this window.
  expect(among()).toEqual(['open', 'close', 'save', 'extract', 'batch']);
  app.set(documentState, { pages: [] });
  // The file is still there, so `close` stays, while `save` and `extract` need pages.
  expect(among()).toEqual(['open', 'close', 'batch']);
  app.set(documentState, { file: null });
  // With no document and no other tab, there is nothing left to close. `batch` asks for its
  // service alone.
  expect(among()).toEqual(['open', 'batch']);
});

test('while an action runs only what has nothing to do with the document does, and nothing takes the place of its result; a print follows it soon or never', async () => {
  const { app, ran, enabled, said } = play();
  // Not marked as brief, so it sets `blocked` as well as `busy`, and what is left are the commands
  // of `BESIDE_WORK`.
  const action = app.run('envoi', async () => {});
  expect(enabled()).toEqual(['scanInbox', 'watchTasks', 'watchPause']);
  // `quit` and `delete` are not worth waiting for and are dropped without a word, since a reason
  // would take the place of the action's result. `print` waits.
  for (const id of ['quit', 'print', 'delete'] as const) app.command(id);
  expect(ran).toEqual([]);
  await action;
  await expect.poll(() => ran).toEqual(['print']);
  expect(said()).toBe('');

  const longAction = app.run('envoi', async () => {});
  app.command('print');
  // Without fake timers this moves only the date, so the `setTimeout` below still fires. The print
  // has then waited 60 seconds, more than the 10 that `follow` allows.
  vi.setSystemTime(Date.now() + 60_000);
  onTestFinished(() => void vi.useRealTimers());
  await longAction;
  // Gives a print that was wrongly let through the time to show up in `ran`.
  await new Promise(resolve => setTimeout(resolve));
  expect(ran).toEqual(['print']);
});

test('during a save what is done to the selected pages or the view is done, and all else follows in its order; a double click counts once', async () => {
  const { app, ran, said } = play();
  app.set(selection, { pages: new Set(['p1']) });
  app.set(documentState, { canUndo: true });
  const ends: (() => void)[] = [];
  // A brief action makes the window busy but not blocked, so commands stay enabled and those that
  // cannot go beside it wait.
  const check = () => app.run('contrôle', () => new Promise<void>(end => void ends.push(end)), { isBrief: true });
  const checking = check();
  // `rotateLeft`, `zoomIn` and `toggleRulers` go beside a save and run at once. Both `undo` count,
  // as it is in `COUNTED`; the second `open` and the second `save` find themselves already waiting
  // and are dropped.
  const asked = ['undo', 'rotateLeft', 'undo', 'zoomIn', 'open', 'save', 'open', 'toggleRulers', 'save'] as const;
  for (const id of asked) {
    expect(app.enabled(id)).toBe(true);
    app.command(id);
  }
  expect(ran).toEqual(['rotateLeft', 'zoomIn', 'toggleRulers']);
  ends.pop()?.();
  await checking;
  // The first three entries ran during the check; what waited comes after them, in the order in
  // which it was asked for.
  await expect.poll(() => ran.slice(3)).toEqual(['undo', 'undo', 'open', 'save']);

  void check();
  app.command('undo');
  vi.setSystemTime(Date.now() + 60_000);
  onTestFinished(() => void vi.useRealTimers());
  ends.pop()?.();
  // The undo came too late, so the user is told instead. The seven entries are the three and the
  // four from before.
  await expect.poll(said).toBe('« Annuler » n’a pas été fait : une opération était en cours.');
  expect(ran).toHaveLength(7);
});

test('a command that is still at work is not begun again, save for a document that was changed since', async () => {
  const ran: string[] = [];
  const ends: (() => void)[] = [];
  // Returns the promise of the action, so the command stays under way until the test ends it.
  const work = (id: string) => (app: AppWindow) => {
    ran.push(id);
    return app.run(id, () => new Promise<void>(resolve => void ends.push(resolve)), { isBrief: true });
  };
  const { app } = playWindow([{ commands: { saveAs: work('saveAs'), save: work('save') } }]);
  showPages(app, 1);
  // Makes a new version object at each call, which `follow` takes as the sign that the first save
  // has written the file.
  const version = (size: number) => app.set(documentState, { file: { name: 'a.pdf', version: { device: '', size } } });
  const twice = async (id: CommandId, size: number, dirty: boolean) => {
    app.command(id);
    app.command(id);
    app.set(documentState, { dirty });
    version(size);
    // Ends the first run. The pause after it lets a second one begin, which the next `pop` ends;
    // if none has begun, `ends` is empty and nothing happens.
    ends.pop()?.();
    await new Promise(resolve => setTimeout(resolve));
    ends.pop()?.();
    await new Promise(resolve => setTimeout(resolve));
    return ran.splice(0);
  };
  // A second `saveAs` is dropped at once, even with changes left. A second `save` waits for the
  // first and then runs only if the document is unsaved again.
  expect(await twice('saveAs', 1, true)).toEqual(['saveAs']);
  expect(await twice('save', 2, false)).toEqual(['save']);
  expect(await twice('save', 3, true)).toEqual(['save', 'save']);
});

test('while a long document is being read, one looks at its pages, and what else is asked of it follows', async () => {
  const { app, ran, said } = play();
  app.set(documentState, { arriving: true });
  const ends: (() => void)[] = [];
  const opening = app.run('ouverture', () => new Promise<void>(resolve => void ends.push(resolve)));
  // Waits although the action is not brief, because the document is still arriving; `lastPage`
  // only looks, and goes ahead.
  app.command('insertBlank');
  app.command('lastPage');
  expect([ran, said()]).toEqual([['lastPage'], 'Lecture de la suite du document…']);
  app.set(documentState, { arriving: false });
  ends[0]?.();
  await opening;
  await expect.poll(() => ran).toEqual(['lastPage', 'insertBlank']);
});

test('a follow window looks, and says why it changes nothing', () => {
  const { app, ran, said } = play();
  app.set(documentState, { following: true });
  // `zoomIn` and `copy` are among `FOLLOW_COMMANDS`; the other two would act on the document and
  // get the notice.
  for (const id of ['zoomIn', 'print', 'copy', 'save'] as const) app.command(id);
  expect([ran, said()]).toEqual([['zoomIn', 'copy'], followNotice]);
});

test('the user is asked to select pages only where that would help', () => {
  const { app, ran, said } = play();
  restrict(app, { assembling: false });
  app.set(selection, { pages: new Set(['p1']) });
  app.command('rotateLeft');
  // A page is selected, so asking for a selection would not help; the restriction is named, and
  // the grey button's description says the same.
  expect(said()).toBe('L’auteur de ce document n’autorise pas « À gauche » (Protection › Lever les restrictions).');
  expect(descriptionOf(app, 'rotateLeft')).toBe(said());
  restrict(app, {});
  app.set(selection, { pages: new Set() });
  // With the restriction lifted, the missing selection is the reason that is left.
  app.command('delete');
  expect([ran, said()]).toEqual([[], "Sélectionnez d'abord une ou plusieurs pages (clic sur les vignettes)."]);
});

test.each([
  ['where the last one was chosen, before anything is done there', 0, ['shows 2', 'delete']],
  ['not while one of them is in view', 1, ['delete']],
])('a command for selected pages goes %s', (_, seen, done) => {
  const { app, ran } = play();
  const ids = app.get(documentState).pages.map(({ id }) => id);
  // Notes the scrolling in the same list as the commands, so that the order of the two can be
  // checked.
  const scrollToPage = (index: number) => ran.push(`shows ${index}` as CommandId);
  app.set(mainViewer, { handle: { scrollToPage } as unknown as ViewerHandle });
  app.set(viewArea, { area: { index: seen, area: [0, 0, 1, 1], others: [] } });
  // The second and third pages are selected, the third chosen last. With index 0 in view neither
  // is seen, so the view goes to index 2; with index 1 in view it stays.
  app.set(selection, { pages: new Set(ids.slice(1)), anchor: ids[2] });
  app.command('delete');
  expect(ran).toEqual(done);
});

test('a command that breaks says what happened', async () => {
  const logError = vi.fn();
  const { app, said } = playWindow([{ commands: { about: () => Promise.reject(new Error('cassé')) } }], { logError });
  app.command('about');
  // `command` does not hand back its promise, so the sentence has to be waited for.
  await expect.poll(said).toBe('Erreur (À propos) : cassé');
  expect(logError).toHaveBeenCalledOnce();
});

test('asking whether commands are enabled looks at the pages once for each change of them', () => {
  const { app, enabled } = play();
  const look = vi.fn(Reflect.get);
  // Each read of a page's property goes through `look`, which counts it and returns the real
  // value.
  const counted = app.get(documentState).pages.map(page => new Proxy<PageRef>(page, { get: look }));
  app.set(documentState, { pages: counted });
  enabled();
  // Shows that the count works at all; otherwise the last check would pass for nothing.
  expect(look).toHaveBeenCalled();
  look.mockClear();
  app.set(viewPosition, { current: 1 });
  // Changes the document's state but not its list of pages, so `pageCounts` must not be worked out
  // again for it.
  protect(app);
  enabled();
  expect(look).not.toHaveBeenCalled();
});
