import { expect, test } from 'vitest';
import type { Overlay } from './overlays';
import { ALL_PAGES } from './pageRange';
import { newLayer, settleOverlay } from './settleOverlay';

const PLAIN: Overlay = {
  name: 'Papier.PDF',
  bytes: new Uint8Array(),
  pageCount: 2,
  pageIndex: 0,
  pageByPage: false,
  range: ALL_PAGES,
  behind: true,
};
const ALL = { pageByPage: true, once: true, fit: true, properties: true };
const layer = { ...newLayer(), name: '  ' };

test.each<[string, Partial<Overlay>, Partial<Overlay>]>([
  ['a letterhead keeps all that it has', ALL, ALL],
  ['a template of one page has no sequence', { ...ALL, pageCount: 1 }, { pageCount: 1, fit: true, properties: true }],
  ['no sequence, no end of it', { once: true }, {}],
  ['an image has no properties', { name: 'Logo.Png', properties: true }, { name: 'Logo.Png' }],
  ['a layer neither fits nor has properties', { ...ALL, layer }, { pageByPage: true, once: true, layer: newLayer() }],
])('%s', (_case, chosen, settled) => {
  expect(settleOverlay({ ...PLAIN, ...chosen })).toStrictEqual({ ...PLAIN, ...settled });
});
