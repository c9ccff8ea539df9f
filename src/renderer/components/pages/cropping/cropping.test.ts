import { expect, test } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import { cropPages } from './cropPages';

test('who cancels while the pages are being read crops none of them', async () => {
  const { app, open, state } = playDocuments();
  await open('/a.pdf', handmade('A B'));
  const ending = new AbortController();
  const ids = new Set(state().pages.map(({ id }) => id));
  const cropping = cropPages(app, ids, { top: 20, bottom: 0, left: 0, right: 0 }, ending.signal);
  ending.abort(new Error('annulé'));
  await expect(cropping).rejects.toThrow('annulé');
  expect(state().dirty).toBe(false);
});
