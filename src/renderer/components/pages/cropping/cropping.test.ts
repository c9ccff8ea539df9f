import { expect, test } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import { rotatePages } from '../../../../core/document/pageList';
import { viewPosition } from '../../../state/viewer/viewer';
import { cropPages } from './cropPages';
import { cropUi, openCrop } from './openCrop';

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

test('margins of a large plan are real lengths, whatever its units', async () => {
  const { app, open, state } = playDocuments();
  await open('/a.pdf', handmade('A B', { B: '/UserUnit 2' }));
  const ids = new Set(state().pages.map(({ id }) => id));
  await cropPages(app, ids, { top: 0, bottom: 0, left: 50, right: 0 }, new AbortController().signal);
  expect(state().pages.map(({ crop }) => crop?.left)).toEqual([50, 25]);
  app.set(viewPosition, { current: 1 });
  await openCrop(app);
  expect(app.get(cropUi).opening?.margins.left).toBe(50);
});

test('the page that is shown is the one in view once its file is read, as it is by then', async () => {
  const { app, open, state } = playDocuments();
  await open('/a.pdf', handmade('A B'));
  const opening = openCrop(app);
  app.set(viewPosition, { current: 1 });
  app.doc.update(pages => rotatePages(pages, new Set(pages.map(({ id }) => id)), 90));
  await opening;
  expect(app.get(cropUi).opening?.sheet).toMatchObject({ page: state().pages[1], rotation: 90 });
});
