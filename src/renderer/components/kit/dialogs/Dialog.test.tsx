import { act, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import { Dialog } from './Dialog';

test.each([
  ['text', 1],
  ['checkbox', 1],
  // It opens the chooser.
  ['color', 0],
])('Enter on a field of type %s gives the answer %i times', (type, times) => {
  const give = vi.fn();
  const box = draw(
    playWindow([]).app,
    <Dialog title="Repères" onClose={() => {}} answer={{ label: 'OK', give }}>
      <input type={type} />
    </Dialog>,
  );
  const press = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
  box.querySelector('input')?.dispatchEvent(press);
  expect([give.mock.calls.length, press.defaultPrevented]).toEqual([times, times > 0]);
});

test.each([
  [{ refusal: 'Choisissez.' }, 'Choisissez.AnnulerOK', 0],
  [{ never: 'Consultation seulement.' }, 'Consultation seulement.Fermer', 1],
])(
  'with %j the dialog offers « %s », and Enter gives no answer: it closes what can only be read',
  (why, offered, closed) => {
    const give = vi.fn();
    const onClose = vi.fn();
    const box = draw(
      playWindow([]).app,
      <Dialog title="Page" onClose={onClose} answer={{ label: 'OK', give, ...why }}>
        <input type="text" />
      </Dialog>,
    );
    for (const part of ['input', '[role=dialog]'])
      box.querySelector(part)?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
    expect([box.querySelector('.dialog-footer')?.textContent, give.mock.calls]).toEqual([offered, []]);
    expect(onClose).toHaveBeenCalledTimes(closed);
  },
);

function Files() {
  const [names, setNames] = useState(['a', 'b', 'c']);
  return names.map(name => (
    <button key={name} type="button" onClick={() => setNames(names.filter(other => other !== name))}>
      {name}
    </button>
  ));
}

test('a button that goes with what it does leaves the focus to the next control, never to « Annuler »', async () => {
  draw(
    playWindow([]).app,
    <Dialog title="Fichiers" onClose={() => {}} answer={{ label: 'OK', give() {} }}>
      <Files />
    </Dialog>,
  );
  const focused = () => document.activeElement as HTMLElement;
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'b')?.focus();
  for (const next of ['c', 'a']) {
    focused().click();
    await vi.waitFor(() => expect(focused().textContent).toBe(next));
  }
});

test.each([
  ['password', true],
  ['text', false],
])('Caps Lock is told on a field of type %s: %s', async (type, isTold) => {
  const box = draw(
    playWindow([]).app,
    <Dialog title="Document protégé" onClose={() => {}}>
      <input type={type} />
    </Dialog>,
  );
  const press = new KeyboardEvent('keydown', { key: 'A', bubbles: true });
  press.getModifierState = key => key === 'CapsLock';
  await act(() => box.querySelector('input')?.dispatchEvent(press));
  expect(box.textContent?.includes('Verr. Maj')).toBe(isTold);
});
