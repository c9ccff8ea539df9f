import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { adoptForeignRedactions } from '../../../core/redaction/zones';
import { documentState } from '../../state/document/document';
import { openedFile } from './openedFile';

test.each<[string, boolean, Record<string, string>]>([
  ['only text', true, {}],
  [
    'a layer',
    false,
    { layer: '<</Type/OCG/Name(Notes)>>', catalog: '/OCProperties<</OCGs[@layer]/D<</OFF[@layer]>>>>' },
  ],
  [
    'a field that the form has lost',
    false,
    { A: '/Annots[@field]', field: '<</Type/Annot/Subtype/Widget/FT/Tx/T(ville)/V(Lyon)/Rect[20 20 200 44]>>' },
  ],
  ['a mark for redaction', false, { A: '/Annots[@mark]', mark: '<</Subtype/Redact/Rect[10 90 140 120]>>' }],
])('a document with %s leaves as the opened file: %s', async (_, isSame, objects) => {
  const { app, open } = playDocuments();
  const bytes = handmade('A B', objects);
  await open('/acte.pdf', bytes);
  const { pages } = app.get(documentState);
  const file = await openedFile(app, adoptForeignRedactions(pages));
  expect(file?.bytes).toEqual(isSame ? new Uint8Array(bytes) : undefined);
  expect(await openedFile(app, pages.slice(1))).toBeUndefined();
});
