import { expect, test } from 'vitest';
import type { LiveRecord } from './livePages';
import { soundRecord } from './soundRecord';

const rect = [0, 0, 90, 20] as const;
const text = {
  id: 't',
  kind: 'text',
  rect,
  rotation: 0,
  text: 'Ajout',
  style: { family: 'times', size: 9, bold: true, italic: false, color: [0, 0, 0] },
} as const;
const field = {
  kind: 'dropdown',
  name: 'ville',
  rect,
  options: ['Lyon'],
  action: { kind: 'url', url: 'https://a.fr' },
  inputFormat: null,
} as const;
const look = { fill: [0, 0, 0], text: 'X', font: { family: 'times' } } as const;
const note = { author: 'Anne', created: '' };
const link = { id: 'l', rect, target: { kind: 'page', pageId: '2', top: 3 }, locked: true } as const;

/** With whatever a page can have. */
const PAGE: LiveRecord = {
  rotation: 90,
  pageIndex: 2,
  size: { width: 20, height: 90, rotate: 90, view: rect },
  crop: { left: 1, bottom: 0, right: 0, top: 0 },
  objects: [text, { id: 'p', kind: 'image', rect, rotation: 0, format: 'png', binary: 'a'.repeat(64), opacity: 1 }],
  takenLayer: { objects: [text], pictures: [['b', '7R']], drawn: '' },
  ownDecorations: true,
  hiddenTextGone: true,
  fields: [{ id: 'f', origin: '8R', ...field, read: field, actions: [{ trigger: 'blur', action: { kind: 'none' } }] }],
  ocrWords: [{ text: '', reading: 'mot', rect, confidence: 30 }],
  newLinks: [
    { ...link, target: { kind: 'form', action: { kind: 'reset', fields: [] } }, origin: { index: 0, read: link } },
  ],
  takenLinks: [{ index: 0, annotationId: '9R' }],
  pageActions: { open: { kind: 'goto', pageId: null, pageNumber: 2 } },
  textEdits: [
    { id: 'e', runs: ['1'], original: 'a', text: 'b', offset: [0, 1], style: { size: 9, shading: [1, 1, 0] } },
  ],
  objectEdits: [{ id: 'o', offset: [0, 0], deleted: true, order: 'back' }],
  objectGroups: [['a', 'b']],
  erasedZones: [rect],
  movedRules: [{ zone: rect, by: [0, 1] }],
  redactions: [rect],
  redactionTexts: [''],
  redactionNotes: [note],
  redactionLooks: [look],
  redactionComments: [true],
  foreignRedactions: [{ rects: [rect], text: '', look: null, note, index: 1 }],
  altTexts: [''],
};

test('a page comes as it was sent', () => {
  expect(soundRecord(JSON.parse(JSON.stringify(PAGE)))).toEqual(PAGE);
});

test.each<[keyof LiveRecord, unknown]>([
  ['objects', [{ id: 'x' }]],
  ['fields', [{ ...field, id: 'x', options: 'Lyon' }]],
  ['newLinks', [{ id: 'x', rect, target: { kind: 'toString' } }]],
  ['textEdits', [{ id: 'x' }]],
  ['redactions', ['x']],
  ['size', {}],
  ['pageIndex', -1],
])('one with damaged %s is none', (key, value) => {
  expect(soundRecord({ ...PAGE, [key]: value })).toBeUndefined();
});
