import { expect, test } from 'vitest';
import type { AddedObject } from '../addedObjects/addedObject';
import type { Annotation } from '../comments/annotation';
import { pagesFromSource } from '../document/pageRef';
import type { Rect } from '../geometry/geometry';
import { elementBounds, landedElement, type PageElement, placeElement } from './pageElement';

const common = { id: 'a', author: 'Anne', created: '2020', modified: '2020', contents: 'Vu', opacity: 1 };
const said = { color: [1, 0, 0], origin: 3, review: { state: 'accepted', author: 'Paul', modified: '2021' } } as const;
const reply = { id: 'r', author: 'Paul', created: '2021', modified: '2021', contents: 'Oui' };
const comment = (own: object) => ({ kind: 'annotation', value: { ...common, ...said, ...own } }) as PageElement;
const mark = comment({ kind: 'highlight', quads: [[100, 700, 200, 710]], replies: [{ ...reply, origin: 4 }] });
const text = comment({ kind: 'freetext', rect: [100, 700, 200, 720], rotation: 0, fontSize: 12 });
const arrow = comment({ kind: 'arrow', from: [100, 700], to: [200, 700], width: 1 });
const object = { id: 'o', kind: 'shape', shape: 'star', rect: [0, 0, 40, 20], rotation: 90, width: 1, opacity: 1 };
const shape: PageElement = { kind: 'object', value: object as unknown as AddedObject };

const view: Rect = [0, 0, 600, 800];

test.each<[string, PageElement, number, object]>([
  ['a text', text, 0, { rect: [250, 390, 350, 410], rotation: 0 }],
  // To the right as seen is up in the space of a page that lies on its side.
  ['a text', text, 90, { rect: [290, 350, 310, 450], rotation: 90 }],
  ['a text', text, -90, { rect: [290, 350, 310, 450], rotation: 270 }],
  ['a mark', mark, 180, { quads: [[250, 395, 350, 405]], rotation: 180 }],
  ['an arrow', arrow, 90, { from: [300, 350], to: [300, 450] }],
  ['an object', shape, -90, { rect: [290, 380, 310, 420], rotation: 0 }],
])('%s is seen as before on a page turned by %i° more', (_, element, turn, expected) => {
  const { value } = landedElement(element, { at: [300, 400], grab: [0, 0], turn, view });
  expect(value).toMatchObject(expected);
});

test.each<[string, [number, number], number, Rect]>([
  ['where it was grabbed', [300, 400], 0, [210, 385, 310, 405]],
  ['where it was grabbed, on a page that lies on its side', [300, 400], 90, [295, 310, 315, 410]],
  ['wholly on the page', [5, 900], 0, [0, 780, 100, 800]],
])('what is dropped lies under the pointer %s', (_, at, turn, rect) => {
  expect(elementBounds(landedElement(text, { at, grab: [40, 5], turn, view }))).toEqual(rect);
});

const landing = { at: [300, 400], grab: [0, 0], turn: 0, view } as const;

test('what is moved leaves its first page, and its place in the file', () => {
  const pages = pagesFromSource('s', 2).map((page, index) =>
    index ? page : { ...page, annotations: [mark.value as Annotation] },
  );
  const [from, to] = pages.map(({ id }) => id) as [string, string];
  const moved = placeElement(pages, landedElement(mark, landing), to, from);
  const { origin: _, ...left } = mark.value as Annotation;
  expect(moved.map(page => page.annotations)).toEqual([
    [],
    [{ ...left, quads: [[250, 395, 350, 405]], replies: [reply] }],
  ]);
});

test('nobody has answered a copy; what comes from another document keeps its answers and dates', () => {
  const [copy, foreign] = (['copy', 'foreign'] as const).map(fresh => landedElement(mark, landing, fresh).value);
  expect(copy).not.toHaveProperty('replies');
  expect(foreign).toMatchObject({ created: '2020', review: said.review, replies: [{ contents: 'Oui' }] });
  expect(new Set([mark.value.id, copy?.id, foreign?.id]).size).toBe(3);
});
