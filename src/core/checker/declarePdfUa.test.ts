import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { xmpText } from '../metadata/declared';
import { findBroken } from '../standards/findBroken';
import { inspect } from '../standards/inspection/inspection';
import { declarePdfUa } from './declarePdfUa';

const date = new Date('2026-01-01T00:00:00Z');
const facts = {
  title: 'Plan',
  author: '',
  subject: '',
  keywords: '',
  creator: '',
  producer: '',
  created: date,
  modified: date,
};

const packet = (properties: string) =>
  `<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#"><rdf:Description rdf:about=""
  xmlns:pdfaid="http://www.aiim.org/pdfa/ns/id/" xmlns:pdfuaid="http://www.aiim.org/pdfua/ns/id/" ${properties}/></rdf:RDF></x:xmpmeta>`;

test.each([
  ['PDF/UA already', packet('pdfaid:part="1" pdfuaid:part="1"'), true, false],
  ['PDF/A-1', packet('pdfaid:part="1" pdfaid:conformance="B"'), false, false],
  ['PDF/A-2', packet('pdfaid:part="2" pdfaid:conformance="B"'), true, true],
  ['nothing', packet(''), true, true],
  ['nothing that can be read', '<x:xmpmeta', true, true],
])('a file that declares %s', async (_what, xmp, isDeclared, changes) => {
  const { doc } = await opened(handmade('A', { catalog: '/Metadata @xmp', xmp: `<</Type/Metadata>> stream ${xmp}` }));
  const before = xmpText(doc);
  expect(declarePdfUa(doc, facts)).toBe(isDeclared);
  expect(xmpText(doc) !== before).toBe(changes);
  expect(xmpText(doc).includes('pdfuaid:part')).toBe(isDeclared);
  if (!xmp.includes('part="2"')) return;
  const found = findBroken(inspect(doc), 'A-2b').filter(({ line }) => /metadata|declared/.test(line));
  expect(found).toEqual([]);
});
