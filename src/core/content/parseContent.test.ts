import { expect, test, vi } from 'vitest';
import { bytesOf, pageWith, stream } from '../../../test/fixtures/textPages';
import { PDFNumber } from '../pdf/pdflib';
import { latin1 } from '../pdf/strings';
import { isDict, isName, isString, type Operand } from './operands';
import { isLayerStream, pageContentBytes } from './pageContent';
import { parseContent } from './parseContent';
import { formatName, formatNumber, hexString } from './writeContent';

function show(operand: Operand): string {
  if (Array.isArray(operand)) return `[${operand.map(show).join(' ')}]`;
  if (isDict(operand)) return `{${Array.from(operand.v, ([key, value]) => `${key}=${show(value)}`).join(' ')}}`;
  if (isString(operand)) return `"${latin1(operand.v)}"`;
  return isName(operand) ? `/${operand.v}` : String(operand);
}
const parsed = (content: string) =>
  parseContent(bytesOf(content))
    .map(({ op, args }) => [...args.map(show), op].join(' '))
    .join('; ');
const spans = (content: string) => parseContent(bytesOf(content)).map(({ start, end }) => content.slice(start, end));

test.each([
  ['BT/F1 12 Tf(Hello)Tj ET', 'BT; /F1 12 Tf; "Hello" Tj; ET'],
  ['(a\\)b)(a(b)c)(\\\\)(%\r) x', '"a)b" "a(b)c" "\\" "%\r" x'],
  ['(\\101\\0053\\777\\n\\q)(a\\\r\nb\\\nc) x', '"A\x053\xff\nq" "abc" x'],
  ['<48 65 6C6c6F><414><4G1><> x', '"Hello" "A@" "A" "" x'],
  ['/A#42/A#4/ /é x', '/AB /A#4 / /é x'],
  ['1. .5 -.5 +3 - -. 007 595.276 0.12345678901234567 x', '1 0.5 -0.5 3 0 0 7 595.276 0.12345678901234566 x'],
  ['true false null True', 'true false null True'],
  ['1e5 1.2.3 Tw', '1e5; 1.2.3; Tw'],
  ['/P<</MCID 3/A[1[2]]4 5/MCID 6/B>>BDC', '/P {MCID=6 A=[1 [2]]} BDC'],
  ['[1 (x) Tj ] TJ', '[1 "x"] TJ'],
  ['<< /A [1 >> 2 ] x', 'x'],
  ['q ) } { > ] >> Q 1 2', 'q; Q'],
  ['q [ 1 2 0 0 m', 'q'],
])('%j is read as %j', (content, expected) => expect(parsed(content)).toBe(expected));

test('the span of an operation reaches from its first operand to its operator', () => {
  expect(spans('% a\n1 0 %b\r cm Q[(a)]TJ ) <</A 1>> DP [1>> /B x')).toEqual([
    '1 0 %b\r cm',
    'Q',
    '[(a)]TJ',
    '<</A 1>> DP',
    '/B x',
  ]);
});

test.each([
  ['plain data', 'BI /W 1 ID (ab\nEI'],
  ['pixels that spell its end', 'BI /W 9 ID \xff EI \x80(\xff\0EI\0\0\0( EI'],
  ['no space before its end', 'BI /F /A85 ID 5l~>EI'],
  ['no data', 'BI ID EI'],
])('an inline image with %s hides no text after it', (_, image) => {
  expect(spans(`q ${image} Q (\x01é) Tj BI ID x EI`)).toEqual(['q', image, 'Q', '(\x01é) Tj', 'BI ID x EI']);
});

test.each([
  ['(a) Tj 1 2 ) % the end', false],
  ['BI ID x EI', false],
  ['(a Tj ET', true],
  ['[(a) TJ (b) Tj', true],
  ['[(a) 1 Tc (b)] TJ', true],
  ['BI ID x (a) Tj', true],
])('%j may have lost operations: %s', (content, damaged) => {
  const onDamage = vi.fn();
  parseContent(bytesOf(content), onDamage);
  expect(onDamage.mock.calls.length > 0).toBe(damaged);
});

test('whatever the bytes, the spans follow each other and each holds its whole operation', () => {
  const pieces = [
    '(',
    ')',
    '\\',
    '<',
    '>',
    '[',
    ']',
    '/',
    '#4',
    '%',
    '\n',
    ' ',
    ' ',
    '1',
    '.',
    '-',
    'Tj',
    'q ',
    '\xff',
  ];
  let seed = 1;
  const pick = () => {
    seed = (seed * 48271) % 2147483647;
    return pieces[seed % pieces.length];
  };
  for (let round = 0; round < 2000; round++) {
    const data = bytesOf(Array.from({ length: 40 }, pick).join(''));
    let lastEnd = 0;
    for (const { op, args, start, end } of parseContent(data)) {
      expect(start).toBeGreaterThanOrEqual(lastEnd);
      expect(parseContent(data.subarray(start, end))).toEqual([{ op, args, start: 0, end: end - start }]);
      lastEnd = end;
    }
  }
});

test('the content of a page is its kept streams, each with a line feed', () => {
  const page = pageWith([stream('q'), PDFNumber.of(1), stream('x', { OPdfLayer: true }), stream('Q')]);
  expect(latin1(pageContentBytes(page))).toBe('q\nx\nQ\n');
  expect(latin1(pageContentBytes(page, part => !isLayerStream(part)))).toBe('q\nQ\n');
});

test('what is written is read back as one token', () => {
  const numbers = [2, 1 / 3, -1.23456, -0.00004, 1e-7, Number.NaN, -Infinity, 1e21];
  expect(numbers.map(formatNumber).join(' ')).toBe('2 0.3333 -1.2346 0 0 0 0 1000000000000000000000');
  expect(hexString(Uint8Array.of(0, 255))).toBe('<00ff>');
  expect(parsed(`${formatName('C 1 (a) Tj/#41é')} cs`)).toBe('/C 1 (a) Tj/#41é cs');
});
