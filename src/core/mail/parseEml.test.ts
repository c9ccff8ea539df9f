import { expect, test } from 'vitest';
import { latin1, latin1Bytes } from '../pdf/strings';
import type { ParsedEmail } from './emailDocument';
import { parseEml } from './parseEml';

const read = (...lines: string[]) => parseEml(latin1Bytes(lines.join('\r\n')));
const utf8 = (text: string) => latin1(new TextEncoder().encode(text));

/** What stands below the header. Pictures are told by their types. */
const bodyOf = ({ html }: ParsedEmail) =>
  html
    .replace(/^.*?(?=<div class="message">|<\/body>)/s, '')
    .replace(/<img src="data:image\/(\w+)[^"]*"[^>]*>/g, '[$1]')
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
const filesOf = ({ attachments }: ParsedEmail) => attachments.map(({ name, bytes }) => [name, latin1(bytes)]);

const PNG = '\x89PNG\r\n\x1a\n picture';
const mixed = (...parts: string[][]) => [
  'Content-Type: multipart/mixed; boundary="=_a b"',
  '',
  ...parts.flatMap(part => ['--=_a b', ...part]),
  '--=_a b--',
];
const alternative = (...parts: string[][]) => [
  'Content-Type: multipart/alternative; boundary=inner',
  '',
  ...parts.flatMap(part => ['--inner', ...part]),
  '--inner--',
];

test.each<[string, string[], text: string, files: string[][]]>([
  [
    'texts and pictures of a telephone stay in their order, and the pictures are files too',
    mixed(
      ['', 'before'],
      [
        'Content-Type: image/png; name=a.png',
        'Content-Disposition: inline',
        'Content-Transfer-Encoding: 8bit',
        '',
        PNG,
      ],
      ['Content-Type: text/html', '', '<b>after</b>'],
      ['Content-Type: text/plain', '', 'last'],
    ),
    'before [png] after last',
    [['a.png', PNG]],
  ],
  [
    'of the forms of a text the richest is shown; the picture that it places is no file, another one is',
    alternative(
      ['', 'plain'],
      [
        'Content-Type: multipart/related; boundary=r',
        '',
        '--r',
        'Content-Type: text/html',
        '',
        'rich<img src="cid:a%40b">',
        '--r',
        'Content-Type: image/png',
        'Content-ID: <a@b>',
        '',
        PNG,
        '--r',
        'Content-Type: image/png; name="unused.png"',
        'Content-ID: <c>',
        '',
        PNG,
        '--r--',
      ],
      ['Content-Type: text/x-amp-html', '', 'amp'],
      ['Content-Type: text/calendar', '', 'BEGIN:VCALENDAR'],
    ),
    'rich[png]',
    [
      ['unused.png', PNG],
      ['piece-jointe.ics', 'BEGIN:VCALENDAR'],
    ],
  ],
  [
    'a mail in a mail is a file named by its subject, and so is a text with a name',
    mixed(
      ['Content-Type: text/plain', '', 'see below'],
      ['Content-Type: message/rfc822', '', 'Subject: =?utf-8?Q?D=C3=A9cision?=', '', 'inner'],
      ['Content-Type: text/plain; name="note.txt"', '', 'note'],
    ),
    'see below',
    [
      ['Décision.eml', 'Subject: =?utf-8?Q?D=C3=A9cision?=\r\n\r\ninner'],
      ['note.txt', 'note'],
    ],
  ],
  [
    'names come in pieces, in other encodings and with what would lead elsewhere',
    mixed(
      [
        'Content-Type: application/pdf',
        "Content-Disposition: attachment; filename*0*=utf-8''compte%20;",
        ' filename*1*=r%C3%A9',
        ' ; filename*2=ndu.pdf',
        'Content-Transfer-Encoding: base64',
        '',
        'QUJ',
        'D',
      ],
      ["Content-Disposition: attachment; filename*=iso-8859-1''r%E9sum%E9.pdf", '', 'x'],
      ["Content-Disposition: attachment; filename*=utf-8''..%2Fa%E2%80%AEfdp.exe", '', 'y'],
    ),
    '',
    [
      ['compte réndu.pdf', 'ABC'],
      ['résumé.pdf', 'x'],
      ['..-afdp.exe', 'y'],
    ],
  ],
  [
    'a mail that is cut off gives what is there',
    mixed(
      ['', 'text'],
      ['Content-Disposition: attachment; filename=a.bin', 'Content-Transfer-Encoding: base64', '', 'QUJDR'],
    ).slice(0, -1),
    'text',
    [['a.bin', 'ABC']],
  ],
])('%s', async (_, lines, text, files) => {
  const email = await read(...lines);
  expect(bodyOf(email)).toBe(text);
  expect(filesOf(email)).toEqual(files);
});

test.each([
  ['iso-2022-jp', '\x1b$B2q5D\x1b(B', '会議'],
  ['windows-1251', '\xcf\xf0\xee\xf2\xee\xea\xee\xeb', 'Протокол'],
  ['gb18030', '\xbb\xe1\xd2\xe9', '会议'],
  ['utf-8', utf8('Élève'), 'Élève'],
  ['unheard-of', utf8('Élève'), 'Élève'],
])('texts and subjects in %s are read', async (charset, encoded, text) => {
  const { headers, html } = await read(
    `Subject: =?${charset}?B?${btoa(encoded)}?=`,
    ' =?utf-8?Q?_suite?=',
    `Content-Type: text/plain; charset="${charset}"`,
    '',
    encoded,
  );
  expect(headers.subject).toBe(`${text} suite`);
  expect(html).toContain(`<div class="text">${text}`);
});

test('a mail of thousands of parts is refused with a sentence', async () => {
  await expect(read(...mixed(...Array.from({ length: 3000 }, () => ['', 'x'])))).rejects.toThrow('trop de parties');
});

test('the date is told as the reader writes it, in the time of the sender, and the page is in the language of the mail', async () => {
  const paragraph = 'The records were checked by the head of the department, and nothing is missing from them. ';
  const sent = (date: string, text: string) => read(`Date: ${date}`, '', text);
  const french = await sent('Tue, 12 May 2026 23:14:00 -0400', 'Bonjour');
  expect(french.html).toContain('mardi 12 mai 2026 à 23:14 (UTC-04:00)');
  expect(french.html).toContain('<html lang="fr');
  const english = await sent('yesterday', paragraph.repeat(3));
  expect(english.html).toContain('<td>yesterday</td>');
  expect(english.html).toContain('<html lang="en');
});
