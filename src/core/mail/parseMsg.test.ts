import { expect, test } from 'vitest';
import { writeCfb } from '../compoundFiles/writeCfb';
import { latin1, latin1Bytes } from '../pdf/strings';
import { parseMsg } from './parseMsg';

/** Texts by the numbers and types of their properties, such as "0037001F", or the streams of a message in it. */
type Properties = Record<string, string | Uint8Array>;

const utf16 = (text: string) => new Uint8Array(Uint16Array.from(text, letter => letter.charCodeAt(0)).buffer);

function streamsOf(properties: Properties, path = '', header = 32, codePage = 0): [string, Uint8Array][] {
  const fixed = new Uint8Array(header + 16);
  const entry = new DataView(fixed.buffer, header);
  entry.setUint16(0, 3, true);
  entry.setUint16(2, 0x3ffd, true);
  entry.setUint32(8, codePage, true);
  const texts = Object.entries(properties).map(([id, value]): [string, Uint8Array] => [
    `${path}__substg1.0_${id}`,
    typeof value === 'string' ? utf16(value) : value,
  ]);
  return [[`${path}__properties_version1.0`, fixed], ...texts];
}

const attachment = (rank: number) => `__attach_version1.0_#0000000${rank}/`;
const message = (properties: Properties, files: Properties[] = [], codePage = 0, more: [string, Uint8Array][] = []) =>
  writeCfb(
    new Map([
      ...streamsOf(properties, '', 32, codePage),
      ...files.flatMap((file, rank) => streamsOf(file, attachment(rank), 8)),
      ...more,
    ]),
  );

const rtf = (text: string) => {
  const stored = latin1Bytes(`${'\0'.repeat(16)}${text}`);
  stored.set(latin1Bytes('MELA'), 8);
  return stored;
};
const PNG = latin1Bytes('\x89PNG\r\n\x1a\n picture');

test('the HTML of a mail is found in its rich text, in the alphabets of its fonts', async () => {
  const { html } = await parseMsg(
    message(
      {
        '1000001F': 'plain',
        '10090102': rtf(
          `{\\rtf1\\ansi\\ansicpg1252\\fromhtml1{\\fonttbl{\\f0 Arial;}{\\f1\\fcharset204 Arial;}}{\\*\\htmltag64 <p class="a">}\\htmlrtf {\\f1 \\htmlrtf0 \\'cf\\'f0{\\*\\htmltag84 &nbsp;}\\htmlrtf \\'a0}\\htmlrtf0 \\u8364?{\\*\\htmltag1 <img src="cid:a">}}`,
        ),
      },
      [{ '37010102': PNG, '3712001F': '<a>' }],
    ),
  );
  expect(html).toMatch(/<p class="a">Пр&nbsp;€<img src="data:image\/png;base64,[^"]+">/);
});

test('rich text alone is shown with its styles', async () => {
  const { html } = await parseMsg(
    message({
      '10090102': rtf("{\\rtf1\\ansi{\\stylesheet Normal;}\\b Bold\\b0 , \\u-10179?\\u-8694?\\par r\\'e9sum\\'e9}"),
    }),
  );
  expect(html).toContain('<div class="text"><b>Bold</b>, 😊\nrésumé</div>');
});

test('a picture that the text places is shown, and any other is a file, hidden or not', async () => {
  const { html, attachments } = await parseMsg(
    message({ '1000001F': 'see [cid:a] here' }, [
      { '37010102': PNG, '3712001F': 'a' },
      { '37010102': PNG, '3712001F': 'b', '3707001F': 'b.png' },
    ]),
  );
  expect(html).toMatch(/see <img src="data:image\/png[^>]*> here/);
  expect(attachments.map(({ name }) => name)).toEqual(['b.png']);
});

test('a message in a message is a file that can be read again', async () => {
  const folder = `${attachment(0)}__substg1.0_3701000D/`;
  const file = message({ '0037001F': 'outer' }, [{}], 0, [
    ...streamsOf({ '0037001F': 'inner', '1000001E': latin1Bytes('\xcf\xf0') }, folder, 24, 1251),
    ...streamsOf({ '37010102': PNG, '3707001F': 'a.png' }, folder + attachment(0), 8),
  ]);
  const [inner] = (await parseMsg(file)).attachments;
  expect(inner?.name).toBe('inner.msg');
  const { headers, html, attachments } = await parseMsg(inner?.bytes ?? new Uint8Array());
  expect(headers.subject).toBe('inner');
  expect(html).toContain('Пр');
  expect(attachments.map(({ name, bytes }) => [name, latin1(bytes)])).toEqual([['a.png', latin1(PNG)]]);
});

test('of a signed mail the text and the files are those that were signed', async () => {
  const lines = [
    'Content-Type: multipart/signed; boundary=a',
    '',
    '--a',
    '',
    'signed text',
    '--a',
    'Content-Type: application/pkcs7-signature; name=smime.p7s',
    '',
    'x',
    '--a--',
  ];
  const { html, attachments } = await parseMsg(
    message({}, [{ '37010102': latin1Bytes(lines.join('\r\n')), '370E001F': 'multipart/signed' }]),
  );
  expect(html).toContain('signed text');
  expect(attachments.map(({ name }) => name)).toEqual(['smime.p7s']);
});

test.each([
  [932, '\x89\xef\x8bc', '会議'],
  [936, '\xbb\xe1\xd2\xe9', '会议'],
  [28592, '\xb9', 'š'],
  [99999, '\xe9', 'é'],
])('texts in code page %i are read', async (codePage, stored, text) => {
  const { headers } = await parseMsg(message({ '0037001E': latin1Bytes(stored) }, [], codePage));
  expect(headers.subject).toBe(text);
});
