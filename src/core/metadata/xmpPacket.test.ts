import { expect, test } from 'vitest';
import { pdfDate, xmpDate, xmpPacket, xmpPacketX } from './xmpPacket';
import { readTree } from './xmpTree';

const date = new Date('2026-01-01T12:34:56.789Z');
const facts = {
  title: '<L’été> & "Cie"',
  author: '',
  subject: '',
  keywords: '',
  creator: '',
  producer: 'Ostrel PDF',
  created: date,
  modified: date,
};

test('a new packet has the facts, its claims, and room at its end', () => {
  const packet = xmpPacket(facts);
  const { isSound, properties } = readTree(packet);
  expect(isSound).toBe(true);
  expect(properties.map(({ prefix, name }) => `${prefix}:${name}`).join(' ')).toBe(
    'pdfaid:part pdfaid:conformance dc:format dc:title xmp:CreateDate xmp:ModifyDate xmp:MetadataDate xmp:CreatorTool pdf:Producer',
  );
  expect(packet).toContain('>&lt;L’été&gt; &amp; &quot;Cie&quot;<');
  expect(packet.split('\n').slice(-21)).toEqual([...Array(20).fill(' '.repeat(99)), '<?xpacket end="w"?>']);
  expect([xmpDate(date), pdfDate(date)]).toEqual(['2026-01-01T12:34:56Z', 'D:20260101123456Z']);
});

test.each([
  [null, 'pdfuaid:part 1'],
  [{ part: 1, conformance: 'B' }, 'pdfaid:part 1 pdfaid:conformance B'],
  [{ part: 3, conformance: 'U' }, 'pdfaid:part 3 pdfaid:conformance U pdfuaid:part 1'],
  [{ part: 4, conformance: '' }, 'pdfaid:part 4 pdfaid:rev 2020 pdfuaid:part 1'],
  [{ part: 4, conformance: 'F' }, 'pdfaid:part 4 pdfaid:rev 2020 pdfaid:conformance F pdfuaid:part 1'],
])('%j with PDF/UA claims %s', (pdfa, claims) => {
  const found = xmpPacket({ ...facts, pdfa, pdfua: true }).matchAll(/<(pdf(?:ua|a)id:\w+)>(\w+)/g);
  expect(Array.from(found, ([, name, value]) => `${name} ${value}`).join(' ')).toBe(claims);
});

test('one for PDF/X-4 claims no PDF/A', () => {
  const packet = xmpPacketX(facts, 'abc');
  expect(packet).toMatch(/PDF\/X-4.*>uuid:abc<.*>uuid:abc<.*<pdf:Trapped>False</s);
  expect(packet).not.toContain('pdfaid');
});
