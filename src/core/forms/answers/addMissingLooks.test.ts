import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { scripts } from '../../../../test/fixtures/formFields';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { openPdf } from '../../pdf/openPdf';
import { savePdf } from '../../pdf/savePdf';
import { preparePrint } from '../../printing/preparePrint';

const AMOUNT = scripts({ F: 'AFNumber_Format(2, 2, 0, 0, "", false);' });
const UNKNOWN = scripts({ F: 'event.value = montant(event.value);' });
const LIST = '/FT/Ch/Opt[[(1)(Oui)][(2)(Non)]]/Ff 131072';
const BOX = '/FT/Btn/AP<</N<</Oui @yes/Off @no>>>>';

/** What another program has written, the picture that it has left, and what the field is to show. */
const FIELDS: Record<string, [entries: string, drawn: string, shown: string]> = {
  text: ['/FT/Tx/V(neuf)', 'vieux', 'neuf'],
  emptied: ['/FT/Tx/V()', 'vieux', ''],
  ofGroup: ['/FT/Tx', 'vieux', 'commun'],
  inLines: ['/FT/Tx/Ff 4096/V(un deux)', 'un) Tj 0 -9 Td (deux', 'un / deux'],
  amount: [`/FT/Tx/V(302.8)${AMOUNT}`, '302,80', '302,80'],
  newAmount: [`/FT/Tx/V(302.8)${AMOUNT}`, '11,00', '302,80'],
  unknownFormat: [`/FT/Tx/V(302.8)${UNKNOWN}`, '302,80 F', '302,80 F'],
  newInUnknownFormat: [`/FT/Tx/V(302)${UNKNOWN}`, '302,80 F', '302'],
  choice: [`${LIST}/V(2)/I[0]`, 'Oui', 'Non'],
  password: ['/FT/Tx/Ff 8192/V(secret)', '***', '***'],
  ticked: [`${BOX}/V/Oui/AS/Off`, '', 'coché'],
  notTicked: [`${BOX}/V/Off/AS/Oui`, '', 'libre'],
  formatted: ['/FT/Tx/Ff 33554432/V(gras)/RV(<p><b>gras</b></p>)', 'gras', 'gras'],
  formattedBefore: ['/FT/Tx/Ff 33554432/V(maigre)/RV(<p><b>dodu</b></p>)', 'dodu', 'maigre'],
};

const look = (text: string) =>
  `<</Subtype/Form/BBox[0 0 200 30]/Resources<</Font<</F @font>>>>>> stream BT /F 9 Tf 2 15 Td (${text}) Tj ET`;

/** Each has a line of the page. */
function formOf(entries: string) {
  const names = Object.keys(FIELDS);
  const list = `[${names.map(name => `@${name}`).join(' ')}]`;
  const fields = Object.entries(FIELDS).flatMap(([name, [entries, drawn]], row) => {
    const place = `/F 4/Rect[20 ${700 - 40 * row} 220 ${730 - 40 * row}]`;
    const widget = `<</Type/Annot/Subtype/Widget/T(${name})/Parent @group/AP<</N @${name}Old>>${place}${entries}>>`;
    return [
      [name, widget],
      [`${name}Old`, look(drawn)],
    ];
  });
  return handmade('A', {
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
    Atext: '<<>> stream ',
    catalog: `/AcroForm<</Fields[@group]/DA(/F 9 Tf 0 g)/DR<</Font<</F @font>>>>${entries}>>`,
    A: `/MediaBox[0 0 300 800]/Annots${list}`,
    group: `<</T(a)/V(commun)/Kids${list}>>`,
    yes: look('coch\xe9'),
    no: look('libre'),
    ...Object.fromEntries(fields),
  });
}

/** The copies that ask readers for nothing any more. */
async function copiesOf(file: Uint8Array) {
  const flat = await (await opened(file)).save(
    undefined,
    {},
    { flatten: { comments: [], fields: true, layers: false } },
  );
  const joined = await (await opened(file, handmade('B'))).save();
  const printed = await openPdf(file);
  await preparePrint(printed, { comments: true, fieldsOnly: false });
  return { flat, joined, printed: pdfReaders(await savePdf(printed)) };
}

const lines = (copy: { pages(): string[] }) =>
  copy
    .pages()[0]
    ?.trim()
    .split(/\s*\n+/);

test('where readers were to draw the fields, every copy shows the present answers', async () => {
  const { flat, joined, printed } = await copiesOf(formOf('/NeedAppearances true'));
  const shown = Object.values(FIELDS).flatMap(([, , text]) => (text ? text.split(' / ') : []));
  expect(lines(flat)).toEqual(shown);
  expect(lines(joined)).toEqual(shown);
  expect(lines(printed)).toEqual(shown);
  // Some readers would show what is older than the answer again.
  expect(joined.everything()).not.toMatch(/dodu|\/I \[/);
  expect(joined.everything()).toContain('<b>gras</b>');
});

test('where a form asks for nothing, copies show what every reader shows', async () => {
  const { flat, joined, printed } = await copiesOf(formOf(''));
  expect(lines(flat)?.slice(0, 3)).toEqual(['vieux', 'vieux', 'vieux']);
  expect([lines(joined), lines(printed)]).toEqual([lines(flat), lines(flat)]);
});
