import { beforeEach, describe, expect, onTestFinished, test } from 'vitest';
import { opened } from '../../../../test/built';
import { dejaVuSans } from '../../../../test/fixtures/fonts';
import { boxes, states } from '../../../../test/fixtures/formFields';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { setFontSource } from '../../systemFonts/systemFonts';
import { readForm } from '../file/readForm';
import type { FormValue } from '../formValue';

beforeEach(() => setFontSource(null));

const FONTS = '/DA(/Helv 10 Tf 0 g)/DR<</Font<</Helv @helvetica>>>>';
const OBJECTS = {
  Atext: '<<>> stream ',
  helvetica: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  look: '<</BBox[0 0 9 9]>> stream ',
};
const field = (entries: string, [width, height] = [100, 20]) =>
  `<</Type/Annot/Subtype/Widget/Rect[100 100 ${100 + width} ${100 + height}]/T(x)${entries}>>`;

/** A page with nothing but the field "x". */
const formWith = (entries: string, size?: [number, number], form = '') =>
  handmade('A', {
    ...OBJECTS,
    catalog: `/AcroForm<</Fields[@field]${FONTS}${form}>>`,
    A: '/Annots[@field]',
    field: field(entries, size),
  });

async function fill(file: Uint8Array, x: FormValue) {
  const built = await (await opened(file)).save(undefined, { formValues: { x } });
  return { ...built, text: built.pages()[0], value: built.has.fields[0]?.split(' ')[2] };
}

const LIST = '/FT/Ch/Opt[[(1)(Oui)][(2)(Non)]]';
const COMBO = `${LIST}/Ff 131072`;
const AMOUNT = '/FT/Tx/AA<</F<</S/JavaScript/JS(AFNumber_Format\\(2, 2, 0, 0, " F", false\\);)>>>>';

test.each<[string, string, FormValue, string, string]>([
  ['a text', '/FT/Tx/RV(<p>old</p>)', 'Été(s)', 'Été(s)', 'u:Été(s)'],
  ['several lines', '/FT/Tx/Ff 4096', 'a\nb', 'a\nb', 'u:a\rb'],
  ['the answer to a locked field, such as a sum', '/FT/Tx/Ff 1', '12', '12', 'u:12'],
  ['a number, which keeps its plain form', AMOUNT, '1250.5', '1.250,50 F', 'u:1250.5'],
  ['a choice, which shows its words', COMBO, '2', 'Non', 'u:2'],
  ['an answer of the user’s own', `${LIST}/Ff 393216`, 'jamais', 'jamais', 'u:jamais'],
  ['a list that is scrolled to it', LIST, '2', 'Non', 'u:2'],
  ['several choices', `${LIST}/Ff 2097152`, ['1', '2'], 'Oui\nNon', '[u:1'],
])('%s', async (_, entries, answer, shown, stored) => {
  const { text, value, failedFields, everything } = await fill(formWith(entries), answer);
  expect([text, value, failedFields]).toEqual([shown, stored, []]);
  expect(everything()).not.toContain('old');
});

test.each<[string, string, FormValue]>([
  ['a text that is too long', '/FT/Tx/MaxLen 2/V(ab)', 'abc'],
  ['none of the choices', `${COMBO}/V(1)`, 'Non'],
  ['a button', '/FT/Btn/Ff 65536', 'a'],
])('%s is refused, and changes nothing', async (_, entries, answer) => {
  const { has, failedFields } = await fill(formWith(entries), answer);
  expect([has.fields, failedFields]).toEqual([(await (await opened(formWith(entries))).save()).has.fields, ['x']]);
});

test('a password is never written, and a field that is gone no failure', async () => {
  const { save } = await opened(formWith('/FT/Tx/Ff 8192'));
  const { failedFields, everything } = await save(undefined, { formValues: { x: 'secret', gone: 'a' } });
  expect([failedFields, everything().includes('secret')]).toEqual([[], false]);
});

describe('boxes', () => {
  const form = (looks: string[], entries?: string) =>
    handmade('A', {
      Atext: OBJECTS.Atext,
      ...boxes(
        looks.map(look => `/AS/Off${look}`),
        entries,
      ),
    });

  test.each<[string, Uint8Array, FormValue, string, string[]]>([
    ['one', form([states('Oui')]), true, '/Oui', ['Oui']],
    ['two of one name', form([states('Oui'), states('Non')], '/V/Oui'), 'Non', '/Non', ['Off', 'Non']],
    ['numbers for words', form([states('0'), states('1')], '/Ff 32768/Opt[(Mme)(M.)]'), 'M.', '/1', ['Off', '1']],
    ['one word for two', form([states('0'), states('1')], '/Ff 32768/Opt[(Oui)(Oui)]'), '1', '/1', ['Off', '1']],
    ['one state for two words', form([states('a'), states('a')], '/Ff 32768/Opt[(Mme)(M.)]'), 'M.', '/a', ['Off', 'a']],
    ['in unison', form([states('a'), states('a'), states('b')], '/Ff 33587200'), 'a', '/a', ['a', 'a', 'Off']],
    ['none', form([states('a'), states('b')], '/Ff 32768/V/a'), '', '/Off', ['Off', 'Off']],
    ['without a picture', form(['']), true, '/Yes', ['Yes']],
  ])('%s', async (_, file, answer, stored, shown) => {
    const { value, everything } = await fill(file, answer);
    expect([value, Array.from(everything().matchAll(/\/AS \/(\w+)\n/g), ([, state]) => state)]).toEqual([
      stored,
      shown,
    ]);
  });

  test('a tick whose font the file lacks is drawn', async () => {
    const tick = (font: string) =>
      `<</BBox[0 0 9 9]/Resources<</Font<</F @font>>>>>> stream BT /${font} 9 Tf (4) Tj ET`;
    const file = (font: string) => handmade('A', { ...boxes([`/AS/Off${states('Oui')}`]), look: tick(font) });
    const drawn = async (font: string) => (await fill(file(font), true)).everything().includes('ZapfDingbats');
    expect([await drawn('None'), await drawn('F')]).toEqual([true, false]);
  });
});

/** Measured in forms that other programs have filled in: where the text begins, its size, and its lines. */
test.each<[string, string, [number, number], string, number[]]>([
  ['on the left', '', [100, 20], 'Hxg lpy', [2, 6.41, 10, 1]],
  ['in the middle', '/Q 1', [100, 20], 'Hxg lpy', [33.33, 6.41, 10, 1]],
  ['on the right, beside a thick border', '/Q 2/BS<</W 2>>/MK<</BC[0]>>', [100, 20], 'Hxg lpy', [62.66, 6.41, 10, 1]],
  ['higher than its field', '/DA(/Helv 12 Tf)', [100, 10], 'Hxg lpy', [2, 3.484, 12, 1]],
  ['as high as its field', '/DA(/Helv 0 Tf)', [100, 20], 'Hxg lpy', [2, 3.7903, 17.2973, 1]],
  ['as wide as its field', '/DA(/Helv 0 Tf)', [20, 20], 'Hxg lpy', [2, 8.2771, 4.799, 1]],
  ['smaller, for an accent', '/DA(/Helv 0 Tf)', [100, 20], 'Élodie', [2, 4.4197, 15.544, 1]],
  ['turned', '/MK<</R 90>>', [20, 100], 'Hxg lpy', [2, 6.41, 10, 1]],
  ['in lines', '/Ff 4096/Q 1', [100, 60], 'The quick brown fox jumps over the lazy dog', [5.26, 46.44, 10, 3]],
  ['in lines that fit', '/Ff 4096/DA(/Helv 0 Tf)', [100, 30], 'a\nb\nc', [2, 19.908, 7, 3]],
  ['in cells', '/Ff 16777216/MaxLen 8/Q 2', [100, 20], 'AB1i', [52.915, 6.41, 10, 4]],
])('an answer %s', async (_, entries, size, answer, place) => {
  const content = (await fill(formWith(`/FT/Tx${entries}`, size), answer)).everything();
  const [, x, y, fontSize] = /([\d.]+) ([\d.]+) Td\s+\/Helv ([\d.]+) Tf/.exec(content) ?? [];
  expect([x, y, fontSize].map(Number).concat(content.match(/Tj/g)?.length ?? 0)).toEqual(place);
});

test.each([
  ['that it names', '/DA(/Helv 9 Tf)', 'Dupont à Łódź', ['Helvetica', 'DejaVuSans']],
  ['that its form doesn’t have', '/DA(/TimesNewRoman,Bold 9 Tf)', 'Dupont', ['Helvetica', 'Times-Bold']],
])('an answer in the font %s, with all its letters', async (_, entries, answer, fonts) => {
  setFontSource(null, async () => [{ bytes: dejaVuSans(), subset: true }]);
  onTestFinished(() => setFontSource(null));
  const built = await fill(formWith(`/FT/Tx${entries}`), answer);
  expect([built.text, built.missingLetters.size]).toEqual([answer, 0]);
  expect(new Set(built.fonts().map(line => line.split(' ')[0]?.split('+').at(-1)))).toEqual(new Set(fonts));
});

test('a font without widths, whose letters would cover one another, is not written in', async () => {
  const font = '<</Type/Font/Subtype/TrueType/BaseFont/Sceaux/Encoding/WinAnsiEncoding>>';
  const { everything } = await fill(formWith(`/FT/Tx/DR<</Font<</A ${font}>>>>/DA(/A 10 Tf)`), 'ab');
  expect(everything()).toMatch(/Td\s+\/(?!A )\S+ 10 Tf/);
});

test('a font whose heights are in other units keeps the answer in its field', async () => {
  const descriptor =
    '/FontDescriptor<</Type/FontDescriptor/CapHeight 22384/Descent 6622/FontBBox[-20767 -10147 62500 31433]>>';
  const font = `<</Type/Font/Subtype/TrueType/BaseFont/ArialMT/Encoding/WinAnsiEncoding${descriptor}>>`;
  const { everything } = await fill(formWith(`/FT/Tx/DR<</Font<</A ${font}>>>>/DA(/A 10 Tf)`), 'a');
  expect(everything()).toContain('2 6.41 Td');
});

test('the first changed answer ends what would show the old ones', async () => {
  const form = handmade('A', {
    ...OBJECTS,
    catalog: `/AcroForm<</Fields[@field @empty @stale @formatted]${FONTS}/NeedAppearances true/XFA[(datasets)@data]>>`,
    A: '/Annots[@field @empty @stale @formatted]',
    field: field('/FT/Tx/V(one)'),
    empty: widget('/T(empty)/FT/Tx/V(two)/Rect[10 150 100 170]'),
    stale: widget('/T(stale)/FT/Tx/V(three)/Rect[10 120 100 140]/AP<</N @look>>'),
    formatted: widget(`/T(formatted)/FT/Tx/V(4)/Rect[10 10 100 30]/AP<</N @euros>>${AMOUNT}`),
    euros: `<</BBox[0 0 90 20]/Resources<</Font<</Helv @helvetica>>>>>> stream BT /Helv 9 Tf 2 2 Td (4,00 F) Tj ET`,
    data: '<<>> stream <old/>',
  });
  const same = await fill(form, 'one');
  expect(same.has.form.join()).toMatch(/NeedAppearances.*XFA/);
  const changed = await fill(form, 'new');
  expect(changed.has.form.join()).not.toMatch(/NeedAppearances|XFA/);
  expect(changed.text?.split(/\s+(?!F)/)).toEqual(['two', 'three', 'new', '4,00 F']);

  // Beside another file it asks readers for nothing any more.
  const joined = await (await opened(form, handmade('B'))).save();
  expect(joined.has.form.join()).not.toContain('NeedAppearances');
  expect(joined.pages()[0]?.split(/\s+(?!F)/)).toEqual(['two', 'three', 'one', '4,00 F']);
});

test('fields of one name in two forms get one answer, and a field under a redaction none', async () => {
  const { save, page } = await opened(formWith('/FT/Tx/V(a)'), formWith('/FT/Tx/V(a)', [90, 20]));
  const formValues = { x: 'secret' };
  expect((await save(undefined, { formValues })).pages()).toEqual(['secret', 'secret']);
  const redactions = [[90, 90, 210, 130]] as const;
  const { everything, failedFields } = await save([page(0, { redactions })], { formValues });
  expect([everything().includes('secret'), failedFields]).toEqual([false, []]);
});

test('a form without order, names or fonts is filled in as far as it goes', async () => {
  const file = handmade('A', {
    Atext: '<<>> stream ',
    catalog: '/AcroForm<</Fields[@ring null 3]/DR 1/DA 2>>',
    A: '/Annots[@nameless @inRing @proto]',
    nameless: widget('/FT/Tx'),
    ring: '<</T(ring)/Parent @group/Kids[@inRing @ring @group]>>',
    group: '<</T(group)/Parent @ring>>',
    inRing: widget('/FT/Tx/Parent @ring/T(in)/MK 1/BS[]/DA(<< [ /Helv)'),
    proto: widget('/FT/Tx/T(__proto__)/AP 1/Rect[1 2]'),
  });
  const { save, docs } = await opened(file);
  const names = [...(await readForm(docs[0] as never)).fields.keys()];
  const { has, failedFields } = await save(undefined, {
    formValues: Object.fromEntries(names.map(name => [name, 'a'])),
  });
  expect([failedFields, has.fields.filter(line => line.includes(' u:a ')).length]).toEqual([[], 2]);
});
