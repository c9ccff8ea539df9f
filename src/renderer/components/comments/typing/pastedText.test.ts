import { expect, test } from 'vitest';
import type { RichTextRun } from '../../../../core/comments/annotation';
import { copyText, pastedText } from './pastedText';

function clipboard(html: string, text = '') {
  const data = new Map([
    ['text/html', html],
    ['text/plain', text],
  ]);
  return {
    getData: (type: string) => data.get(type) ?? '',
    setData: (type: string, content: string) => void data.set(type, content),
  } as DataTransfer;
}

test.each<[string, string, RichTextRun[]]>([
  [
    'formats and paragraphs, without colours',
    '<p style="color:red">A <b>b</b>&nbsp;<i>i</i></p>\n<p>H<sub>2</sub>O</p>',
    [
      { text: 'A ' },
      { text: 'b', bold: true },
      { text: '\xa0' },
      { text: 'i', italic: true },
      { text: '\nH' },
      { text: '2', script: 'sub' },
      { text: 'O' },
    ],
  ],
  [
    'a text that is bold by its style alone',
    '<b style="font-weight:normal">a<span style="font-weight:700">b</span><span style="font-weight:500">c</span></b>',
    [{ text: 'a' }, { text: 'b', bold: true }, { text: 'c' }],
  ],
  [
    'an empty line, and spaces as the browser shows them',
    '<s>a</s>\n  b&nbsp; c<div><br></div><div>d</div>',
    [{ text: 'a', strike: true }, { text: ' b  c\n\nd' }],
  ],
  [
    'a table with a picture and a script',
    '<table><tr><td><u>a</u></td><td>b<img src="x" onerror="alert(1)"></td></tr><tr><td>c</td></tr></table><script>d</script>',
    [{ text: 'a', underline: true }, { text: ' b\nc' }],
  ],
])('pasted are %s', (_case, html, runs) => {
  expect(pastedText(clipboard(html))).toEqual(runs);
});

test('text without formats is what the other program gives as such, and a picture alone is none', () => {
  expect(pastedText(clipboard('<p>a</p>', '<b>a</b>\r\nb'))).toBe('<b>a</b>\nb');
  expect(pastedText(clipboard('<img src="x">'))).toBe('');
});

test('what is copied comes back the same', () => {
  const runs: RichTextRun[] = [
    { text: 'a <i>&amp;\n\n' },
    { text: 'b', bold: true, italic: true, underline: true, strike: true, script: 'sup' },
  ];
  const data = clipboard('');
  copyText(data, runs);
  expect(pastedText(data)).toEqual(runs);
});
