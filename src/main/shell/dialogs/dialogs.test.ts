import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { FakeShell, type FakeView, type FakeWindow } from '../../../../test/fakeShell';
import { temporaryProfile } from '../../../../test/temporaryFolder';
import type { FolderContents } from '../../../bridge/dialogs';
import { choosePlaces } from '../../files/choosePlaces';
import { checkPageWrite } from '../../files/pageAccess';
import type { Dialogs, MessageBox } from '../shell';
import { createDialogs } from './dialogs';
import { centredOver } from './dialogWindows';

temporaryProfile();

let shell: FakeShell;
let dialogs: Dialogs;
let owner: FakeWindow;

beforeEach(() => {
  shell = new FakeShell();
  dialogs = createDialogs(shell);
  owner = shell.createWindow({ bounds: { x: 100, y: 100, width: 1000, height: 600 } });
  owner.reveal();
});

const newest = () => {
  const window = shell.windows.at(-1) as FakeWindow;
  return { window, view: window.shown as FakeView };
};
/** The newest dialog, on the screen. */
async function drawn(width = 600, height = 200) {
  const dialog = newest();
  await shell.ask(dialog.view, 'dialogDrawn', width, height);
  await vi.waitFor(() => expect(dialog.window.visible).toBe(true));
  return dialog;
}

describe('message box', () => {
  const box: MessageBox = { kind: 'warning', title: 'Fermer', message: 'Fermer ?', buttons: ['Fermer', 'Annuler'] };

  test('stands over its owner, which takes no input until a button is pressed', async () => {
    const answer = dialogs.message(owner, box);
    const { view, window } = await drawn();
    expect(await shell.ask(view, 'messageQuestion')).toMatchObject({ ...box, main: 0, cancel: 1 });
    expect(window.ask.owner).toBe(owner);
    expect(window.normal).toEqual({ x: 300, y: 300, width: 600, height: 200 });
    expect(owner.blocked).toBe(true);

    await shell.ask(view, 'pressButton', 7);
    await shell.ask(view, 'pressButton', 0);
    expect(await answer).toBe(0);
    expect(window.alive).toBe(false);
    expect(owner).toMatchObject({ blocked: false, raises: 1 });
  });

  const about = new AbortController();
  test.each<[string, (dialog: ReturnType<typeof newest>) => unknown]>([
    ['Escape', ({ view }) => shell.ask(view, 'cancelDialog')],
    ['the close button', ({ window }) => window.closeAsked.emit()],
    ['a page that does not load', ({ view }) => view.loadFailed.emit('ERR_FAILED')],
    ['a page whose process ends', ({ view }) => view.kill()],
    ['a page that is closed', ({ view }) => view.close()],
    ['the end of the browser', () => shell.lost.emit('')],
    ['the end of its owner', () => owner.destroy()],
    ['the end of what it asks about', () => about.abort()],
  ])('%s counts as cancelling and frees the owner', async (_, happens) => {
    const answer = dialogs.message(owner, {
      ...box,
      buttons: ['Annuler', 'Fermer'],
      cancel: 0,
      settled: about.signal,
    });
    await happens(newest());
    expect(await answer).toBe(0);
    expect(newest().window.alive).toBe(false);
    expect(owner.alive && owner.blocked).toBe(false);
  });

  test('a page that never draws does not hold its owner for ever', async () => {
    vi.useFakeTimers();
    const answer = dialogs.message(owner, box);
    await vi.runAllTimersAsync();
    vi.useRealTimers();
    expect(await answer).toBe(1);
    expect(owner.blocked).toBe(false);
  });

  test('a second box for the same window stands above the first', async () => {
    const first = dialogs.message(owner, box);
    const below = await drawn();
    const second = dialogs.message(owner, box);
    const above = await drawn();
    expect(above.window.ask.owner).toBe(below.window);

    below.window.closeAsked.emit();
    expect(below.window.alive).toBe(true);
    await shell.ask(above.view, 'pressButton', 0);
    expect(await second).toBe(0);
    expect([owner.blocked, below.window.blocked]).toEqual([true, false]);
    await shell.ask(below.view, 'pressButton', 1);
    expect(await first).toBe(1);
    expect(owner.blocked).toBe(false);
  });

  test('only its own page is answered', async () => {
    const answer = dialogs.message(owner, box);
    const { view } = newest();
    const other = shell.createView();
    for (const name of ['messageQuestion', 'pressButton', 'fileQuestion', 'startFolder', 'filePlaces']) {
      await expect(shell.ask(other, name, 0)).rejects.toThrow('boîte de dialogue');
    }
    await expect(shell.ask(view, 'enterFolder', '/', '.')).rejects.toThrow('boîte de dialogue');
    await shell.ask(other, 'cancelDialog');
    await shell.ask(view, 'pressButton', 0);
    expect(await answer).toBe(0);
  });
});

describe('file dialog', () => {
  const filters = [
    { name: 'Documents PDF', extensions: ['pdf'] },
    { name: 'Images', extensions: ['png', 'jpg'] },
  ];
  let folder: string;

  beforeEach(async () => {
    folder = await mkdtemp(join(tmpdir(), 'ostrel-dialogues-'));
    await mkdir(join(folder, 'Annexes'));
    await writeFile(join(folder, 'Rapport.PDF'), 'ancien');
    await writeFile(join(folder, 'b.pdf'), '');
    await writeFile(join(folder, '.secret.pdf'), '');
  });
  afterEach(() => rm(folder, { recursive: true }));

  const choose = (names: string[], filter = 0, isTypedBefore = false) =>
    shell.ask(newest().view, 'chooseFiles', folder, names, filter, isTypedBefore) as Promise<FolderContents | null>;

  test('shows a folder without its hidden files, with the way to it', async () => {
    void dialogs.openFiles(owner, { title: 'Ouvrir', folder, filters });
    const shown = (await shell.ask(newest().view, 'startFolder')) as FolderContents;
    expect(shown.entries.toSorted((a, b) => a.name.localeCompare(b.name))).toEqual([
      { name: 'Annexes', folder: true },
      { name: 'b.pdf', folder: false },
      { name: 'Rapport.PDF', folder: false },
    ]);
    expect(shown.way.at(-1)).toEqual({ name: folder.split(/[/\\]/).at(-1), path: folder });
    const facts = await shell.ask(newest().view, 'entryFacts', folder, ['Rapport.PDF', 'parti.pdf']);
    expect(facts).toEqual([{ size: 6, modified: expect.any(Number) }, null]);
  });

  test('starts above a folder that has gone, and where the last file was chosen', async () => {
    void dialogs.openFiles(owner, { title: 'Ouvrir', folder: join(folder, 'parti', 'loin'), filters });
    expect(await shell.ask(newest().view, 'startFolder')).toMatchObject({ path: folder });
    await choose(['b.pdf']);
    void dialogs.pickFolder(owner, { title: 'Dossier' });
    expect(await shell.ask(newest().view, 'startFolder')).toMatchObject({ path: folder });
  });

  test('saves documents where documents were, not where a certificate or a shared folder was chosen', async () => {
    const start = async () => ((await shell.ask(newest().view, 'startFolder')) as FolderContents).path;
    void dialogs.openFiles(owner, { title: 'Ouvrir', filters });
    await choose(['b.pdf']);
    const certificates = [{ name: 'Certificat avec clé', extensions: ['pfx'] }];
    await writeFile(join(folder, 'Annexes', 'maire.pfx'), '');
    void dialogs.openFiles(owner, { title: 'Identité', filters: certificates });
    await choose([join('Annexes', 'maire.pfx')]);
    void dialogs.pickFolder(owner, { title: 'Dossier commun' });
    await choose(['Annexes']);
    void dialogs.saveFile(owner, { proposed: 'signé.pdf', filters });
    expect(await start()).toBe(folder);
    void dialogs.openFiles(owner, { title: 'Identité', filters: certificates });
    expect(await start()).toBe(join(folder, 'Annexes'));
  });

  test('gets what was typed in its owner, which takes no input from then on', async () => {
    const page = shell.createView();
    owner.add(page);
    owner.show(page);
    const answer = dialogs.saveFile(owner, { proposed: 'maire.cer', filters: [] });
    const dialog = newest();
    const before = shell.ask(dialog.view, 'typedBefore');
    expect([owner.blocked, page.lastTold('takeTypedAhead')]).toEqual([false, []]);
    const typed = { text: 'x.cer', from: 1, to: 1, key: 'Enter' };
    await shell.ask(page, 'typedAhead', { ...typed, more: 1 });
    expect(await before).toEqual(typed);
    expect(owner.blocked).toBe(true);

    vi.useFakeTimers();
    const late = shell.ask(dialog.view, 'typedBefore');
    await vi.runAllTimersAsync();
    vi.useRealTimers();
    expect(await late).toBeNull();

    // A page could choose for its user. What it may not write by itself waits until he confirms it.
    await choose(['x.cer'], 0, true);
    expect(dialog.window.alive).toBe(true);
    await expect(checkPageWrite(join(folder, 'x.cer'))).rejects.toThrow('les programmes');
    await choose(['x.cer']);
    expect(await answer).toBe(join(folder, 'x.cer'));
    await checkPageWrite(join(folder, 'x.cer'));

    void dialogs.pickFolder(owner, { title: 'Dossier' });
    await choose(['Annexes'], 0, true);
    await expect(checkPageWrite(join(folder, 'Annexes', 'outil.exe'))).rejects.toThrow('les programmes');

    const extracted = choosePlaces(dialogs, owner, { title: 'Extraire' }, ['budget.xlsm']);
    await choose(['Annexes'], 0, true);
    await choose(['Annexes']);
    expect(await extracted).toMatchObject({ folder: join(folder, 'Annexes') });
  });

  test('opens what is chosen or typed, and enters folders', async () => {
    const answer = dialogs.openFiles(owner, { title: 'Ouvrir', folder, filters, several: true });
    expect(await choose(['Annexes'])).toMatchObject({ path: join(folder, 'Annexes') });
    await expect(choose(['absent'])).rejects.toThrow('« absent » est introuvable');
    await expect(shell.ask(newest().view, 'enterFolder', folder, 'b.pdf')).rejects.toThrow('n’est pas un dossier');
    expect(await choose(['b', join(folder, 'Annexes', '..', 'Rapport.PDF')])).toBeNull();
    expect(await answer).toEqual([join(folder, 'b.pdf'), join(folder, 'Rapport.PDF')]);
  });

  test.each([
    ['note', 0, 'note.pdf'],
    ['note v1.2', 0, 'note v1.2.pdf'],
    ['note.PDF', 0, 'note.PDF'],
    ['vue', 1, 'vue.png'],
    ['vue.jpg', 0, 'vue.jpg'],
    ['Annexes/note', 0, 'Annexes/note.pdf'],
  ])('saving "%s" with filter %i gives %s', async (typed, filter, expected) => {
    const answer = dialogs.saveFile(owner, { proposed: join(folder, 'proposé.pdf'), filters });
    expect(await shell.ask(newest().view, 'fileQuestion')).toMatchObject({ name: 'proposé.pdf' });
    await choose([typed], filter);
    expect(await answer).toBe(join(folder, expected));
  });

  test('asks before an existing file is chosen for saving, and leaves it alone', async () => {
    const answer = dialogs.saveFile(owner, { proposed: 'Rapport.PDF', filters });
    const { view, window } = newest();
    const press = async (button: number) => {
      const chosen = shell.ask(view, 'chooseFiles', folder, ['Rapport.PDF'], 0);
      await vi.waitFor(() => expect(window.blocked).toBe(true));
      await shell.ask(newest().view, 'pressButton', button);
      return chosen;
    };
    expect(await press(1)).toBeNull();
    expect(window.alive).toBe(true);
    await press(0);
    expect(await answer).toBe(join(folder, 'Rapport.PDF'));
    expect(await readFile(join(folder, 'Rapport.PDF'), 'utf8')).toBe('ancien');
  });

  test('picks the folder shown, or a new one', async () => {
    const shown = dialogs.pickFolder(owner, { title: 'Dossier' });
    await choose([]);
    expect(await shown).toBe(folder);
    // From now on a page may write there what it may write nowhere else.
    await checkPageWrite(join(folder, 'outil.exe'));

    const fresh = dialogs.pickFolder(owner, { title: 'Dossier' });
    await expect(shell.ask(newest().view, 'createFolder', folder, 'Annexes')).rejects.toThrow('déjà pris');
    expect(await shell.ask(newest().view, 'createFolder', folder, '2025')).toMatchObject({ entries: [] });
    await choose(['2025']);
    expect(await fresh).toBe(join(folder, '2025'));
  });
});

test.each([
  ['at the edge of a screen', { x: 1700, y: 900, width: 400, height: 300 }, { width: 600, height: 200 }, [1320, 840]],
  ['on the second screen', { x: 2000, y: 0, width: 1000, height: 600 }, { width: 600, height: 200 }, [2200, 200]],
  ['larger than the screen', { x: 0, y: 0, width: 800, height: 600 }, { width: 5000, height: 5000 }, [0, 0]],
  [
    'smaller than a window can be',
    { x: 0, y: 0, width: 708, height: 320 },
    { width: Number.NaN, height: 1 },
    [100, 100],
  ],
])('a dialog %s stays whole', (_, place, size, [x, y]) => {
  const screen = { primary: true, scale: 1 };
  const area = { x: 0, y: 0, width: 1920, height: 1040 };
  const second = { ...area, x: 1920 };
  const placed = centredOver(place, size, [
    { ...screen, bounds: { ...area, height: 1080 }, workArea: area },
    { ...screen, primary: false, bounds: second, workArea: second },
  ]);
  expect(placed).toMatchObject({ x, y });
  expect(placed.width).toBeLessThanOrEqual(1920);
});
