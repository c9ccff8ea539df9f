import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { pdfReaders } from '../../../test/pdfReaders';
import { temporaryFolder } from '../../../test/temporaryFolder';
import type { OfficeConversionOptions } from '../../bridge/officeOptions';
import type { RunTool } from '../tools/runTool';
import { convertWithMicrosoft, microsoftOffice } from './microsoftOffice';

const styles = [{ style: 'Titre 1', level: 1 }];

test.each<[OfficeConversionOptions['bookmarks'], 'word' | 'excel' | 'powerpoint', object, string, string[], string?]>([
  ['headings', 'powerpoint', { slides: ['Le  but\n', '', 'Fin'] }, '1', ['1. Le but', '2. Diapositive 2', '3. Fin']],
  ['headings', 'powerpoint', { slides: ['Seule'] }, '1', []],
  ['styles', 'powerpoint', { slides: 'Seule' }, '1', ['1. Seule'], 'A1'],
  [
    'headings',
    'excel',
    {
      sheets: [
        { name: 'A', pages: 2 },
        { name: 'B', pages: 0 },
        { name: 'C', pages: 1 },
      ],
    },
    '1',
    ['A', 'C'],
  ],
  ['headings', 'excel', { sheets: [{ name: 'A', pages: 2 }] }, '1', []],
  ['headings', 'excel', { sheets: 'x' }, '1', []],
  ['none', 'powerpoint', { slides: ['Le but'] }, '0', []],
  ['styles', 'word', {}, '0', []],
  ['wordBookmarks', 'word', {}, '2', []],
])('bookmarks from %s for %s', async (bookmarks, kind, answer, mode, titles, pages = 'A1 A2 A3') => {
  const folder = temporaryFolder();
  const pdf = join(folder, 'a.pdf');
  const document = { name: 'a', bytes: new Uint8Array(), kind, input: join(folder, 'a'), pdf };
  let given: string[] = [];
  const runTool: RunTool = async (_command, args = []) => {
    given = args;
    writeFileSync(pdf, handmade(pages));
    return { code: 0, data: answer, stdout: '' };
  };
  const run = { runTool, signal: new AbortController().signal };
  await convertWithMicrosoft(run, document, { bookmarks, comments: true, properties: false, styles }, undefined);
  expect(given.slice(4)).toEqual(['--type', kind, '--commentaires', '1', '--signets', mode]);
  const made = pdfReaders(new Uint8Array(readFileSync(pdf))).carries().bookmarks ?? [];
  expect(made.map(bookmark => bookmark.split(' → ')[0])).toEqual(titles);
});

test('a stop waits until Office would end with its conversion', async () => {
  const page = new AbortController();
  let tell = (_signal: string) => {};
  const runTool: RunTool = (_command, _args, { signal, onSignal = () => {} } = {}) => {
    tell = onSignal;
    return new Promise((_resolve, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));
  };
  const ended = vi.fn();
  const run = microsoftOffice({ runTool, signal: page.signal }, 'office-pdf', []).catch(ended);
  page.abort(new Error('stop'));
  await new Promise(setImmediate);
  expect(ended).not.toHaveBeenCalled();
  tell('pret');
  await run;
  expect(ended).toHaveBeenCalledWith(new Error('stop'));
});
