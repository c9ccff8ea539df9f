import { expect, test } from 'vitest';
import { openFiles } from '../../../../test/engineInNode';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playWindow } from '../../../../test/playWindow';
import { documentFeature } from '../document/feature';
import { printBytes } from './printBytes';

test('the chosen pages in their order', async () => {
  const { app } = playWindow([documentFeature]);
  await openFiles(app, handmade('A B C'));
  const choice = { pages: [3, 1], dpi: 300, comments: true };
  const { bytes, faces } = await printBytes(app, choice);
  expect([faces, pdfReaders(bytes).pages()]).toEqual([2, ['C', 'A']]);
  const one = await printBytes(app, choice, { first: 1 });
  expect([one.faces, pdfReaders(one.bytes).pages()]).toEqual([2, ['C']]);
});
