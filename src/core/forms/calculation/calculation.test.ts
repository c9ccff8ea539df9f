import { expect, test } from 'vitest';
import { parseCalculationScript } from './parseCalculationScript';
import { recalculate } from './recalculate';

test('first', () => {
  expect(parseCalculationScript('AFSimple_Calculate("SUM", new Array("a", "b"));')).toEqual({
    kind: 'sum',
    fields: ['a', 'b'],
  });
  expect(parseCalculationScript(`AFSimple_Calculate('sum', ['a (€)', 'b'])`)).toEqual({
    kind: 'sum',
    fields: ['a (€)', 'b'],
  });
  expect(parseCalculationScript('AFSimple_Calculate("AVG", "a, b")')).toEqual({ kind: 'average', fields: ['a', 'b'] });
  expect(
    recalculate(
      [
        { name: 'total', calculation: { kind: 'sum', fields: ['lignes', '__proto__'] } },
        { name: 'lignes.a', calculation: { kind: 'formula', expression: '__proto__ * 2 + 1' } },
      ],
      { ...JSON.parse('{"__proto__":"0.1"}'), 'lignes.a': '', 'lignes.b': '1.250,50 €', total: '' },
      [],
    ),
  ).toEqual({ 'lignes.a': '1.2', total: '1251.8' });
});
