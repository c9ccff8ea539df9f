import { expect, test } from 'vitest';
import { calculateInSandbox } from '../../../../test/fixtures/calculateInSandbox';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { dictsAt } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { formOf, fullName } from '../file/fieldTree';
import { readForm } from '../file/readForm';
import { calculationScript } from './calculationScript';
import type { CalculatedField, ChosenCalculation, FieldCalculation } from './fieldCalculation';
import { formulaError, formulaName, parseFormula } from './formula';
import { parseCalculationScript } from './parseCalculationScript';
import { prepareCalculation, recalculate } from './recalculate';
import { withPresentSums } from './withPresentSums';
import { writeCalculationOrder, writeFieldCalculation, writeSumFormat } from './writeCalculation';

const VALUES = {
  a: '0.1',
  b: '0.2',
  n: '-3',
  none: '',
  word: 'abc',
  big: '1234567.89',
  days: '5,5 jours',
  rate: '20 %',
};
const a = 'this.getField("a").value';

/** With the results that they have in other readers. */
const SCRIPTS: readonly (readonly [script: string, result: string])[] = [
  ['AFSimple_Calculate("SUM", new Array("a", "b", "none", "word"));', '0.3'],
  ['AFSimple_Calculate("SUM", new Array("a", "days", "rate"));', '25.6'],
  [
    '/** BVCALC n - days EVCALC **/ event.value=AFMakeNumber(getField("n").value)-AFMakeNumber(getField("days").value);',
    '-8.5',
  ],
  [`AFSimple_Calculate('AVG', ['a', 'b', 'none'])`, '0.1'],
  ['AFSimple_Calculate("PRD", "big, b, n");', '-740740.734'],
  ['AFSimple_Calculate ("MIN", new Array ("a", "none"));', '0'],
  ['AFSimple_Calculate("MAX", new Array("a", "n"));', '0.1'],
  ['AFSimple_Calculate("SUM", new Array("none")); if (event.value == 0) event.value = "";', ''],
  [`event.value = ${a} * getField("n").value;`, '-0.3'],
  [`event.value = ${a}`, '0.1'],
  [`event.value = getField("word").value + " " + getField("n").value`, 'abc -3'],
  [
    `var f = this.getField("a"), rate = 1.2 // TVA
     var x = f.value
     if (x > 0) { event.value = Math.round(x * rate * 100) / 100 } else event.value = ""`,
    '0.12',
  ],
  [`event.value = (parseInt(getField('big').value) * 0.3).toFixed(3);`, '370370.100'],
  [`event.value = getField("none").value === "" ? "vide" : 1`, 'vide'],
  [`t = 0; t += ${a}; t -= getField("b").value % 2; event.value = t || "zéro"; /* fin */`, '-0.1'],
  [
    '/** BVCALC (a + b) * 2 EVCALC **/ event.value=(AFMakeNumber(getField("a").value)+AFMakeNumber(getField("b").value))*2;',
    '0.6',
  ],
  ['/** BVCALC a EVCALC **/ event.value = 10000;', '10000'],
  ['/** BVCALC a / none EVCALC **/ if (getField("none").value == 0) event.value = "sans objet"', 'sans objet'],
  [`event.value = (${a} > 0) + (getField("n").value > 0) + (getField("b").value > 0)`, '2'],
  [`event.value = !isNaN(getField("word").value) && ${a} >= 0.1 ? 1 : 2`, '2'],
  [`if (Number(getField("n").value) < "2") event.value = "oui"; else if (${a}) event.value = "non"`, 'oui'],
  [`event.value = getField("word").value * 2 > 1 ? 1 : Math.max(${a}, 4, -getField("n").value)`, '4'],
];

test('scripts give what they give in other readers', async () => {
  const calculated = SCRIPTS.map(([script], index) => ({
    name: `r${index}`,
    calculation: parseCalculationScript(script) as FieldCalculation,
  }));
  const old = Object.fromEntries(calculated.map(({ name }) => [name, 'ancien']));
  const expected = SCRIPTS.map(([, result]) => result);
  expect(Object.values(recalculate(calculated, { ...VALUES, ...old }))).toEqual(expected);

  const elsewhere = await calculateInSandbox(VALUES, Object.fromEntries(SCRIPTS.map(([s], index) => [`r${index}`, s])));
  // Theirs have the noise of binary fractions.
  const rounded = Object.values(elsewhere).map(value => (typeof value === 'number' ? +value.toFixed(10) : value));
  expect(rounded.map(String)).toEqual(expected);
});

test.each([
  ['25 1/2', '25.5'],
  ['-3½ jours', '-3.5'],
  ['12 3/4 h', '12.75'],
  ['1/2 journée', '0.5'],
  ['1 200½', '1200.5'],
  ['5/12', '0'],
  ['12 rue 3/4', '0'],
])('a sum counts "%s" as %s', (answer, sum) => {
  const calculated = [{ name: 'sum', calculation: { kind: 'sum' as const, fields: ['a'] } }];
  expect(recalculate(calculated, { a: answer, sum: '' })).toEqual({ sum });
});

test('a script that does more than calculate is not understood at all', () => {
  const scripts = [
    'AFSimple_Calculate("SUM", new Array());',
    'AFSimple_Calculate("MEDIAN", new Array("a"));',
    'AFSimple_Calculate("SUM", new Array("a")); addTax(event);',
    '/** BVCALC a + EVCALC **/ AFSimple_Calculate("SUM", new Array("a"));',
    '/** BVCALC a EVCALC **/ event.value = AFMakeNumber(getField("a").value); addTax(event);',
    'for (var i = 0; i < 9; i++) event.value = i;',
    'event.value = rate * getField("a").value',
    'event.value = util.printd("dd/mm/yyyy", new Date());',
    'event.value = getField("ligne" + 1).value',
    'a++\nevent.value = 1',
    'getField("a").value = 2',
    'event.rc = false; event.value = 1',
    `event.value = ${'('.repeat(50_000)}`,
    `event.value = 1${'+1'.repeat(50_000)}`,
    '/**BVCALC'.repeat(60_000),
  ];
  expect(scripts.filter(parseCalculationScript)).toEqual([]);
});

const [x, y, z] = ['a', 'b', 'c'].map(field => ({ field }));

test.each([
  ['a+b*c', { op: '+', left: x, right: { op: '*', left: y, right: z } }],
  ['(a-b)-c', { op: '-', left: { op: '-', left: x, right: y }, right: z }],
  ['a-b-c', { op: '-', left: { op: '-', left: x, right: y }, right: z }],
  ['-a*+b', { op: '*', left: { neg: x }, right: y }],
  ['.5 + 1e3', { op: '+', left: { num: 0.5 }, right: { num: 1000 } }],
  [
    String.raw`Prix\ HT\+\\\2/client.total`,
    { op: '/', left: { field: 'Prix HT+\\2' }, right: { field: 'client.total' } },
  ],
])('the formula %s', (formula, tree) => {
  expect(parseFormula(formula)).toEqual(tree);
});

test.each([
  ['a*', 'Formule incomplète'],
  ['', 'Formule incomplète'],
  ['(a+b', '« ) » attendu'],
  ['*a', '« * » inattendu'],
  ['2x', 'Formule mal formée'],
  ['1,5', 'Formule mal formée'],
  ['1.', 'Formule mal formée'],
  ['a', null],
])('what is wrong with the formula "%s"', (formula, message) => {
  expect(formulaError(formula)).toBe(message);
});

test.each(['Prix unitaire', 'a+b (1)', '2025', '.5 x', 'client.total', 'c:\\d'])('the name "%s" in a formula', name => {
  expect(parseFormula(`${formulaName(name)} * 2`)).toEqual({ op: '*', left: { field: name }, right: { num: 2 } });
});

const formula = (name: string, expression: string): CalculatedField => ({
  name,
  calculation: { kind: 'formula', expression },
});

test('what is written for a chosen sum gives the same in other readers', async () => {
  const values = { ...VALUES, 'Prix (€) [HT]': '2,5', 'client.a': '4', '1': '3' };
  const formulas = [
    'a * b - n',
    String.raw`Prix\ \(€\)\ [HT] * \1 / client.a`,
    '-(a + none) * 1e3 - --word',
    '2 - 3 - 4 / (1 + 1)',
  ];
  const lists = ['sum', 'product', 'average', 'min', 'max'] as const;
  const chosen: ChosenCalculation[] = [
    ...formulas.map(expression => ({ kind: 'formula' as const, expression })),
    ...lists.map(kind => ({ kind, fields: ['a', 'client.a', 'n', 'none'] })),
  ];
  const fields = chosen.map((calculation, index) => ({ name: `r${index}`, calculation }));
  const scripts = fields.map(({ name, calculation }) => [name, calculationScript(calculation)] as const);
  const elsewhere = await calculateInSandbox(values, Object.fromEntries(scripts));
  const numbers = (results: object) => Object.values(results).map(value => +Number(value).toFixed(6) + 0);
  const old = Object.fromEntries(fields.map(({ name }) => [name, 'ancien']));
  expect(numbers(recalculate(fields, { ...values, ...old }))).toEqual(numbers(elsewhere));
});

test('sums follow each other, whatever fields are called; those in a circle stay', () => {
  const names = ['__proto__', '1', 'Prix (€) [HT]', 'lignes.a', 'lignes.b', 'sum', 'vat', 'x', 'y', 'lignes2'];
  const values = Object.fromEntries(names.map(name => [name, '2']));
  const fields: CalculatedField[] = [
    formula('vat', 'sum / 0'),
    formula('sum', String.raw`lignes.a + \1 + __proto__ + missing`),
    { name: 'lignes.a', calculation: { kind: 'sum', fields: ['Prix (€) [HT]', 'Prix (€) [HT]'] } },
    { name: '__proto__', calculation: { kind: 'sum', fields: ['lignes', 'missing'] } },
    formula('x', 'y'),
    formula('y', 'x + 1'),
  ];
  const results = recalculate(fields, values, ['vat', 'sum']);
  expect(Object.entries(results)).toEqual([
    ['lignes.a', '4'],
    ['__proto__', '6'],
    ['sum', '12'],
    ['vat', ''],
  ]);
});

test('thousands of fields that each add up all of them are left alone at once', () => {
  const names = Array.from({ length: 10_000 }, (_, at) => `a.${at}`);
  const fields = names.map((name): CalculatedField => ({ name, calculation: { kind: 'sum', fields: ['a'] } }));
  expect(recalculate(fields, Object.fromEntries(names.map(name => [name, '1'])))).toEqual({});
});

test('amounts in the format of their field, ticks that are worth one, and numbers that only look new', () => {
  const us = { decimals: 0, separators: 0, parentheses: false, currency: '', currencyBefore: false };
  const fields = new Map([
    ['price', { inputFormat: { kind: 'number' as const, format: us } }],
    ['option', { kind: 'checkbox' as const, options: [{ value: '15', label: '15' }] }],
  ]);
  const answers = new Map<string, string | boolean>([
    ['price', '1,234'],
    ['option', true],
    ['euros', '1.250,50 €'],
    ['total', '2 499,50'],
  ]);
  const sum = (name: string) => ({
    name,
    calculation: { kind: 'sum' as const, fields: ['price', 'option', 'euros'] },
  });
  const calculate = prepareCalculation([sum('total'), sum('new')], fields);
  expect(calculate(name => answers.get(name))).toEqual({ new: '2499.5' });
});

test('written sums are read again; the order is that in which they can be worked out', async () => {
  const script = (text: string) => `/AA<</V 1/C<</S/JavaScript/JS(${text})>>>>`;
  const out = await openPdf(
    handmade('A', {
      catalog: '/AcroForm<</Fields[@own @total @sum @loop @plain]/CO[@own]>>',
      A: '/Annots[@own @total @sum @loop @plain]',
      own: widget(`/FT/Tx/T(own)${script('run\\(\\)')}`),
      total: widget('/FT/Tx/T(total)'),
      sum: widget('/FT/Tx/T(sum)'),
      loop: widget('/FT/Tx/T(loop)/AA 0'),
      plain: widget('/FT/Tx/T(plain)'),
    }),
  );
  const [, total, sum, loop] = dictsAt(formOf(out), 'Fields');
  if (!total || !sum || !loop) throw new Error('no fields');
  const euros = { decimals: 2, separators: 3, parentheses: false, currency: '€', currencyBefore: false };
  writeFieldCalculation(out, total, { kind: 'formula', expression: String.raw`sum * 1.2 - "*\*/2` });
  writeSumFormat(out, total, euros);
  writeFieldCalculation(out, sum, { kind: 'sum', fields: ['plain', 'a "b"'] });
  writeFieldCalculation(out, loop, { kind: 'max', fields: ['loop'] });
  writeCalculationOrder(out, ['total']);
  expect(dictsAt(formOf(out), 'CO').map(fullName)).toEqual(['own', 'sum', 'total', 'loop']);
  const { calculations } = await readForm(out);
  expect(calculations).toMatchObject({
    fields: [
      { name: 'total', calculation: { expression: String.raw`sum * 1.2 - "*\* /2` }, format: euros },
      { name: 'sum', calculation: { kind: 'sum', fields: ['plain', 'a "b"'] } },
      { name: 'loop' },
    ],
    unknown: [{ name: 'own', reads: [] }],
  });
  expect(() => writeFieldCalculation(out, sum, { kind: 'formula', expression: 'a +' })).toThrow('Formule incomplète');
});

test.each([
  ['33.33', '33.33', false],
  ['33,33 €', '33,33 €', false],
  ['0', '33.333333', true],
])('a result that is written as %s is outdated or only rounded', async (written, value, isOutdated) => {
  const script = '/AA<</C<</S/JavaScript/JS(AFSimple_Calculate\\("AVG", new Array\\("a", "b", "c"\\)\\);)>>>>';
  const texts = { a: '/V(100)', b: '/V(0)', c: '/V(0)', mean: `/V(${written.replace('€', '\\240')})${script}` };
  const fields = Object.entries(texts).map(([name, more]) => [name, widget(`/FT/Tx/T(${name})${more}`)]);
  const all = '@a @b @c @mean';
  const file = handmade('A', {
    ...Object.fromEntries(fields),
    catalog: `/AcroForm<</Fields[${all}]>>`,
    A: `/Annots[${all}]`,
  });
  const present = withPresentSums(await readForm(await openPdf(file)));
  expect([present.form.fields.get('mean')?.value, present.isOutdated]).toEqual([value, isOutdated]);
});
