/*
 * Plays the panel and the template dialog in a test window, with a simulated IndexedDB that is
 * imported first so that it is in place before the state modules load. One test hides, deletes,
 * restores, copies and uses templates from the panel; the other saves in the dialog, first without
 * success. Both begin with the builtin templates and a single own one.
 */
import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import { answer, type } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import type { EnvelopeTemplate } from '../../../../core/envelopes/template';
import { editedTemplate } from '../../../state/envelopes/editedTemplate';
import { envelopeDialog } from '../../../state/envelopes/envelopeDialog';
import {
  allEnvelopeTemplates,
  ownEnvelopes,
  restoreBuiltinEnvelopes,
} from '../../../state/envelopes/envelopeTemplates';
import EnvelopesPanel from './EnvelopesPanel';
import { EnvelopeTemplateDialog } from './EnvelopeTemplateDialog';
import { saveTemplate } from './templateActions';

// Vitest moves these calls above the imports, so the panel and the dialog get the empty components
// and no cover is drawn.
vi.mock('../Thumbnail', () => ({ Thumbnail: () => null }));
vi.mock('./LivePreview', () => ({ LivePreview: () => null }));

const letter: EnvelopeTemplate = { id: 'a', name: 'Lettre', description: '', color: '#000000', fields: [] };
const names = async () => (await allEnvelopeTemplates()).map(({ name }) => name);

// What a test hides or stores outlives it, since both tests share the modules and the database.
// Without this the second would begin with what the first left.
beforeEach(async () => {
  restoreBuiltinEnvelopes();
  await ownEnvelopes.change(() => [letter]);
});

/**
 * Finds icon buttons by their aria-label and others by their text. The includes is that of an
 * array, so the label must match entirely. The first match wins: 'Copier' means the button of the
 * topmost entry.
 */
const buttonIn = (root: Element, label: string) =>
  [...root.querySelectorAll('button')].find(button =>
    [button.getAttribute('aria-label'), button.textContent].includes(label),
  );

test('templates that came with the program are hidden and come back in their places; a copy is new', async () => {
  const { app } = playWindow();
  const panel = draw(app, <EnvelopesPanel />);
  // A function, because the list is drawn again after each action and has to be read anew.
  const entries = () => Array.from(panel.querySelectorAll('strong'), ({ textContent }) => textContent);
  // The order matters: the three builtin templates come first, then the user's own.
  const all = ['Standard', 'Courrier administratif', 'Confidentiel', 'Lettre'];
  await vi.waitFor(() => expect(entries()).toEqual(all));

  buttonIn(panel, 'Masquer cette enveloppe fournie (Rétablir la fait revenir)')?.click();
  await answer('« Standard »', 'Masquer');
  await vi.waitFor(() => expect(entries()).toEqual(all.slice(1)));
  buttonIn(panel, 'Supprimer cette enveloppe')?.click();
  await answer('« Lettre »', 'Supprimer');
  await vi.waitFor(() => expect(entries()).toEqual(all.slice(1, 3)));
  buttonIn(panel, 'Rétablir les enveloppes fournies')?.click();
  // The first three are back in their places, but not 'Lettre': restoring brings back what was
  // hidden, not what was deleted.
  await vi.waitFor(() => expect(entries()).toEqual(all.slice(0, 3)));

  buttonIn(panel, 'Copier')?.click();
  await vi.waitFor(() => expect(app.get(editedTemplate).template?.name).toBe('Standard (copie)'));
  expect(app.get(editedTemplate).template).not.toMatchObject({ builtin: true });
  buttonIn(panel, 'Utiliser')?.click();
  // Needs no waiting, as newEnvelopeFrom sets the dialog's state directly.
  expect(app.get(envelopeDialog).open).toEqual({ templateId: 'standard' });
});

test('a template is saved in its place, and its dialog stays as long as it can’t be', async () => {
  const { app } = playWindow();
  // A second template behind the first, to show that saving keeps the order.
  await ownEnvelopes.change(templates => [...templates, { ...letter, id: 'b', name: 'Autre' }]);
  const onClose = vi.fn();
  // Rejects once; the value given at the prop below answers the later calls. So the first click
  // shows the trouble and the second sets a background.
  const heavy = vi.fn().mockRejectedValueOnce(new Error('Fond trop lourd'));
  const dialog = draw(
    app,
    <EnvelopeTemplateDialog
      value={letter}
      protectionPlans={[]}
      signaturePlans={[]}
      currentPage={undefined}
      pickBackground={heavy.mockResolvedValue({ kind: 'png', data: 'YWI=' })}
      onSave={template => saveTemplate(app, template)}
      onClose={onClose}
    />,
  );
  const take = () => buttonIn(dialog, 'Fond : fichier…')?.click();
  take();
  await vi.waitFor(() => expect(dialog.querySelector('.trouble')?.textContent).toContain('Fond trop lourd'));
  expect(buttonIn(dialog, 'Retirer le fond')).toBeUndefined();
  take();
  await vi.waitFor(() => expect(buttonIn(dialog, 'Retirer le fond')).toBeDefined());
  const percent = dialog.querySelector('[role=spinbutton]') as HTMLInputElement;
  const kept = async () => (await ownEnvelopes.load())[0];

  // Each put throws as if the storage were full, until mockRestore. It has to be restored before
  // the second save, which would fail as well otherwise.
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  await type(percent, '95');
  await type(dialog.querySelector('input') as HTMLInputElement, ' Courrier ');
  buttonIn(dialog, 'Enregistrer')?.click();
  await vi.waitFor(() => expect(dialog.textContent).toContain('Enveloppe non enregistrée : plus de place'));
  // After the failure the dialog hasn't been closed and the stored template is unchanged.
  expect([onClose.mock.calls.length, await kept()]).toEqual([0, letter]);
  full.mockRestore();

  buttonIn(dialog, 'Enregistrer')?.click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalled());
  const background = { kind: 'png', data: 'YWI=' };
  // The 95 typed above is kept as 0.8, and ' Courrier ' without its outer spaces. The id is still
  // that of the letter, so the new name stands where the old one stood.
  expect(await kept()).toEqual({ ...letter, name: 'Courrier', background, textTop: 0.8 });
  expect((await names()).slice(-2)).toEqual(['Courrier', 'Autre']);
});
