/*
 * Plays the dialog for handwritten signatures on top of `localStorage` and checks renaming,
 * deletion, a refused write and damaged entries. `play` fills the store before the dialog is
 * drawn; what comes of it is then read back from the store or from the page.
 */
import { flushSync } from 'react-dom';
import { expect, onTestFinished, test, vi } from 'vitest';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import { changeHandwritten } from '../../../state/signing/handwrittenSignatures';
import HandwrittenHost from './HandwrittenHost';

const KEY = 'quorvin-pdf.signatures';
const signature = (id: string) => ({ id, label: id, base64: 'iVBORw0KGgo=', width: 20, height: 10 });
const labels = () => JSON.parse(localStorage.getItem(KEY) ?? '[]').map(({ label }: { label: string }) => label);

/** As another tab does it. */
function store(signatures: readonly unknown[]) {
  localStorage.setItem(KEY, JSON.stringify(signatures));
  // The browser sends `storage` only to the other documents, not to the one that wrote, so the
  // event has to be sent by hand here.
  dispatchEvent(new StorageEvent('storage', { key: KEY }));
}

function play(...ids: string[]) {
  store(ids.map(signature));
  const host = draw(playWindow().app, <HandwrittenHost onClose={() => {}} />);
  const button = (label: string) => host.querySelector<HTMLElement>(`[aria-label="${label}"]`);
  return { host, button };
}

test('signatures are renamed and deleted, and what another tab has added stays', async () => {
  const { host, button } = play('Maire', 'Adjointe');
  // Written once the dialog stands: a rename that saved the list as it was first drawn would lose
  // Greffe.
  store(['Maire', 'Adjointe', 'Greffe'].map(signature));
  button('Renommer « Adjointe »')?.click();
  const input = await vi.waitFor(() => {
    const found = host.querySelector<HTMLInputElement>('[aria-label="Nouveau nom"]');
    // Until the field is there, `found` is null while the focus is on some element, so this fails
    // and `waitFor` tries again.
    expect(document.activeElement).toBe(found);
    return found as HTMLInputElement;
  });
  // React watches `value` on the element itself; the setter of the prototype goes past that, so
  // the `input` event counts as a change. The spaces around the name must be gone from the store.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, ' 1re adjointe ');
  input.dispatchEvent(new Event('input', { bubbles: true }));
  input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  await vi.waitFor(() => expect(labels()).toEqual(['Maire', '1re adjointe', 'Greffe']));
  await vi.waitFor(() => expect(host.textContent).toContain('Greffe'));
  button('Supprimer « Maire »')?.click();
  // Read without waiting: the deletion must reach the store within the click.
  expect(labels()).toEqual(['1re adjointe', 'Greffe']);
});

test('who makes a signature hears when it can’t be kept', async () => {
  const { host, button } = play('Maire');
  // Held before the global is replaced, so that `getItem` still reads the real store instead of
  // calling itself.
  const { localStorage: storage } = window;
  const refuse = () => {
    throw new DOMException('full', 'QuotaExceededError');
  };
  vi.stubGlobal('localStorage', { getItem: (key: string) => storage.getItem(key), setItem: refuse });
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(() => changeHandwritten(kept => [...kept, signature('Greffe')])).toThrow('n’a pas pu être gardé');
  button('Supprimer « Maire »')?.click();
  await vi.waitFor(() => expect(host.querySelector('[role=alert]')?.textContent).toContain('n’a pas pu être gardé'));
  // A deletion that could not be written must leave the signature in the list.
  expect(button('Supprimer « Maire »')).toBeTruthy();
});

test('damaged entries hide no other', () => {
  const { host } = play();
  // The first three entries must be dropped without taking `z` with them: null, one with nothing
  // but an id, and one whose picture data differ. `flushSync` has the list drawn before it is
  // read.
  flushSync(() => store([null, { id: 'x' }, { ...signature('y'), base64: 'R0lGOD' }, signature('z')]));
  expect(Array.from(host.querySelectorAll('.kept-signatures li'), ({ textContent }) => textContent)).toEqual(['z']);
});
