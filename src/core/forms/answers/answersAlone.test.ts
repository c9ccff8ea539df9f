import { expect, onTestFinished, test } from 'vitest';
import { dejaVuSans } from '../../../../test/fixtures/fonts';
import { states } from '../../../../test/fixtures/formFields';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { annotations } from '../../pdf/annotations';
import { nameAt, numberAt, objectId, textAt } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { latin1 } from '../../pdf/strings';
import { setFontSource } from '../../systemFonts/systemFonts';
import { formFields } from '../file/formFields';
import type { FormValues } from '../formValue';
import { answersAlone } from './answersAlone';
import { fieldsAlone } from './fieldsAlone';

const FORM = handmade('A B', {
  catalog: '/AcroForm<</Fields[@doc @choix]/DA(/F 9 Tf)/DR<</Font<</F @font>>>>>>',
  A: '/Annots[@nom @no @note]/Rotate 90',
  B: '/Annots[@yes @again]',
  doc: '<</T(doc)/Kids[@nom @note]>>',
  nom: widget('/T(nom)/Parent @doc/FT/Tx/V(Durand)/P @A'),
  note: widget('/T(note)/Parent @doc/FT/Tx/F 2/V(x)'),
  // Two states say the same word: then the states are the answers.
  choix: '<</T(choix)/FT/Btn/Ff 32768/Opt[(non)(oui)(oui)]/Kids[@no @yes @again]/V/1>>',
  no: widget(`/Parent @choix/AS/Off${states('0')}`),
  yes: widget(`/Parent @choix/AS/1${states('1')}`),
  again: widget(`/Parent @choix/AS/Off${states('2')}`),
  look: '<</Subtype/Form/BBox[0 0 9 9]>> stream 0 0 9 9 re f',
});

test.each<[names: string[], FormValues, shown: string[]]>([
  [['doc.nom'], { 'doc.nom': 'Ada' }, ['doc.nom = Ada, seen']],
  [['choix', 'doc.note'], { choix: '0' }, ['choix = /0 /0, seen', 'doc.note = x, seen']],
  [['choix'], { choix: '' }, ['choix = /Off /Off, seen']],
])('a file of its own shows %s alone, under their numbers', async (names, values, shown) => {
  const source = await openPdf(FORM);
  const refs = formFields(source).flatMap(({ name, widgets }) =>
    widgets.flatMap(({ ref, pageIndex }) => (names.includes(name) && pageIndex === 0 ? [ref] : [])),
  );
  const ids = refs.map(objectId);
  const { file } = await answersAlone(await fieldsAlone(source, 0, ids), ids, values);
  const doc = await openPdf(file);

  const [page] = doc.getPages();
  if (!page) throw new Error('no page');
  expect(annotations(page).map(({ ref }) => ref && objectId(ref))).toEqual(ids);
  expect([numberAt(page.node, 'Rotate'), page.node.Contents()]).toEqual([90, undefined]);
  const found = formFields(doc).map(({ name, dict, widgets: [first] }) => {
    const value = textAt(dict, 'V') ?? `/${nameAt(dict, 'V')} /${nameAt(first?.dict, 'AS')}`;
    return `${name} = ${value}, ${numberAt(first?.dict, 'F') === 4 ? 'seen' : 'hidden'}`;
  });
  expect(found).toEqual(shown);
});

test('an answer of which its file has no picture gets one', async () => {
  const source = await openPdf(FORM);
  const ids = formFields(source).flatMap(({ name, widgets }) =>
    name === 'doc.nom' ? widgets.map(({ ref }) => objectId(ref)) : [],
  );
  const { file } = await answersAlone(await fieldsAlone(source, 0, ids), ids, {});
  expect(pdfReaders(file).everything()).toMatch(/\(Durand\) Tj|<447572616E64> Tj/i);
});

test('a choice is drawn with all letters of its words', async () => {
  setFontSource(null, async () => [{ bytes: dejaVuSans(), subset: true }]);
  onTestFinished(() => setFontSource(null));
  const source = await openPdf(
    handmade('A', { A: '/Annots[@list]', list: widget('/FT/Ch/Ff 131072/T(x)/Opt[[(1)<FEFF0141006F>]]') }),
  );
  const ids = formFields(source).flatMap(({ widgets }) => widgets.map(({ ref }) => objectId(ref)));
  const { file } = await answersAlone(await fieldsAlone(source, 0, ids), ids, { x: '1' });
  expect(latin1(file)).toContain('DejaVuSans');
});
