import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeShell, type FakeView } from '../../../test/fakeShell';
import { createEditMenu } from './editMenu';

const field = { x: 40, y: 25, editable: true, canUndo: true, canCut: false, canCopy: false, canPaste: true };

let shell: FakeShell;
let view: FakeView;
beforeEach(() => {
  vi.useFakeTimers();
  shell = new FakeShell();
  view = shell.createView();
  createEditMenu(shell).setupSpellcheck(view);
});
afterEach(() => {
  vi.useRealTimers();
});

/** Right-clicks, and lets the page answer what the core asks. */
async function rightClick(answer: unknown) {
  view.editMenu.emit(field);
  const [question, ...point] = view.lastTold('spellAt') ?? [];
  expect(point).toEqual([40, 25]);
  await shell.ask(view, 'spellAnswer', question, answer);
  await vi.advanceTimersByTimeAsync(0);
}
const item = (label: string) => {
  const found = view.menu?.find(entry => entry !== 'separator' && entry.label === label);
  if (!found || found === 'separator') throw new Error(`no « ${label} » in the menu`);
  return found;
};
const labels = () => view.menu?.map(entry => (entry === 'separator' ? '-' : entry.label));
const EDIT = ['Annuler', '-', 'Couper', 'Copier', 'Coller', 'Tout sélectionner'];

test('a misspelt word brings its first six suggestions, which replace it', async () => {
  await rightClick({ word: 'raport', suggestions: ['a', 'b', 3, 'c', 'd', 'e', 'f', 'g', 'h'] });
  expect(labels()).toEqual(['a', 'b', 'c', 'd', 'e', 'f', 'Ajouter au dictionnaire', '-', ...EDIT]);
  item('b').run();
  expect(view.lastTold('spellReplace')).toEqual(['b']);
  item('Ajouter au dictionnaire').run();
  expect(view.lastTold('spellAdd')).toEqual([]);
});

test('a misspelt word without suggestions can still be added', async () => {
  await rightClick({ word: 'Ostrel', suggestions: [] });
  expect(labels()).toEqual(['Aucune suggestion', 'Ajouter au dictionnaire', '-', ...EDIT]);
  expect(item('Aucune suggestion').enabled).toBe(false);
});

test.each([[null], ['raport'], [{ word: 'raport' }], [{ word: 1, suggestions: [] }]])(
  'the answer %j leaves the edit actions',
  async answer => {
    await rightClick(answer);
    expect(labels()).toEqual(EDIT);
    expect(item('Couper').enabled).toBe(false);
    expect(item('Coller').enabled).toBe(true);
    item('Coller').run();
    expect(view.edits).toEqual(['paste']);
  },
);

test('a page that does not answer gets the edit actions after 800 ms, and its late answer changes nothing', async () => {
  view.editMenu.emit(field);
  await vi.advanceTimersByTimeAsync(799);
  expect(view.menu).toBeNull();
  await vi.advanceTimersByTimeAsync(1);
  expect(labels()).toEqual(EDIT);

  view.menu = null;
  view.editMenu.emit(field);
  await shell.ask(view, 'spellAnswer', 1, { word: 'raport', suggestions: ['rapport'] });
  await vi.advanceTimersByTimeAsync(0);
  expect(view.menu).toBeNull();
});

test('of two presses only the last one has a menu: the page replaces the word that it names', async () => {
  view.editMenu.emit(field);
  view.editMenu.emit(field);
  await shell.ask(view, 'spellAnswer', 2, { word: 'raport', suggestions: ['rapport'] });
  await vi.advanceTimersByTimeAsync(0);
  await shell.ask(view, 'spellAnswer', 1, { word: 'virment', suggestions: ['virement'] });
  await vi.advanceTimersByTimeAsync(0);
  expect(labels()?.[0]).toBe('rapport');
});

test('no page answers for another one', async () => {
  view.editMenu.emit(field);
  await shell.ask(shell.createView(), 'spellAnswer', 1, { word: 'raport', suggestions: ['virement'] });
  await vi.advanceTimersByTimeAsync(800);
  expect(labels()).toEqual(EDIT);
});

test('no menu outside fields, nor in a page closed meanwhile', async () => {
  view.editMenu.emit({ ...field, editable: false });
  expect(view.told).toEqual([]);
  view.editMenu.emit(field);
  view.close();
  await vi.advanceTimersByTimeAsync(800);
  expect(view.menu).toBeNull();
});
