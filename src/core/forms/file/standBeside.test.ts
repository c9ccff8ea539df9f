import { expect, test } from 'vitest';
import { handmade, link, widget } from '../../../../test/fixtures/handmade';
import { annotations } from '../../pdf/annotations';
import { openPdf } from '../../pdf/openPdf';
import { atOnce } from '../../pdf/steps';
import { readActions } from '../actions/actionDict';
import { readForm } from './readForm';
import { standBeside } from './standBeside';

const ACTIONS = {
  '/S/ResetForm/Fields[(doc) (x) @nom]': { kind: 'reset', fields: ['g.doc', 'x', 'g.doc.nom'] },
  '/S/ResetForm': { kind: 'reset', fields: ['g'] },
  '/S/ResetForm/Fields[(doc.nom) (lost)]/Flags 1': { kind: 'reset', fields: ['g.bare'] },
  '/S/Hide/T(bare)': { kind: 'showHide', fields: ['g.bare'], hide: true },
  '/S/Hide/T[(lost) @nom]/H false': { kind: 'showHide', fields: ['g.lost', 'g.doc.nom'], hide: false },
};

/** Its tree has lost a field, one field has no number, and a widget doesn't name its field. */
const FORM = handmade('A', {
  catalog: `/AcroForm<</Fields[@doc @nameless ${widget('/FT/Tx/T(bare)')}]/XFA()>>`,
  doc: '<</T(doc)/Kids[@nom]>>',
  nom: '<</T(nom)/FT/Tx/V(Anne)/Parent @doc/Kids[@w]>>',
  w: widget(''),
  nameless: widget('/FT/Tx'),
  lost: widget('/T(lost)/FT/Tx'),
  A: `/Annots[@w @lost @nameless ${Object.keys(ACTIONS)
    .map(action => link(`/A<<${action}>>`))
    .join('')}]`,
});

test('a form comes under a group with all that names its fields', async () => {
  const doc = await openPdf(FORM);
  atOnce(standBeside(doc, 'g'));
  const { fields } = await readForm(doc);
  expect([...fields.keys()].sort()).toEqual(['g.bare', 'g.doc.nom', 'g.lost']);
  const links = annotations(doc.getPage(0)).slice(3);
  expect(links.flatMap(({ dict }) => readActions(dict))).toEqual(Object.values(ACTIONS));
});
