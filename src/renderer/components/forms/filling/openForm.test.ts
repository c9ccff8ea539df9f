import { expect, test, vi } from 'vitest';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import { formFilling } from '../../../state/forms/formFilling';
import { documentForm, forms, readForms } from '../../../state/forms/forms';
import { formFillingFeature } from './feature';

const field = (name: string) => widget(`/FT/Tx/T(${name})/V(${name})`);
const FORM = {
  catalog: '/AcroForm<</Fields[@a @b]>>',
  A: '/Annots[@a]',
  B: '/Annots[@b]',
  a: field('a'),
  b: field('b'),
};

test('the form is that of the present pages, and stays the same while other things change', async () => {
  const { app, open, reverse } = playDocuments([formFillingFeature]);
  const names = () => [...app.get(documentForm).fields.keys()];
  await open('/form.pdf', handmade('A B', FORM));
  await Promise.all([readForms(app), vi.waitFor(() => expect(app.get(formFilling).take).not.toBeNull())]);
  expect(names()).toEqual(['a', 'b']);

  const before = app.get(documentForm);
  app.doc.update(pages => pages.map(page => ({ ...page, rotation: 90 })));
  app.doc.updateExtras(extras => ({ ...extras, formValues: { a: 'other' } }));
  expect(app.get(documentForm)).toBe(before);

  reverse();
  app.doc.update(pages => pages.slice(1));
  expect(names()).toEqual(['a']);
  app.doc.undo();
  expect(names()).toEqual(['a', 'b']);

  app.doc.close();
  await vi.waitFor(() => expect(app.get(forms).read.size).toBe(0));
  expect(names()).toEqual([]);
});
