import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import type { DocumentToOpen } from '../../../bridge/documents';
import { panelState } from '../../state/frame/panels';
import { watch } from '../../window/slices';
import { searchFeature } from './feature';

const press = (key: string, ctrlKey = false) =>
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key, ctrlKey, bubbles: true, cancelable: true }));

test('a search that is asked for before the document is there comes with it, and has what was typed meanwhile', async () => {
  let arrive = (_documents: DocumentToOpen[]) => {};
  const coming = new Promise<DocumentToOpen[]>(resolve => {
    arrive = resolve;
  });
  const { app, state } = playDocuments([searchFeature], { initialDocuments: () => coming });
  const typed: string[] = [];
  // There is no text field without a browser.
  const field = Object.assign(document.createElement('input'), { type: 'checkbox' });
  field.addEventListener('keydown', ({ key }) => typed.push(key));
  document.body.append(field);
  onTestFinished(() => field.remove());
  watch(
    app,
    panelState,
    ({ open }) => open === 'search',
    isOpen => isOpen && field.focus(),
  );
  press('f', true);
  press('o');
  press('k');
  arrive([[{ name: 'a.pdf', bytes: handmade('A') }]]);
  await vi.waitFor(() => expect(typed).toEqual(['o', 'k']));
  expect(state().file?.name).toBe('a.pdf');
});
