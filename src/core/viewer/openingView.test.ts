import { expect, test } from 'vitest';
import { EMPTY_INFO } from '../document/extras';
import {
  initialView,
  layoutToPdf,
  pageModeFields,
  panelModeOf,
  parseLastViews,
  parseOpenPrefs,
  rememberView,
} from './openingView';

const last = { layout: 'single', cover: false, zoom: 2, page: 40 } as const;

test.each([
  ['{"source":"last","layout":"x","zoom":9}', undefined, ['twoContinuous', true, 'page', 3]],
  ['{"source":"last"}', last, ['single', false, 2, 12]],
  ['{"source":"default","zoom":1.5}', last, ['continuous', false, 1.5, 1]],
  ['[', last, ['twoContinuous', true, 'page', 3]],
])('with the preferences %s', (stored, lastView, expected) => {
  const view = initialView(parseOpenPrefs(stored), { pageLayout: 'TwoColumnRight', openPage: 2.6 }, lastView, 12);
  expect([view.layout, view.cover, view.zoom, view.page]).toEqual(expected);
});

test('a cover counts only with two pages', () => {
  expect([layoutToPdf('two', true), layoutToPdf('two', false), layoutToPdf('continuous', true)]).toEqual([
    'TwoPageRight',
    'TwoPageLeft',
    'OneColumn',
  ]);
});

test.each([
  ['UseOutlines', true, { pageMode: 'FullScreen', nonFullScreenPageMode: 'UseOutlines' }],
  ['UseOutlines', false, { pageMode: 'UseOutlines' }],
  [undefined, true, { pageMode: 'FullScreen' }],
] as const)('the panel %s with full screen %s is stored as %j', (panel, fullScreen, fields) => {
  expect(pageModeFields(panel, fullScreen)).toEqual(fields);
  expect(panelModeOf({ ...EMPTY_INFO, ...fields })).toBe(panel);
});

test('the last hundred files are remembered, each once, and what is damaged is dropped', () => {
  let views = parseLastViews(JSON.stringify([['/old', last], ['/bad', { ...last, zoom: 0 }], 7]));
  expect(views).toEqual([['/old', last]]);
  for (let count = 0; count < 100; count++) views = rememberView(views, `/a${count}`, last);
  views = rememberView(views, '/A50', last);
  expect([views.length, views[0]?.[0], views.at(-1)?.[0]]).toEqual([100, '/a50', '/a0']);
});
