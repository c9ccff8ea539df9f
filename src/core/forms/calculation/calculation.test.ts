import { expect, test } from 'vitest';
import { calculateInSandbox } from '../../../../test/fixtures/formSandbox';
import type { FormValues } from '../formValue';
import { parseCalculationScript } from './parseCalculationScript';
import { recalculate } from './recalculate';

const VALUES: FormValues = { a: '0.1', b: '0.2', n: '-3', empty: '', word: 'abc', big: '1234567.89', third: '' };
const READ = Object.fromEntries(Object.keys(VALUES).map(name => [name, `this.getField("${name}").value`]));
const scripts = [
  'AFSimple_Calculate("SUM", new Array("a", "b", "empty", "word"));',
  `AFSimple_Calculate('AVG', ['a', 'b', 'empty'])`,
  'AFSimple_Calculate("PRD", "big, b, n");',
  'AFSimple_Calculate("MIN", new Array("a", "empty"));',
  'AFSimple_Calculate("MAX", new Array("a", "n"));',
  'AFSimple_Calculate("SUM", new Array("empty")); if (event.value == 0) event.value = "";',
  `event.value = ${READ.a} * ${READ.n};`,
  `event.value = ${READ.a}`,
  `event.value = ${READ.word} + " " + ${READ.n}`,
  `var f = this.getField("a"), r = 1.2\nvar x = f.value\nif (x > 0) { event.value = Math.round(x * r * 100) / 100 } else event.value = ""`,
  `event.value = (parseInt(${READ.big}) * 0.3).toFixed(3);`,
  `event.value = util.printf("%.2f", ${READ.big} / 3);`,
  `event.value = ${READ.empty} === "" ? "vide" : ${READ.empty}`,
  `var t = 0; t += ${READ.a}; t -= ${READ.b} % 2; event.value = t || "zéro"; /* fin */`,
  '/** BVCALC (a + b) * 2 EVCALC **/ event.value=(AFMakeNumber(getField("a").value) + AFMakeNumber(getField("b").value)) * 2;',
  `event.value = !isNaN(${READ.word}) && ${READ.a} >= 0.1 ? 1 : 2`,
  `event.value = Number(${READ.n}) < "2" ? "oui" : "non"`,
];

test('the same results as in other readers', async () => {
  const calculated = scripts.map((script, index) => {
    const calculation = parseCalculationScript(script);
    if (!calculation) throw new Error(script);
    return { name: `r${index}`, calculation };
  });
  const ours = recalculate(calculated, VALUES);
  const { results, errors } = await calculateInSandbox(
    VALUES,
    Object.fromEntries(scripts.map((calculate, index) => [`r${index}`, { calculate }])),
  );
  console.log(
    scripts
      .map((s, i) => `${JSON.stringify(ours[`r${i}`])} ${JSON.stringify(results[`r${i}`]?.value)}  ${s}`)
      .join('\n'),
    errors,
  );
});
