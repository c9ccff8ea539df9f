import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import { protectedByQpdf } from '../../../../test/pdfReaders';
import type { PdfALevel } from '../../metadata/standard';
import { openedEncryption, openPdf } from '../../pdf/openPdf';
import { latin1, latin1Bytes } from '../../pdf/strings';
import { inspect } from '../inspection/inspection';
import { checkConformanceLevel } from './checkConformanceLevel';
import type { ConformanceTarget } from './conformance';

const blank = handmade('A', { Atext: '<<>> stream 0 0 9 9 re f' });

const archive = async (level: PdfALevel) =>
  (await (await opened(blank)).save(undefined, {}, { pdfa: { level } })).bytes;

async function check(file: Uint8Array, target: ConformanceTarget = 'auto') {
  const doc = await openPdf(file);
  return checkConformanceLevel(inspect(doc, { file, isEncrypted: openedEncryption(doc) !== null }), target);
}
const failed = ({ results }: Awaited<ReturnType<typeof check>>) =>
  results.flatMap(({ id, status }) => (status === 'fail' ? id : []));

test.each<[PdfALevel, highest: string]>([
  ['1b', 'PDF/A-1b'],
  ['2b', 'PDF/A-2u'],
  ['3a', 'PDF/A-3a'],
  ['4', 'PDF/A-4'],
])('a copy at %s reaches a level that exists, whatever letter it keeps to', async (level, highest) => {
  const report = await check(await archive(level));
  expect([report.declared, report.highest, report.results.at(-1)?.status]).toEqual([`PDF/A-${level}`, highest, 'info']);
});

test('a file is only called an archive when it says that it is one', async () => {
  const claim = '<pdfaid:part>2</pdfaid:part>';
  const silent = latin1Bytes(latin1(await archive('2b')).replace(claim, ' '.repeat(claim.length)));
  const found = await check(silent);
  expect([found.declared, found.highest, found.results.at(-1)?.status]).toEqual([undefined, 'PDF/A-2u', 'warning']);
  const chosen = await check(silent, 'A-2b');
  expect([chosen.highest, failed(chosen)]).toEqual([undefined, ['declared', 'level']]);
});

test('what a standard asks beyond the usual lines has one of its own, and closes the way to the level', async () => {
  const file = latin1Bytes(latin1(await archive('2b')).replace(/^%PDF-1\.7\n%..../, '%PDF-1.7\n%abcd'));
  const report = await check(file, 'A-2b');
  expect([report.highest, failed(report)]).toEqual([undefined, ['file', 'level']]);
});

test('a protected file is no archive, and one for engineers only with a warning', async () => {
  const file = protectedByQpdf(blank, '', ['256']);
  expect(failed(await check(file, 'A-2b'))).toContain('encryption');
  const { results } = await check(file, 'E-1');
  expect(results.find(({ id }) => id === 'encryption')?.status).toBe('warning');
});
