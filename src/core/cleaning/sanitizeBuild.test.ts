import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import type { AddedObject } from '../addedObjects/addedObject';
import { DEFAULT_WATERMARK } from '../decorations/watermark';

test('a copy without metadata has nothing left of what the editor keeps for itself', async () => {
  const box: AddedObject = {
    id: 'box',
    kind: 'shape',
    shape: 'rectangle',
    rect: [36, 48, 84, 72],
    width: 1,
    fill: [0, 0, 0],
    rotation: 0,
    opacity: 1,
  };
  const { page, save } = await opened(handmade('A1', { info: '/Title(Wtitle)' }));
  const records = [page(0, { objects: [box] })];
  const settings = {
    watermark: DEFAULT_WATERMARK,
    review: { folder: 'R:/Wshare', id: 'r' },
    tagging: true,
    readingZones: { [page(0).id]: [{ id: 'z1', rect: [0, 0, 300, 200], type: 'P' }] },
    embeddedIndex: { created: '2026-01-01', pageIds: [page(0).id], content: { pages: ['A1'] } },
  } as never;
  const plain = await save(records, settings);
  expect(plain.everything()).toMatch(/OPdfDoc.*OPdfReview/s);
  // Both as it was just added, and as it comes from a file.
  for (const file of [{ records, settings, save }, { save: (await opened(plain.bytes)).save }]) {
    const sanitize = { metadata: true, searchIndex: true };
    const copy = await file.save(file.records, file.settings, { sanitize });
    expect(copy.everything()).not.toMatch(/OPdf(Layer|Doc|Data|Drawn|Review|Zone|AutoTag|Index|Link)|Wtitle|Wshare/);
    expect(copy.picture(1)).toEqual(plain.picture(1));
    expect(copy.sanitized?.metadataRemoved).toBe(true);
    expect(copy.aloud()).toBe(plain.aloud());
  }
});
