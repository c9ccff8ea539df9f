import { expect, test } from 'vitest';
import { marksIn, referenceTo } from './footnotes';

/** Raised is what stands after a « ^ ». */
function raised(written: string) {
  const spans = [];
  let text = '';
  for (const [at, part] of written.split('^').entries()) {
    const length = at ? (/^[\d*]+/.exec(part)?.[0].length ?? 0) : 0;
    if (length) spans.push({ start: text.length, end: text.length + length, style: { script: 'super' as const } });
    text += part;
  }
  return { text, spans };
}

test.each([
  ['120 €/m^2 par an, 450 m^2, 4 µg/dm^2, selon le bail^2', '2', 48],
  ['10^3 litres, R^3 = 0,9 et la fin^3.', '3', 30],
  ['Madame X^1 est absente', '1', 8],
  ['80 kWh/m^2', '2', undefined],
  ['en 2010^1, puis 10^1', '1', 7],
  ['(1) le bail (1) et 10^1', '1', 13],
  ['la loi (2), puis le bail^2', '2', 24],
])('of the raised numbers in « %s », the note %s has its own', (written, mark, at) => {
  expect(referenceTo(mark, marksIn(raised(written)))?.at).toBe(at);
});
