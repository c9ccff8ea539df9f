import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import { DEFAULT_DOC_OPTIONS, loadDocOptions, saveDocOptions } from '../../state/docOptions';
import { DocumentOption } from './DocumentOption';
import { PrinterOption, type VirtualPrinter } from './PrinterOption';

test('an option is stored at once, and undoes none that another tab has chosen', () => {
  const host = draw(playWindow().app, <DocumentOption />);
  saveDocOptions({ ...DEFAULT_DOC_OPTIONS, keepRevisions: true });
  flushSync(() => host.querySelector('input')?.click());
  expect(loadDocOptions()).toMatchObject({ askEditable: false, keepRevisions: true });
});

test('one change of the printer at a time, after which its state is asked again, also when it has failed', async () => {
  let fail = (_: Error) => {};
  const printer: VirtualPrinter = {
    state: vi.fn().mockResolvedValueOnce({ installed: true, healthy: true }).mockResolvedValue(null),
    change: () => new Promise((_, reject) => (fail = reject)),
    resident: async () => true,
    setResident: async () => {},
    openProfiles: async () => {},
  };
  const host = draw(playWindow().app, <PrinterOption printer={printer} />);
  const enabled = () => Array.from(host.querySelectorAll('button:not([disabled])'), button => button.textContent);
  expect(enabled()).toEqual([]);

  await vi.waitFor(() => expect(enabled()).toHaveLength(3));
  flushSync(() => host.querySelector('button')?.click());
  expect(enabled()).toEqual(['Profils d’impression…']);
  fail(new Error('Refusé.'));
  await vi.waitFor(() => expect(enabled()).toEqual(['Installer l’imprimante']));
  expect(host.textContent).toMatch(/État inconnu.*Refusé\./);
});
