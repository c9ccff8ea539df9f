import { expect, test } from 'vitest';
import { PDFContext, PDFRef, PDFString } from '../../pdf/pdflib';
import { actionDict, readActionDict, readActions } from './actionDict';
import { type FormAction, submittedValues, urlEncoded } from './formAction';

const context = PDFContext.create();

test.each<[FormAction, string]>([
  [{ kind: 'reset', fields: [] }, '/S /ResetForm >>'],
  [{ kind: 'reset', fields: ['a.é'], except: true }, '/Flags 1'],
  [{ kind: 'submit', url: 'https://a.fr/(', format: 'xfdf', fields: ['a'], includeEmpty: true }, '/Flags 34'],
  [
    { kind: 'submit', url: 'https://a.fr', format: 'pdf', fields: ['a'], except: true, includeEmpty: false },
    '/Flags 257',
  ],
  [{ kind: 'import', file: 'C:\\données.fdf' }, '/ImportData'],
  [{ kind: 'showHide', fields: [], hide: false }, '/T [ ] /H false'],
  [{ kind: 'url', url: 'x)/S/JavaScript/JS(' }, '(x\\)/S/JavaScript/JS\\()'],
  [{ kind: 'named', name: 'Print' }, '/N /Print'],
])('%j is written and read back', (action, written) => {
  const dict = actionDict(context, action);
  expect(String(dict).replace(/\s+/g, ' ')).toContain(written);
  expect(dict && readActionDict(dict)).toEqual(action);
});

test('a jump needs its page, and what is none of ours does nothing', () => {
  const jump = { kind: 'goto', pageId: 'p1' } as const;
  expect(actionDict(context, jump, () => undefined)).toBeUndefined();
  const U = actionDict(context, jump, () => PDFRef.of(4));
  expect(readActions(context.obj({ AA: { U } }), () => 3)).toEqual([{ kind: 'goto', pageId: null, pageNumber: 3 }]);
  for (const A of [U, { S: 'Named', N: 'constructor' }, { S: 'JavaScript' }]) {
    expect(readActions(context.obj({ A }))).toEqual([]);
  }
});

test('a field that is given as a dictionary goes by its full name', () => {
  const field = { T: PDFString.of('nom'), Parent: { T: PDFString.of('doc') } };
  expect(readActionDict(context.obj({ S: 'Hide', T: field }))).toMatchObject({ fields: ['doc.nom'], hide: true });
});

test.each<[string[], boolean, boolean, string]>([
  [[], false, false, 'a.Nom%20complet=Dupont%20%26%20fils&ab=Yes&c=1&c=2'],
  [['a', 'vide'], true, false, 'a.Nom%20complet=Dupont%20%26%20fils&vide=Off'],
  [['a', 'c'], false, true, 'ab=Yes'],
])('fields %j, empty ones %s, all but these %s', (fields, includeEmpty, except, body) => {
  const values = { 'a.Nom complet': 'Dupont & fils', ab: true, c: ['1', '2'], vide: false };
  expect(urlEncoded(submittedValues(values, fields, includeEmpty, except))).toBe(body);
});
