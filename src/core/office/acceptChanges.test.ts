import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { acceptChanges } from './acceptChanges';

const run = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
const deleted = (text: string) => `<w:del w:id="1" w:author="A"><w:r><w:delText>${text}</w:delText></w:r></w:del>`;
const gone = (text: string) => `<w:p><w:pPr><w:rPr><w:del w:id="2"/></w:rPr></w:pPr>${deleted(text)}</w:p>`;

test.each([
  [
    'word/document.xml',
    `<w:p>${run('de ')}${deleted('trois')}<w:ins w:id="3">${run('quatre')}</w:ins></w:p>${gone('5.2 Clefs')}<w:tc>${gone('x')}</w:tc>`,
    `<w:p>${run('de ')}${run('quatre')}</w:p><w:tc><w:p><w:pPr><w:rPr><w:del w:id="2"/></w:rPr></w:pPr></w:p></w:tc>`,
  ],
  [
    'word/footnotes.xml',
    `<w:p><w:moveFrom w:id="4">${run('Note')}</w:moveFrom><w:moveTo w:id="5">${run('Note')}</w:moveTo></w:p>`,
    `<w:p>${run('Note')}</w:p>`,
  ],
  [
    'content.xml',
    '<text:tracked-changes><text:p>trois</text:p></text:tracked-changes><text:p>de <text:change text:change-id="a"/>quatre</text:p>',
    '<text:p>de quatre</text:p>',
  ],
])('what was deleted is gone from %s, and what was added stays', (name, before, after) => {
  const accepted = unzipSync(acceptChanges(zipSync({ [name]: strToU8(before), other: strToU8('x') })));
  expect(strFromU8(accepted[name] as Uint8Array)).toBe(after);
});
