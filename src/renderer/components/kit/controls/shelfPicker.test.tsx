import { flushSync } from 'react-dom';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import { namedTemplates } from '../../../state/decorations/namedTemplates';
import { ShelfPicker } from './ShelfPicker';

const KEY = 'templates of the test';
const templates = namedTemplates(KEY, value => (typeof value === 'number' ? value : undefined));
const store = (entries: object) => localStorage.setItem(KEY, JSON.stringify(entries));
const stored = () => localStorage.getItem(KEY);

const Picker = ({ current, onPick }: { current: number; onPick(value: number): void }) => (
  <ShelfPicker
    label="Modèle"
    entries={templates.useEntries()}
    onPick={({ value }) => onPick(value)}
    onSave={name => templates.keep({ name, value: current })}
    onDelete={templates.remove}
  />
);

function openPicker(current: number) {
  onTestFinished(() => templates.change(() => []));
  const picked = vi.fn();
  const picker = draw(playWindow([]).app, <Picker current={current} onPick={picked} />);
  const choice = picker.querySelector('select') as HTMLSelectElement;
  const [remove, save] = [...picker.querySelectorAll('button')] as [HTMLButtonElement, HTMLButtonElement];
  const name = picker.querySelector('input') as HTMLInputElement;
  return {
    picker,
    picked,
    choice,
    remove,
    save,
    name,
    names: () => Array.from(choice.options, ({ text }) => text),
    // Not `selectedOptions`: asked between two drawings, that of happy-dom keeps its answer until memory is tidied up.
    chosen: () => choice.options[choice.selectedIndex]?.text,
  };
}

test('a template is saved, picked and deleted, and those that other tabs have saved meanwhile stay', async () => {
  store([{ name: 'Note', value: 1 }, { name: 'Arrêté', value: 2 }, { name: 'Abîmé' }]);
  const { picked, choice, remove, save, name, names, chosen } = openPicker(3);
  expect(names()).toEqual(['—', 'Note', 'Arrêté']);

  store([...JSON.parse(stored() ?? ''), { name: 'Courrier', value: 4 }]);
  await type(name, ' Note ');
  save.click();
  await vi.waitFor(() => expect([chosen(), name.value, picked.mock.calls]).toEqual(['Note', '', []]));
  expect(names()).toEqual(['—', 'Arrêté', 'Courrier', 'Note']);

  choice.value = '2';
  flushSync(() => choice.dispatchEvent(new Event('change', { bubbles: true })));
  expect(picked.mock.calls).toEqual([[4]]);
  flushSync(() => remove.click());
  expect(names()).toEqual(['—', 'Arrêté', 'Note']);
  await vi.waitFor(() => expect([chosen(), remove.disabled, document.activeElement]).toEqual(['—', true, choice]));
});

test('a template that the storage refuses does not seem saved', async () => {
  const { picker, save, name, names } = openPicker(1);
  const refuse = () => {
    throw new Error('full');
  };
  vi.stubGlobal('localStorage', { getItem: () => null, setItem: refuse, removeItem() {} });
  onTestFinished(() => void vi.unstubAllGlobals());
  const unfold = [...picker.querySelectorAll('button')].at(-1) as HTMLButtonElement;
  flushSync(() => unfold.click());
  expect([unfold.isConnected, document.activeElement]).toEqual([false, name]);
  await type(name, 'Note');
  save.click();
  await vi.waitFor(() => expect(picker.querySelector('[role=alert]')?.textContent).toMatch(/n’a pas pu être gardé/));
  expect([names(), name.value]).toEqual([['—'], 'Note']);
});
