import { strToU8 } from 'fflate';
import { expect, test } from 'vitest';
import { zipParts } from '../../../test/fixtures/xps';
import { openPackage, resolvePart } from './package';
import { pagesOf } from './pagesOf';

test('the pieces of a part are joined in their order, whatever theirs in the file', () => {
  const names = ['[2].last.piece', '[0].piece', '[1].Piece'];
  const parts = openPackage(
    zipParts(Object.fromEntries(names.map(name => [`Pages/1.fpage/${name}`, name[1] as string]))),
  );
  expect(parts.text('/pages/1.fpage')).toBe('012');
});

test.each([
  ['../Images/a%20b.png', '/Documents/1/Images/a b.png'],
  ['./a.png#1', '/Documents/1/Pages/a.png'],
  ['/Images//a.png', '/Images/a.png'],
  ['../../../../../etc/passwd', '/etc/passwd'],
  ['100%.png', '/Documents/1/Pages/100%.png'],
])('%s leads to %s', (reference, part) => expect(resolvePart(reference, '/Documents/1/Pages/1.fpage')).toBe(part));

test('a part is found in any spelling of its name', () => {
  const parts = openPackage(zipParts({ 'Images/a%20b.PNG': 'x', 'Images/c d.png': 'y' }));
  expect([parts.text('/images/A b.png'), parts.text('/Images/c%20d.png')]).toEqual(['x', 'y']);
});

const relationship = (type: string) =>
  `<r:Relationships><r:Relationship Type="${type}" Target="/one.fdseq"/></r:Relationships>`;
const sequence = '<S><DocumentReference Source="d.fdoc"/><DocumentReference Source="lost.fdoc"/></S>';
const document = '<D><PageContent Source="2.fpage" Width="10" Height="x"/><PageContent Source="1.fpage"/></D>';

test.each([
  ['XPS', { '_rels/.rels': relationship('http://schemas.microsoft.com/xps/2005/06/fixedrepresentation') }],
  ['OpenXPS', { '_rels/.rels': relationship('http://schemas.openxps.org/oxps/v1.0/fixedrepresentation') }],
  ['a file without relationships', {}],
])('the pages of %s come in reading order', (_, rels) => {
  const parts = openPackage(zipParts({ ...rels, 'one.fdseq': strToU8(sequence), 'd.fdoc': document }));
  expect(pagesOf(parts)).toEqual([
    { part: '/2.fpage', width: 10, height: 0, names: [], document: '/d.fdoc' },
    { part: '/1.fpage', width: 0, height: 0, names: [], document: '/d.fdoc' },
  ]);
});
