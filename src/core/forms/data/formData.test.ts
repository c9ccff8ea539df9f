import { expect, test } from 'vitest';
import { boxes, scripts, states } from '../../../../test/fixtures/formFields';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import { prepareCalculation } from '../calculation/recalculate';
import { readForm } from '../file/readForm';
import type { FormValue, FormValues } from '../formValue';
import type { FieldFacts } from '../formWidget';
import { type CollectedForm, collectCsv, collectXml } from './collectedForms';
import { exportFormData } from './exportFormData';
import { fitAnswers } from './fitAnswers';
import { FORMATS } from './formDataFormats';
import { importFormData } from './importFormData';
import { readFormValues, valuesIn } from './readFormValues';

const OPTIONS = ['', 'a', 'b', 'Œuvre', 'M. | Mme', 'Non'].map(value => ({ value, label: `[${value}]` }));
const field = (kind: FieldFacts['kind'], more: Partial<FieldFacts> = {}) =>
  ({ kind, options: kind === 'text' ? [] : OPTIONS, maxLen: 0, ...more }) as FieldFacts;

const read = async (text: string, name: string, encoding: BufferEncoding = 'utf8') =>
  (await importFormData(new Uint8Array(Buffer.from(text, encoding)), name)).values;

const ANSWERS: [name: string, kind: NonNullable<FieldFacts['kind']>, answer: FormValue][] = [
  ['adresse.ville', 'text', 'Besançon (25) \\ <"L’Isle" & d\'ailleurs>'],
  ['adresse.2e ligne;', 'text', 'deux\nlignes\t"citées"; et Łódź'],
  ['adresse', 'text', 'a | b'],
  ['solde', 'text', '-12,5'],
  ['=formule', 'text', '=HYPERLINK("http://x")'],
  ['apostrophe', 'text', "''=1,'=A()"],
  ['mot', 'text', 'Oui'],
  ['vide', 'text', ''],
  ['coché', 'checkbox', true],
  ['libre', 'checkbox', false],
  ['civilité', 'radio', 'Œuvre'],
  ['réponse', 'radio', 'Non'],
  ['aucun', 'radio', ''],
  ['liste', 'choice', 'M. | Mme'],
  ['listes', 'multichoice', ['a', 'b']],
  ['__proto__', 'text', 'x'],
  ['1', 'text', '001'],
];

test.each(FORMATS.map(({ id }) => id))('what %s carries comes back as it was', async format => {
  const values: FormValues = Object.fromEntries(ANSWERS.map(([name, , answer]) => [name, answer]));
  const kinds = Object.fromEntries(ANSWERS.map(([name, kind]) => [name, kind]));
  const fields = new Map(ANSWERS.map(([name, kind]) => [name, field(kind)]));
  const imported = await importFormData(exportFormData(values, format, 'Reçu "A".pdf', kinds), `x.${format}`);
  expect(imported.skipped).toBe(0);
  expect(fitAnswers(fields, imported.values, {}, () => true)).toEqual({ answers: values, unknown: [], refused: [] });
});

test.each([
  [
    'in the encoding that it declares',
    '<?xml version="1.0" encoding="ISO-8859-2"?><a><nom>\xa3\xf3d\xbc</nom></a>',
    'Łódź',
  ],
  ['in another one than it declares', '<?xml version="1.0" encoding="UTF-8"?><a><nom>\xe9t\xe9</nom></a>', 'été'],
  ['with names of a namespace', '<f:a xmlns:f="urn:a"><f:nom>a<!-- b -->&amp;<![CDATA[ <c>]]></f:nom></f:a>', 'a& <c>'],
])('an XML file of another program, %s', async (_, xml, nom) => {
  expect(await read(xml, 'a.xml', 'latin1')).toEqual({ nom });
});

test('an FDF of another program: references, levels of names, every way to write a text', async () => {
  const objects = [
    '<</FDF 2 0 R/Type/Catalog>>',
    '<</Fields[3 0 R<</T(plat)/V/Caf#e9>>]>>',
    '<</T(foyer)/Kids[4 0 R 5 0 R 6 0 R 3 0 R]>>',
    '<</T(nom)/V(l\x90\\351cole\\r\\(1\\))>>',
    '<</T<FEFF0141>/V[(a)/b]>>',
    '<</T(long)/V 7 0 R>>',
    '<</Length 4>>stream\nlong\nendstream',
  ];
  const body = objects.map((object, index) => `${index + 1} 0 obj${object}endobj`).join('\n');
  expect(await read(`%FDF-1.2\n%\xe2\xe3\n${body}\ntrailer<</Root 1 0 R>>\n%%EOF`, 'reçu', 'latin1')).toEqual({
    'foyer.nom': 'l’école\n(1)',
    'foyer.Ł': ['a', 'b'],
    'foyer.long': 'long',
    plat: 'Café',
  });
  expect(await read('%FDF-1.2 rien', 'x.fdf')).toEqual({});
});

test('an XFDF of another program: nested fields, formatted texts, and nothing that a file declares', async () => {
  const fields = `<x:field name='foyer'><!-- > --><x:field name="nom"><x:value>l&#8217;&#xE9;cole &lt;&amp;lt;<![CDATA[<b>]]></x:value></x:field>
    <x:field name="note"><x:value-richtext><body>
      <p>un <b>deux</b></p>
      <p>trois</p></body></x:value-richtext></x:field>
    <x:field name="deux"><x:value>plain</x:value><x:value-richtext>formatted</x:value-richtext></x:field></x:field>
    <x:field name="bombe"><x:value>&lol;</x:value></x:field><x:field name="rien"/>`;
  const declared = '<!DOCTYPE x [<!ENTITY lol "&lol2;&lol2;"><!ENTITY lol2 SYSTEM "file:///etc/passwd">]>';
  const file = `\ufeff<?xml version="1.0"?>\n${declared}<x:xfdf xmlns:x="a"><x:fields>${fields}</x:fields></x:xfdf>`;
  expect(await read(file, 'x.xml', 'utf16le')).toEqual({
    'foyer.nom': 'l’école <&lt;<b>',
    'foyer.note': 'un deux\ntrois',
    'foyer.deux': 'plain',
    bombe: '&lol;',
  });
});

test('files that are made to keep us busy are read at once', async () => {
  expect((await read('a=b&'.repeat(50_000), 'x.html')).a).toHaveLength(50_000);
  expect((await read(`<f>${'<a>b</a>'.repeat(100_000)}</f>`, 'x.xml')).a).toHaveLength(100_000);
  const kids = Array.from({ length: 20_000 }, (_, at) => `${at + 2} 0 obj<</T(a)/Kids[${at + 3} 0 R]>>endobj\n`);
  expect(await read(`%FDF-1.2\n1 0 obj<</FDF<</Fields[2 0 R]>>>>endobj\n${kids.join('')}`, 'x.fdf')).toEqual({});
  const page = `<tr data-field="a"><td ${'class="valeur" '.repeat(50_000)}`;
  await expect(read(page, 'x.html')).rejects.toThrow('Page HTML sans données');
  const nested = '<field name="personne"><value>a</value>'.repeat(40_000) + '</field>'.repeat(40_000);
  await expect(read(`<xfdf><fields>${nested}`, 'x.xfdf')).rejects.toThrow('Champs imbriqués trop profondément');
});

test.each<[Partial<FieldFacts> & { kind: FieldFacts['kind'] }, FormValue, FormValue | undefined]>([
  [{ kind: 'checkbox' }, 'Off', false],
  [{ kind: 'checkbox' }, 'Yes', true],
  // This box says "Non" when it is ticked.
  [{ kind: 'checkbox' }, 'Non', true],
  [{ kind: 'radio' }, '[a]', 'a'],
  [{ kind: 'radio' }, 'autre', undefined],
  [{ kind: 'choice' }, ['b', 'a'], 'b'],
  [{ kind: 'choice', editable: true }, 'autre', 'autre'],
  [{ kind: 'multichoice' }, ['[b]', 'autre'], undefined],
  [{ kind: 'text', maxLen: 3 }, 'long', undefined],
  [{ kind: 'text', readOnly: true }, 'x', undefined],
])('a field %j that is given %j answers %j', (facts, given, answer) => {
  const fitted = fitAnswers(new Map([['x', field(facts.kind, facts)]]), { x: given }, {}, ({ readOnly }) => !readOnly);
  expect(fitted.answers.x).toEqual(answer);
  expect(fitted.refused).toEqual(answer === undefined ? ['x'] : []);
});

test('two boxes that share a word answer with it, to other programs and to sums', async () => {
  const sum = `/FT/Tx/T(sum)${scripts({ C: 'AFSimple_Calculate("SUM", new Array("x", "x"));' })}`;
  const choice = boxes([states('0'), states('1'), states('2')], '/Ff 32768/V/2/Opt[(5)(7)(5)]');
  const file = handmade('A', {
    ...choice,
    A: choice.A?.replace(']', ' @sum]') ?? '',
    catalog: '/AcroForm<</Fields[@field @sum]>>',
    sum: widget(sum),
  });
  expect(await readFormValues(file)).toEqual({ x: '5', sum: '' });
  const { fields, calculations } = await readForm(await openPdf(file));
  expect(prepareCalculation(calculations.fields, fields)(name => fields.get(name)?.value)).toEqual({ sum: '10' });
  expect(fitAnswers(fields, { x: '7' }, {}, () => true).answers).toEqual({ x: '1' });
});

test('a sum without a format has the decimal sign of the table too', async () => {
  const sum = `/FT/Tx/T(km)/V(1234.5)${scripts({ C: 'AFSimple_Calculate("SUM", new Array("a", "b"));' })}`;
  const file = handmade('A', {
    A: '/Annots[@sum @code]',
    catalog: '/AcroForm<</Fields[@sum @code]>>',
    sum: widget(sum),
    code: widget('/FT/Tx/T(code)/V(12.5)'),
  });
  expect(valuesIn(await readForm(await openPdf(file)), ',')).toEqual({ km: '1234,5', code: '12.5' });
});

test('amounts become plain numbers', () => {
  const format = { decimals: 2, separators: 2, parentheses: false, currency: '€', currencyBefore: false };
  const amount = field('text', { inputFormat: { kind: 'number', format } });
  const answer = (text: string) => fitAnswers(new Map([['x', amount]]), { x: text }, {}, () => true).answers.x;
  expect(['1.250,50 €', '1250.50', 'néant', ''].map(answer)).toEqual(['1250.5', '1250.50', 'néant', '']);
});

test('the answers of several forms are one table, in which nothing starts a formula', () => {
  const hostile = ['=1+1', ' @SUM(A1)', '+cmd|x!A0', '-1+2', '\t=1', 'a,=HYPERLINK("x")', '＝1'];
  const harmless = ['-12,5', '+33 (0)6 12 34', '-', 'a - b', 'a,-b', "l'an 2000"];
  const table = collectCsv(
    [
      { file: '=a.pdf', values: Object.fromEntries(hostile.map((text, at) => [`h${at}`, text])) },
      { file: 'b.pdf', values: { ...Object.fromEntries(harmless.entries()), coché: true, choix: ['a', 'b'] } },
    ],
    'Fichier',
  );
  const [names, first, second] = table.split('\r\n');
  expect(names).toBe('\ufeffFichier;h0;h1;h2;h3;h4;h5;h6;0;1;2;3;4;5;coché;choix');
  expect(first?.split(';').slice(0, 8)).toEqual([
    ...["'=a.pdf", "'=1+1", "' @SUM(A1)", "'+cmd|x!A0", "'-1+2", "'\t=1", `"a,'=HYPERLINK(""x"")"`, "'＝1"],
  ]);
  expect(second).toBe(`b.pdf;;;;;;;;${harmless.join(';')};Oui;a | b`);
});

test('the answers of several forms as XML: each with its own fields', () => {
  const forms: CollectedForm[] = [
    { file: 'a&b.pdf', values: { nom: '<x>', choix: ['a', 'b'] } },
    { file: 'c.pdf', values: { lu: false } },
  ];
  expect(collectXml(forms)).toContain(`  <formulaire fichier="a&amp;b.pdf">
    <champ nom="nom">&lt;x&gt;</champ>
    <champ nom="choix">
      <valeur>a</valeur>
      <valeur>b</valeur>
    </champ>
  </formulaire>
  <formulaire fichier="c.pdf">
    <champ nom="lu">Non</champ>
  </formulaire>
`);
});
