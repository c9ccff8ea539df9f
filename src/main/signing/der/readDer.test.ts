import { expect, test } from 'vitest';
import { children, octets, oidOf, readTlv, timeOf } from './readDer';
import { oid } from './writeDer';

const bytes = (hex: string) => Buffer.from(hex.replaceAll(' ', ''), 'hex');

test('reads what has no length like what has one', () => {
  // A text in two pieces, within a sequence; something else follows.
  const open = bytes('30 80 24 80 0402 4142 0401 43 0000 0101ff 0000 0500');
  const whole = readTlv(open);
  expect(whole).toMatchObject({ indefinite: true, end: open.length - 2 });
  const [text, flag, ...rest] = children(open, whole);
  expect([text && Buffer.from(octets(open, text)).toString(), flag?.tag, rest]).toEqual(['ABC', 1, []]);
});

test.each([
  ['nothing', '', 'structure ASN.1 tronquée'],
  ['a tag alone', '30', 'structure ASN.1 tronquée'],
  ['more than there is', '30 84 ffffffff 00', 'structure ASN.1 tronquée'],
  ['a length of five octets', '30 85 0000000001 00', 'longueur ASN.1 invalide'],
  ['no end', '30 80 0500', 'structure ASN.1 tronquée'],
  ['a depth that would fill the stack', '3080'.repeat(20_000), 'structure ASN.1 tronquée'],
])('refuses %s', (_case, hex, message) => {
  expect(() => readTlv(bytes(hex))).toThrow(message);
});

test.each(['1.2.840.113549.1.7.2', '2.0', '2.999.3', '0.4.0.127.0.7.1.1.4.1.3'])('reads %s as it is written', text => {
  const written = oid(text);
  expect(oidOf(written, readTlv(written))).toBe(text);
});

test.each([
  [0x17, '491231235959Z', '2049-12-31T23:59:59.000Z'],
  [0x17, '500101000000Z', '1950-01-01T00:00:00.000Z'],
  [0x17, '2601011200+0100', '2026-01-01T11:00:00.000Z'],
  [0x17, '26010112', undefined],
  [0x18, '20261026153000.5Z', '2026-10-26T15:30:00.000Z'],
  [0x18, '2026102615-0130', '2026-10-26T16:30:00.000Z'],
  [0x18, '2026-10-26', undefined],
])('%i %s is %s', (tag, text, date) => {
  const item = Buffer.concat([Buffer.of(tag, text.length), Buffer.from(text)]);
  const time = timeOf(item, readTlv(item));
  expect(time === null ? undefined : new Date(time).toISOString()).toBe(date);
});
