import { expect, onTestFinished, test, vi } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import { DEFAULT_TEXT_STYLE } from '../../../core/textStyle/textStyle';
import { DEFAULT_VIEW_AIDS } from '../../../core/viewer/viewAids';
import { FEATURES } from '../../features';
import type { Readable } from '../../window/slices';
import { pagesPanelSizes, panelWidths } from '../frame/panels';
import { ribbonMode, ribbonPlace } from '../frame/ribbon';
import { themeState } from '../frame/themes';
import { textStyles } from '../typing/textStyles';
import { loadViewAids, setMeasureUnit, viewAids } from '../viewer/viewAids';

const NO_TEXT_STYLE = { next: DEFAULT_TEXT_STYLE, isKept: false, installed: [] };

test.each<[key: string, text: string, slice: Readable<object>, read: object]>([
  ['quorvin-pdf.theme', 'darkGray', themeState, { theme: 'darkGray' }],
  ['quorvin-pdf.theme', 'violet', themeState, { theme: 'red' }],
  ['quorvin-pdf.theme', 'constructor', themeState, { theme: 'system' }],
  ['ostrel.ruban', 'hidden', ribbonMode, { mode: 'hidden' }],
  ['ostrel.ruban', 'compact', ribbonMode, { mode: 'full' }],
  ['ostrel.ruban.place', 'left', ribbonPlace, { place: 'top', at: null }],
  ['ostrel.ruban.position', '{"x":5000,"y":-40}', ribbonPlace, { place: 'top', at: { x: innerWidth - 120, y: -40 } }],
  ['ostrel.ruban.position', '{"x":"10","y":5}', ribbonPlace, { place: 'top', at: null }],
  ['quorvin-pdf.pagesWidth', '240', pagesPanelSizes, { pagesWidth: 240, thumbWidth: 130 }],
  ['quorvin-pdf.pagesWidth', 'abc', pagesPanelSizes, { pagesWidth: 180, thumbWidth: 130 }],
  ['ostrel.largeurVolets', '{"tags":320,"search":"wide"}', panelWidths, { tags: 320 }],
  ['ostrel.largeurVolets', 'null', panelWidths, {}],
  ['quorvin-pdf.viewAids', '{', viewAids, DEFAULT_VIEW_AIDS],
  [
    'quorvin-pdf.viewAids',
    '{"grid":1,"unit":"km","gridStep":1,"gridDivisions":2.5,"guides":0,"gridColor":"red","guideColor":"#AB00ff"}',
    viewAids,
    { ...DEFAULT_VIEW_AIDS, grid: true, guideColor: '#AB00ff' },
  ],
  ['ostrel.texte.styleParDefaut', '{"family":"times","size":600,"color":[0,0,0]}', textStyles, NO_TEXT_STYLE],
  [
    'ostrel.texte.styleParDefaut',
    '{"family":"times","size":9,"color":[1,0,0],"align":"left","hScale":1000,"charSpacing":-9,"outlineColor":[0,0,0]}',
    textStyles,
    {
      isKept: true,
      installed: [],
      next: { family: 'times', size: 9, bold: false, italic: false, color: [1, 0, 0], charSpacing: -5, hScale: 400 },
    },
  ],
])('%s stored as %s', (key, text, slice, read) => {
  localStorage.setItem(key, text);
  expect(playWindow().app.get(slice)).toEqual(read);
});

test('what two tabs change is all there at the next start', async () => {
  const [first, second] = [playWindow(FEATURES).app, playWindow().app];
  for (const app of [first, second]) expect([app.get(viewAids).unit, app.get(panelWidths)]).toEqual(['cm', {}]);
  first.set(panelWidths, { tags: 320 });
  second.set(panelWidths, { search: 400 });
  second.set(viewAids, { rulers: true });
  setMeasureUnit('pt');
  expect(first.get(viewAids).unit).toBe('pt');
  first.set(viewAids, { grid: true });

  expect(playWindow().app.get(panelWidths)).toEqual({ tags: 320, search: 400 });
  expect(loadViewAids()).toMatchObject({ rulers: true, grid: true, unit: 'pt' });
  // The rulers are being loaded.
  await vi.dynamicImportSettled();
});

test('without storage a setting lasts as long as the page', () => {
  const { app } = playWindow();
  const refuse = () => {
    throw new DOMException('denied', 'SecurityError');
  };
  vi.stubGlobal('localStorage', { getItem: refuse, setItem: refuse });
  onTestFinished(() => void vi.unstubAllGlobals());
  app.set(themeState, { theme: 'blue' });
  expect(app.get(themeState).theme).toBe('blue');
});
