import { describe, expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { boxes, scripts, states } from '../../../../test/fixtures/formFields';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { compact } from '../../../shared/compact';
import type { DocumentExtras } from '../../document/extras';
import type { PageRef } from '../../document/pageRef';
import { DEFAULT_FLATTEN } from '../../flattening/flattenChoice';
import type { Rect } from '../../geometry/geometry';
import { asText, dictsAt, flagAt, listAt, nameAt, textAt } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import type { PDFDict } from '../../pdf/pdflib';
import { fieldFromWidget } from '../fields/fieldFromWidget';
import { type FormField, idOfWidget } from '../fields/formField';
import { onState } from '../file/boxes';
import { formOf } from '../file/fieldTree';
import { readForm } from '../file/readForm';

type Changes = Partial<{ [Feature in keyof FormField]: FormField[Feature] | undefined }>;
const added = (page: number, field: Omit<FormField, 'id' | 'rect'> & { rect?: Rect }) => ({ page, field });

const text = (name: string, sameAs?: true) => compact({ kind: 'text' as const, name, sameAs });

/** Saves a form whose widgets are changed, by their names and, beside others of one name, their ranks; and with new fields. */
async function changed(
  file: Uint8Array,
  changes: Record<string, Changes>,
  news: readonly ReturnType<typeof added>[] = [],
  extras: (pages: readonly PageRef[]) => Partial<DocumentExtras> = () => ({}),
) {
  const { doc, page, save } = await opened(file);
  const { widgets } = await readForm(doc);
  const pages = doc.getPages().map((_, at) => {
    const counts = new Map<string, number>();
    const taken = (widgets.get(at) ?? []).flatMap(one => {
      const rank = counts.get(one.name) ?? 0;
      counts.set(one.name, rank + 1);
      const change = changes[one.name] ?? changes[`${one.name} ${at}.${rank}`];
      return change ? [compact({ ...fieldFromWidget(one), ...change }) as FormField] : [];
    });
    const own = news.flatMap(({ page, field }, rank) =>
      page === at ? [{ id: `new${rank}`, rect: [10, 10, 90, 30] as const, ...field }] : [],
    );
    return page(at, { fields: [...taken, ...own] });
  });
  const built = await save(pages, extras(pages));
  return { ...built, form: await readForm(await openPdf(built.bytes)) };
}

describe('a changed field of the file', () => {
  const own = scripts({ K: 'custom(event)', C: 'AFSimple_Calculate("SUM", "a")', Fo: 'hello()' });
  const file = handmade('A', {
    catalog: '/AcroForm<</Fields[@x]/DA(/F 9 Tf 0 g)/DR<</Font<</F @font>>>>/CO[@x]>>',
    A: '/Annots[@x]',
    x: widget(`/FT/Tx/Ff 4098/T(x)/TU(old)/V(12)/F 132/MK<</BC[1 0 0]/BG[1 1 0]>>/BS<</W 2/S/B>>${own}`),
  });
  const tell = async (change: Changes) => {
    const { qpdf } = await changed(file, { x: change });
    const objects = Object.values(JSON.parse(qpdf('--json=2', '--json-key=qpdf')).qpdf[1]) as {
      value?: Record<string, unknown>;
    }[];
    const { '/AP': look, ...entries } = objects.map(({ value = {} }) => value).find(value => '/FT' in value) ?? {};
    return Object.fromEntries(Object.entries(entries).map(([key, value]) => [key.slice(1), JSON.stringify(value)]));
  };

  test.each<[Changes, Record<string, string | undefined>]>([
    [
      { tooltip: 'new', required: undefined },
      { TU: '"u:new"', Ff: '4096' },
    ],
    [
      { tooltip: undefined, multiline: undefined, readOnly: true },
      { TU: undefined, Ff: '3' },
    ],
    [{ visibility: 'hidden' }, { F: '130' }],
    [{ fontSize: 7 }, { DA: '"u:/F 7 Tf 0 g"' }],
    [{ appearance: { textColor: [1, 0, 0] } }, { DA: '"u:/F 9 Tf 1 0 0 rg"' }],
    [{ appearance: { border: null } }, { MK: '{"/BG":[1,1,0]}', BS: '{"/S":"/B","/W":0}' }],
    [{ appearance: { background: [0, 0, 1] } }, { MK: '{"/BC":[1,0,0],"/BG":[0,0,1]}' }],
    [{ align: 'right' }, { Q: '2' }],
    [{ rect: [1, 2, 10, 11] }, { Rect: '[1,2,10,11]' }],
  ])('%j', async (change, differing) => {
    const before = await tell({});
    const after = await tell(change);
    const keys = new Set([...Object.keys(before), ...Object.keys(after)]);
    const differs = [...keys].filter(key => before[key] !== after[key]);
    expect(Object.fromEntries(differs.map(key => [key, after[key]]))).toEqual(differing);
  });
});

const triggersOf = ({ has }: Awaited<ReturnType<typeof changed>>) =>
  has.scripts.join(' ').replaceAll('/S /JavaScript', '');

test.each<[Changes, string[], string[]]>([
  [{ inputFormat: { kind: 'zip' } }, ['AFSpecial', 'SUM', 'hello', '/CO x'], ['custom']],
  [{ inputFormat: null }, ['SUM', 'hello', '/CO x'], ['custom', 'AFSp']],
  [{ calculation: null }, ['custom', 'hello'], ['SUM', '/CO']],
  [{ calculation: { kind: 'max', fields: ['a'] } }, ['custom', 'hello', 'MAX', '/CO x'], ['SUM']],
  [
    { actions: [{ trigger: 'blur', action: { kind: 'named', name: 'Print' } }] },
    ['custom', 'SUM', 'hello', 'Print'],
    [],
  ],
  [
    { actions: [{ trigger: 'focus', action: { kind: 'named', name: 'Print' } }] },
    ['custom', 'SUM', 'Print'],
    ['hello'],
  ],
])('of the scripts of a field, %j changes its own', async (change, staying, gone) => {
  const file = handmade('A', {
    catalog: '/AcroForm<</Fields[@x]/CO[@x]>>',
    A: '/Annots[@x]',
    x: widget(`/FT/Tx/T(x)${scripts({ K: 'custom(event)', C: 'AFSimple_Calculate("SUM", "a")', Fo: 'hello()' })}`),
  });
  const built = await changed(file, { x: change });
  const text = [triggersOf(built), ...built.has.form].join(' ');
  expect([staying.filter(part => !text.includes(part)), gone.filter(part => text.includes(part))]).toEqual([[], []]);
});

describe('another name', () => {
  const sum = scripts({ C: '/** BVCALC g.a * 2 EVCALC **/ event.value=AFMakeNumber(getField("g.a").value)*2' });
  const file = handmade('A B', {
    catalog: '/AcroForm<</Fields[@g @b @sum @tick]/CO[@sum]>>',
    A: '/Annots[@a1 @b @sum @tick]',
    B: '/Annots[@a2]',
    g: '<</T(g)/Kids[@a]>>',
    a: '<</T(a)/FT/Tx/V(5)/Parent @g/Kids[@a1 @a2]>>',
    a1: widget('/Parent @a'),
    a2: widget('/Parent @a'),
    b: widget('/T(b)/FT/Tx'),
    sum: widget(`/T(sum)/FT/Tx${sum}/A<</S/ResetForm/Fields[(g.a)(b)]>>`),
    tick: widget('/T(tick)/FT/Btn'),
  });
  const names = (built: Awaited<ReturnType<typeof changed>>) =>
    built.has.fields.map(line => line.split(' ').slice(0, 3).join(' '));

  test('of a whole field goes with it wherever the file names it', async () => {
    const built = await changed(file, { 'g.a': { name: 'prix-ht' } });
    expect(names(built)).toEqual(['1 prix-ht u:5', '1 b null', '1 sum null', '1 tick null', '2 prix-ht u:5']);
    expect(built.has.fieldTree).not.toContain('g');
    expect(triggersOf(built)).toContain('BVCALC prix\\-ht * 2');
    expect(triggersOf(built)).toContain('getField("prix-ht")');
    expect(triggersOf(built)).toContain('[u:prix-ht u:b]');
  });
  test('of one place parts it from its field, with the answer', async () => {
    const built = await changed(file, { 'g.a 1.0': { name: 'g.c' } });
    expect(names(built)).toEqual(['1 g.a u:5', '1 b null', '1 sum null', '1 tick null', '2 g.c u:5']);
    expect(triggersOf(built)).toContain('getField("g.a")');
  });
  test('of each place, all others', async () => {
    const built = await changed(file, { 'g.a 0.0': { name: 'x' }, 'g.a 1.0': { name: 'y' } });
    expect(names(built)).toEqual(['1 x u:5', '1 b null', '1 sum null', '1 tick null', '2 y u:5']);
    expect(built.has.fieldTree).toEqual(['b', 'sum', 'tick', 'x', 'y']);
  });
  test.each([
    ['b', '1 b u:5'],
    ['sum', '1 sum u:5'],
    ['tick', '1 tick_2 u:5'],
    ['b.c', '1 b_c u:5'],
  ])('that is there already, “%s”, joins what fits', async (name, expected) => {
    const built = await changed(file, { 'g.a': { name } });
    expect(names(built)[0]).toBe(expected);
  });
  test('can be exchanged', async () => {
    const built = await changed(file, { 'g.a': { name: 'b' }, b: { name: 'g.a' } });
    expect(names(built).slice(0, 2)).toEqual(['1 b u:5', '1 g.a null']);
    expect(triggersOf(built)).toContain('[u:b u:g.a]');
  });
});

describe('new fields', () => {
  const file = handmade('A B', {
    catalog: '/AcroForm<</Fields[@nom @tick]>>',
    A: '/Annots[@nom @tick]',
    nom: widget('/T(Nom)/FT/Tx/V(Dupont)'),
    tick: widget('/T(Case)/FT/Btn'),
  });

  test.each<[string, ReturnType<typeof added>[], string[]]>([
    ['get a free name', [added(0, text('Nom')), added(1, text('Nom.x'))], ['1 Nom_2 null', '2 Nom_x null']],
    [
      'of every page join the field of the file',
      [added(1, text('Nom', true)), added(0, text('Nom'))],
      ['1 Nom u:Dupont', '2 Nom u:Dupont'],
    ],
    [
      'of every page get one name beside another kind',
      [added(1, text('Case')), added(0, text('Case', true))],
      ['1 Case_2 null', '2 Case_2 null'],
    ],
    ['can come under groups', [added(0, text('a.b')), added(1, text('a.c'))], ['1 a.b null', '2 a.c null']],
  ])('%s', async (_, news, expected) => {
    const { has } = await changed(file, {}, news);
    const fields = has.fields.map(line => line.split(' ').slice(0, 3).join(' '));
    expect(fields.filter(line => !['1 Case null'].includes(line)).slice(1)).toEqual(expected);
  });

  test('radio buttons join a group, each with its own value', async () => {
    const group = handmade('A', {
      catalog: '/AcroForm<</Fields[@g]>>',
      A: '/Annots[@a @b]',
      look: '<</BBox[0 0 9 9]>> stream ',
      g: '<</T(g)/FT/Btn/Ff 32768/Opt[(Oui)(Non)]/V/1/Kids[@a @b]>>',
      a: widget(`/Parent @g/AS/Off${states('0')}`),
      b: widget(`/Parent @g/AS/1${states('1')}`),
    });
    const radio = added(0, { kind: 'radio', name: 'g', exportValue: 'Oui' });
    const others = ['h', 'h', 'i'].map(name => added(0, { kind: 'radio', name }));
    const built = await changed(group, { 'g 0.0': { deleted: true } }, [...others, radio, radio, radio]);
    expect(built.has.fields.filter(line => line.includes('/ZaDb'))).toHaveLength(6);
    const { value, options = [] } = built.form.fields.get('g') ?? {};
    expect([value, ...options.map(option => option.value)]).toEqual(['Non', 'Non', 'Oui', 'Oui_2', 'Oui_3']);
  });
});

describe('of boxes whose states are the places of their words in /Opt', () => {
  const file = handmade('A', {
    ...boxes([states('0'), states('1'), `/AS/2${states('2')}`], '/Ff 32768/V/2/Opt[(Mme)(M.)(Autre)]'),
    catalog: '/AcroForm<</Fields[@field @other]>>',
    A: '/Annots[@box0 @box1 @box2 @other]',
    other: widget(`/T(y)/FT/Btn/Ff 32768/V/0/AS/0/Opt[(Mlle)]${states('0')}`),
  });
  test.each<[string, Record<string, Changes>, string[], string[]]>([
    ['one goes', { 'x 0.0': { deleted: true } }, ['M.', 'Autre', '/1'], ['0', '1']],
    ['the chosen one goes', { 'x 0.2': { deleted: true } }, ['Mme', 'M.', '/Off'], ['0', '1']],
    ['one gets another name', { 'x 0.1': { name: 'z' } }, ['Mme', 'Autre', '/1'], ['0', '1']],
    [
      'another joins them',
      { 'x 0.2': { deleted: true }, y: { name: 'x' } },
      ['Mme', 'M.', 'Mlle', '/Mlle'],
      ['0', '1', 'Mlle'],
    ],
  ])('%s: each still stands for its own', async (_, changes, words, numbers) => {
    const { bytes } = await changed(file, changes);
    const doc = await openPdf(bytes);
    const field = dictsAt(formOf(doc), 'Fields').find(one => textAt(one, 'T') === 'x') as PDFDict;
    const listed = listAt(field, 'Opt')?.map(asText);
    expect([...(listed ?? []), `/${nameAt(field, 'V')}`]).toEqual(words);
    expect(dictsAt(field, 'Kids').map(kid => onState(kid as PDFDict))).toEqual(numbers);
  });
});

test('a radio button in another colour stays round', async () => {
  const file = handmade('A', {
    ...boxes([states('a'), states('b')], '/Ff 32768'),
    catalog: '/AcroForm<</Fields[@field]>>',
  });
  const built = await changed(file, { 'x 0.0': { appearance: { background: [1, 1, 0] } } });
  const ground = /1 1 0 rg([^f]*)f/.exec(built.everything())?.[1] ?? '';
  expect(ground.match(/ c\b/g)).toHaveLength(4);
});

test('a box that answers something else stays ticked', async () => {
  const file = handmade('A', {
    catalog: '/AcroForm<</Fields[@x]>>',
    A: '/Annots[@x]',
    look: '<</BBox[0 0 9 9]>> stream ',
    x: widget(`/T(x)/FT/Btn/V/Oui/DV/Oui/AS/Oui${states('Oui')}`),
  });
  const { form } = await changed(file, { x: { exportValue: 'Sœur / frère' } });
  expect(form.fields.get('x')).toMatchObject({ value: true, defaultValue: true, options: [{ value: 'Sœur / frère' }] });
});

test.each<[string, string, Partial<FormField>, string, string]>([
  ['other values', '[(1)(Oui)][(2)(Non)]', { options: ['Non', 'Oui'], optionValues: ['n', 'o'] }, 'n', 'o'],
  ['other labels', '[(1)(Oui)][(2)(Non)]', { options: ['Ja', 'Nein'], optionValues: ['1', '2'] }, '2', '1'],
  ['other labels, which are its values', '(1)(2)', { options: ['eins', 'zwei'] }, 'zwei', 'eins'],
])('what a list answers stays chosen when its options get %s', async (_, options, changes, value, defaultValue) => {
  const file = handmade('A', {
    catalog: '/AcroForm<</Fields[@x]>>',
    A: '/Annots[@x]',
    x: widget(`/T(x)/FT/Ch/Ff 131072/V(2)/DV(1)/I[1]/Opt[${options}]`),
  });
  const { form, pages } = await changed(file, { x: changes });
  const field = form.fields.get('x');
  expect(field).toMatchObject({ value, defaultValue });
  expect(field?.options.map(({ value }) => value)).toEqual(expect.arrayContaining([value, defaultValue]));
  expect(pages()[0]).toContain(field?.options.find(option => option.value === value)?.label);
});

describe('the order', () => {
  const file = handmade('A', {
    catalog: '/AcroForm<</Fields[@a @b @c]>>',
    A: '/Annots[@a @link @b @c]/Tabs/S',
    a: widget('/T(a)/FT/Tx'),
    b: widget('/T(b)/FT/Tx'),
    c: widget('/T(c)/FT/Tx'),
    link: '<</Type/Annot/Subtype/Link/Rect[0 0 9 9]>>',
  });

  const news = [added(0, text('new'))];
  const passed = ({ form }: Awaited<ReturnType<typeof changed>>) => form.widgets.get(0)?.map(({ name }) => name);

  test('in which one passes from field to field', async () => {
    const { widgets } = await readForm((await opened(file)).doc);
    const idOf = (name: string) => idOfWidget(widgets.get(0)?.find(one => one.name === name)?.id ?? '');
    const built = await changed(file, { b: { name: 'B' } }, news, ([page]) => ({
      fieldTabOrder: 'manual',
      manualTabOrder: { [page?.id ?? '']: [idOf('c'), 'new0', idOf('b')] },
    }));
    expect([passed(built), built.has.pages[0]?.includes('/Tabs')]).toEqual([['c', 'new', 'B', 'a'], false]);
    const kinds = built.qpdf('--json', '--json-key=qpdf').match(/"\/Subtype": "\/(Link|Widget)"/g);
    expect(kinds).toHaveLength(5);
  });

  test.each([
    ['rows', 'R'],
    ['columns', 'C'],
    ['structure', 'S'],
  ] as const)('of %s is left to the readers', async (fieldTabOrder, tabs) => {
    const { has } = await changed(file, {}, news, () => ({ fieldTabOrder }));
    expect(has.pages[0]).toContain(`/Tabs /${tabs}`);
  });
});

describe('sums', () => {
  const own = (name: string, script: string) => widget(`/T(${name})/FT/Tx${scripts({ C: script })}`);
  const file = handmade('A', {
    catalog: '/AcroForm<</Fields[@a @b @c @loop]/CO[@b @a @c]>>',
    A: '/Annots[@a @b @c @loop]',
    a: own('a', 'event.value = 1'),
    b: own('b', 'run(event)'),
    c: own('c', 'AFSimple_Calculate("SUM", "total")'),
    loop: own('loop', 'AFSimple_Calculate("SUM", "loop")'),
  });
  const total = added(0, { kind: 'text', name: 'total', calculation: { kind: 'sum', fields: ['a', 'b'] } });

  test.each<[string, string[] | undefined, string]>([
    ['a new one comes after what it needs, and before what needs it', undefined, 'b a total c'],
    ['a script of the author’s keeps its place in a chosen order', ['c', 'a'], 'b a total c loop'],
    ['a chosen order holds', ['a', 'b', 'total'], 'a b total c loop'],
  ])('%s', async (_, calculationOrder, expected) => {
    const { bytes, has } = await changed(file, {}, [total], () => compact({ calculationOrder }));
    const order = has.form.flatMap(line => /^\/CO (.*)/.exec(line)?.[1] ?? []).join(' ');
    expect(order).toBe(expected);
    // The next save leaves it alone.
    expect((await (await opened(bytes)).save()).has.form).toEqual(has.form);
  });
});

test('what lies under a redaction is not written, and what was moved away from it stays', async () => {
  const file = handmade('A', {
    catalog: '/AcroForm<</Fields[@a @b]>>',
    A: '/Annots[@a @b]',
    a: widget('/T(a)/FT/Tx/V(one)'),
    b: widget('/T(b)/FT/Tx/V(two)'),
  });
  const { doc, page, save } = await opened(file);
  const [a, b] = ((await readForm(doc)).widgets.get(0) ?? []).map(fieldFromWidget) as [FormField, FormField];
  const fields: FormField[] = [
    { ...a, rect: [100, 100, 150, 120] },
    { ...b, tooltip: 'secret' },
    { id: 'n1', kind: 'text', name: 'n1', rect: [0, 0, 9, 9], defaultValue: 'secret' },
    { id: 'n2', kind: 'text', name: 'n2', rect: [50, 100, 90, 120], defaultValue: 'seen' },
  ];
  const built = await save([page(0, { fields, redactions: [[0, 0, 20, 20]] })], { formValues: { n1: 'secret' } });
  expect(built.has.fields.map(line => line.split(' ').slice(1, 3).join(' '))).toEqual(['a u:one', 'n2 u:seen']);
  expect(built.everything()).not.toContain('secret');
  expect(built.removedTexts).toContain('secret');
});

test('new fields become content, and leave with their pages', async () => {
  const { page, save, buildParts } = await opened(handmade('A B'));
  const field = (id: string): FormField => ({ id, kind: 'text', name: id, rect: [50, 50, 150, 70], defaultValue: id });
  const pages = [page(0, { fields: [field('first')] }), page(1, { fields: [field('second')] })];
  const flat = await save(pages, {}, { flatten: DEFAULT_FLATTEN });
  expect([flat.pages().join(), flat.has.fields]).toEqual([expect.stringMatching(/first.*second/s), []]);

  const parts: string[] = [];
  for await (const { bytes } of buildParts(pages.map(one => ({ pages: [one] }))))
    parts.push(...(await readForm(await openPdf(bytes))).fields.keys());
  expect(parts).toEqual(['first', 'second']);
});

test('where a form has asked readers to draw its fields, they show changed choices as these are written', async () => {
  const file = handmade('A', {
    catalog: '/AcroForm<</Fields[@x]/NeedAppearances true/DA(/F 9 Tf 0 g)/DR<</Font<</F @font>>>>>>',
    A: '/Annots[@x]',
    x: widget('/FT/Ch/Ff 131072/T(x)/V(a)/Opt[(a)(b)]'),
  });
  const { bytes, pages } = await changed(file, { x: { options: ['Acte de naissance'], optionValues: ['a'] } });
  expect(pages()[0]).toContain('naissance');
  expect(flagAt(formOf(await openPdf(bytes)), 'NeedAppearances')).toBeUndefined();
});
