import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import type { FormField } from '../fields/formField';
import { readForm } from '../file/readForm';
import { addNewFields } from './addNewFields';

test('fields of every kind are written, and read again', async () => {
  const doc = await openPdf(handmade('A', {}));
  const [page] = doc.getPages();
  if (!page) throw new Error();
  const rect = [10, 10, 110, 30] as const;
  const fields: FormField[] = [
    { id: 'a', kind: 'text', name: 'Nom', rect, defaultValue: 'Été' },
    { id: 'b', kind: 'checkbox', name: 'groupe.case', rect, exportValue: 'Sœur', defaultValue: 'checked' },
    { id: 'c', kind: 'radio', name: 'g', rect, exportValue: 'Sœur' },
    { id: 'd', kind: 'radio', name: 'g', rect, exportValue: 'Sœur' },
    {
      id: 'e',
      kind: 'dropdown',
      name: 'l',
      rect,
      options: ['Un', 'Deux'],
      optionValues: ['1', '2'],
      defaultValue: 'Deux',
    },
    { id: 'f', kind: 'listbox', name: 'll', rect },
    { id: 'g', kind: 'button', name: 'b', rect },
    { id: 'h', kind: 'signature', name: 's', rect, lock: { action: 'All', fields: [] } },
  ];
  const refs = await addNewFields(page, fields);
  expect(refs.size).toBe(8);
  const { fields: read } = await readForm(doc);
  expect(Array.from(read.values(), ({ name, value }) => [name, value])).toEqual([
    ['Nom', 'Été'],
    ['groupe.case', true],
    ['g', ''],
    ['l', '2'],
    ['ll', ''],
    ['b', ''],
    ['s', ''],
  ]);
  expect(read.get('g')?.options.map(({ value }) => value)).toEqual(['Sœur', 'Sœur_2']);
});
