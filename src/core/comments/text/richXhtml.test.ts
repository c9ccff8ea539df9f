import { expect, test } from 'vitest';
import { processorTime } from '../../../../test/processorTime';
import type { RichTextRun } from '../annotation';
import { parseRichTextXhtml, richTextXhtml } from './richXhtml';

const BASE = { fontSize: 10, color: [1, 0, 0.5] } as const;

test('formatted text comes back as it was written', () => {
  const runs: RichTextRun[] = [
    { text: '\n  a & <b>"\t' },
    { text: 'c\n\nd', bold: true, italic: true, underline: true, strike: true },
    { text: '&lt;2', script: 'sup' },
    { text: 'Łódź 👍', script: 'sub', bold: true },
    { text: '\n' },
  ];
  expect(parseRichTextXhtml(richTextXhtml(runs, BASE))).toEqual(runs);
});

test('other readers find the style of the whole text, and nothing that no XML may hold', () => {
  const runs: RichTextRun[] = [{ text: 'x\u0000\ud800\n' }, { text: '2', script: 'sup' }];
  const xhtml = richTextXhtml(runs, { ...BASE, align: 'center', family: 'a"b', lineHeight: 1.115 });
  expect(xhtml).toContain(
    'style="font-size:10pt;text-align:center;color:#ff0080;font-family:a&quot;b;line-height:11.15pt">' +
      '<p dir="ltr">x</p><p dir="ltr"><span style="vertical-align:super;font-size:6.5pt">2</span></p></body>',
  );
});

/** Runs as in HTML, with ^ and _ for raised and lowered text. */
const shown = (runs: RichTextRun[] | null) =>
  runs?.map(({ text, bold, italic, underline, strike, script }) => {
    const marks = [
      bold && 'b',
      italic && 'i',
      underline && 'u',
      strike && 's',
      script === 'sup' && '^',
      script === 'sub' && '_',
    ];
    const look = marks.filter(Boolean).join('');
    return look ? `${look}(${text})` : text;
  });

test.each<[string, string, string[] | undefined]>([
  ['no text', '<body><p></p></body>', undefined],
  ['no XHTML', 'a < b > c', ['a < b > c']],
  ['elements closed in any order', '<b>x<i>y</b>z</i>', ['b(x)', 'bi(y)', 'z']],
  [
    'the look of the body',
    '<BODY style="font-weight:bold">a<span style=\'FONT-WEIGHT:400\'>b</span></BODY>c',
    ['b(a)', 'b'],
  ],
  ['a weight between', '<p style="font-weight:500">a<b>b</b></p>', ['a', 'b(b)']],
  [
    'raised and lowered text',
    '<sup>a<span style="vertical-align:baseline">b</span></sup><p style="vertical-align:-2pt">c</p>',
    ['^(a)', 'b', '_(c)'],
  ],
  ['both lines at once', '<span style="text-decoration:underline line-through">a</span>', ['us(a)']],
  ['line breaks', '<p>a<br/>b</p><p/><div>c</div>', ['a\nb\n\nc']],
  [
    'files laid out for reading',
    '<body>\n  <p>a\n  b <b>c</b>\n <i>d</i>\n  </p>\n  <p>e</p>\n</body>',
    ['a b ', 'b(c)', ' ', 'i(d)', '\ne'],
  ],
  ['comments and declarations', '<?xml version="1.0"?><!-- <p>x</p> --><p>a<!-- > -->b</p><!-- c', ['ab']],
  [
    'references, each resolved once',
    '&#38;lt; &amp;#60; &#x41;&nbsp;&#0;&#xD800;&#99999999999;&eacute;',
    ['&lt; &#60; A\xa0&eacute;'],
  ],
])('%s', (_case, xhtml, runs) => {
  expect(shown(parseRichTextXhtml(xhtml))).toEqual(runs);
});

test.each([
  ['nested elements', '<i>'.repeat(100_000) + '</b>'.repeat(100_000)],
  ['open brackets', '<body'.repeat(100_000)],
  ['open comments', '<!--'.repeat(100_000)],
  ['spaces', `<p${' '.repeat(300_000)}style${' '.repeat(300_000)}>`],
  ['digits', `<p style="vertical-align:${'1'.repeat(300_000)}">`],
  ['references', '&amp;'.repeat(100_000)],
])('%s without end cost no more than reading them', async (_case, xhtml) => {
  expect(await processorTime(() => parseRichTextXhtml(`<b>a</b>${xhtml}`))).toBeLessThan(5_000);
});
