import { expect, test } from 'vitest';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { dictAt, dictsAt, entriesOf } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { actionScript } from '../file/fieldScripts';
import { writeInputFormat } from './writeInputFormat';

test('a new format takes the place of the old one, and of nothing else', async () => {
  const script = (text: string) => `<</S/JavaScript/JS(${text})>>`;
  const triggers = `<</K${script('old')}/F${script('old')}/V${script('old')}/C${script('sum')}>>`;
  const fields = { A: '/Annots[@a @b]', a: widget('/AA @shared'), b: widget('/AA @shared'), shared: triggers };
  const out = await openPdf(handmade('A', fields));
  const [a, b] = dictsAt(out.getPage(0).node, 'Annots');
  if (!a || !b) throw new Error('no fields');
  writeInputFormat(out, a, { kind: 'nir' });
  expect(entriesOf(dictAt(a, 'AA')).map(([key]) => key)).toEqual(['K', 'V', 'C']);
  expect(actionScript(a, 'C')).toBe('sum');
  expect(actionScript(a, 'V')).toContain('"Numéro de sécurité sociale invalide : "');
  // It has the same triggers as the first one had.
  expect(actionScript(b, 'F')).toBe('old');
});
