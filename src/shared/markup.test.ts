import { expect, test } from 'vitest';
import { readMarkup } from './markup';
import { xmlDecoder } from './xml';

/** As "<name attribute=value>", "</name>" and plain texts. */
const read = (xml: string) =>
  Array.from(readMarkup(xml), piece => {
    if (piece.kind === 'text') return piece.text;
    const { pairs } = piece.attributes;
    const attributes = pairs.flatMap((name, at) => (at % 2 ? [] : ` ${name}=${pairs[at + 1]}`));
    return piece.kind === 'end' ? `</${piece.name}>` : `<${piece.name}${attributes.join('')}>`;
  }).join('|');

test.each([
  ['an empty element starts and ends', '<a:b c = "1" d=\'"2>"\'/>', '<a:b c=1 d="2>">|</a:b>'],
  ['references, CDATA and line ends', '<a>&lt;&#233;\r\n<![CDATA[<b>&amp;]]></a>', '<a>|<é\n|<b>&amp;|</a>'],
  ['no instruction, no comment', '<?x <y?><!-- <b> --><a/>', '<a>|</a>'],
  ['what a file declares is not expanded', '<!DOCTYPE a [<!ENTITY b "cc">]><a>&b;</a>', '<a>|&b;|</a>'],
  ['a declaration that holds what ends others', '<!DOCTYPE a [<!ENTITY b "]">]><a/>', ']>|<a>|</a>'],
  ['a tag without a name', '<a><>b</a>', '<a>|b|</a>'],
  ['an attribute without quotes', '<a b=1 c="2">', '<a c=2>'],
  ['a tag that does not end', '<a>b<c d="', '<a>|b'],
])('%s', (_, xml, expected) => expect(read(xml)).toBe(expected));

test.each(['<a b="', '<!a', '<!DOCTYPE [', '<!-- ', '<a '])('many times %j is read at once', damaged => {
  expect(read(damaged.repeat(200_000)).length).toBeLessThan(5000);
});

const latin1 = (text: string) => Array.from(text, character => character.charCodeAt(0));

test.each([
  ['Latin-1, as it declares', '<?xml version="1.0" encoding="ISO-8859-1"?><a>é</a>', [0xe9]],
  ['UTF-8 that calls itself UTF-16', '<?xml version="1.0" encoding="UTF-16"?><a>é</a>', [0xc3, 0xa9]],
  ['UTF-8 beside an attribute of that name', '<a encoding="latin1">é</a>', [0xc3, 0xa9]],
  ['an encoding that nobody knows', '<?xml version="1.0" encoding="x-none"?><a>é</a>', [0xc3, 0xa9]],
])('%s', (_, xml, bytes) => {
  const [before = '', after = ''] = xml.split('é');
  const file = Uint8Array.from([...latin1(before), ...bytes, ...latin1(after)]);
  expect(xmlDecoder(file).decode(file)).toBe(xml);
});

test.each([true, false])('UTF-16 by its mark (little-endian: %s)', isLittle => {
  const text = '<?xml version="1.0" encoding="UTF-16"?><a>é€</a>';
  const file = new Uint8Array(2 * text.length + 2);
  for (const [at, character] of Array.from(`\ufeff${text}`).entries()) {
    new DataView(file.buffer).setUint16(2 * at, character.charCodeAt(0), isLittle);
  }
  expect(xmlDecoder(file).decode(file)).toBe(text);
});
