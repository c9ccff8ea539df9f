import { expect, test } from 'vitest';
import { namesInGroup, resetOnly } from './namesInScript';

const NAMES = new Set(['prix', 'doc', 'doc.a b', 'ligne1', 'SUM', 'l"a', 'a, b', 'a']);

test.each([
  ['getField("prix").value + this.getField( \'doc\' )', 'getField("g.prix").value + this.getField( \'g.doc\' )'],
  [
    'getField("ligne" + i) + getField("autre" + i) + getField(prix)',
    'getField("g.ligne" + i) + getField("autre" + i) + getField(prix)',
  ],
  ['if (x == "prix") getField("pri").value = "prix"', 'if (x == "prix") getField("pri").value = "prix"'],
  [
    'AFSimple_Calculate("SUM", new Array("prix", "b", "l\\"a"))',
    'AFSimple_Calculate("SUM", new Array("g.prix", "b", "g.l\\"a"))',
  ],
  ["AFSimple_Calculate('SUM', 'prix, doc.a b ,b')", "AFSimple_Calculate('SUM', 'g.prix, g.doc.a b ,b')"],
  ['AFSimple_Calculate("SUM", ["a, b"]); f("prix")', 'AFSimple_Calculate("SUM", ["g.a, b"]); f("prix")'],
  [
    '/** BVCALC prix * 2 - doc.a\\ b / x EVCALC **/ f(prix)',
    '/** BVCALC g.prix * 2 - g.doc.a\\ b / x EVCALC **/ f(prix)',
  ],
  ['this.resetForm(); resetForm(["a"])', 'this.resetForm(["g"]); resetForm(["g.a"])'],
])('%s', (script, grouped) => {
  expect(resetOnly(namesInGroup(script, 'g', NAMES), ['g'])).toBe(grouped);
});
