import { strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { latin1Bytes } from '../pdf/strings';
import { fileType } from './fileType';

const zip = (...names: string[]) => zipSync(Object.fromEntries(names.map(name => [name, strToU8('x')])));
const compound = (stream: string) => latin1Bytes(`\xd0\xcf\x11\xe0${'\0'.repeat(600)}${[...stream].join('\0')}\0`);
const odt = zipSync({ mimetype: [strToU8('application/vnd.oasis.opendocument.text'), { level: 0 }] });
const MAIL = 'Received: from a\r\n\tby b\r\nSubject: Devis\r\n\r\nBonjour';

test.each([
  ['acte.doc', handmade('A'), 'pdf'],
  ['photo.PNG', latin1Bytes('\xff\xd8\xff\xe0'), 'png'],
  ['photo.pdf', latin1Bytes('\xff\xd8\xff\xe0'), 'jpg'],
  ['Lettre', zip('[Content_Types].xml', 'word/document.xml', 'word/embeddings/a.xlsx'), 'docx'],
  ['Lettre.docm', zip('word/document.xml'), 'docm'],
  ['Lettre.doc', zip('word/document.xml'), 'docx'],
  ['Lettre.zip', odt, 'odt'],
  ['plan', zip('FixedDocSeq.fdseq'), 'xps'],
  ['archive.zip', zip('word.txt'), ''],
  ['message', compound('__properties_version1.0'), 'msg'],
  ['bilan', compound('Workbook'), 'xls'],
  ['ancien.doc', compound('?'), 'doc'],
  ['logo', strToU8('%!PS-Adobe-3.0 EPSF-3.0\n'), 'eps'],
  ['courrier', strToU8(MAIL), 'eml'],
  ['note.txt', strToU8(MAIL), 'txt'],
  // What many programs export as a workbook.
  ['export.xls', strToU8('<html><table>'), 'xls'],
  ['page', strToU8('<!DOCTYPE html>'), 'html'],
  ['LISEZMOI', strToU8('Bonjour'), ''],
  ['abîmé.docx', latin1Bytes('PK\x03\x04'), 'docx'],
])('%s is taken for what its bytes are: %#', (name, bytes, type) => {
  expect(fileType({ name, bytes })).toBe(type);
});
