import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { playWindow, showPages } from '../../../../test/playWindow';
import type { SelectedFormat } from '../../../core/comments/commentFormat';
import { DEFAULT_TEXT_STYLE } from '../../../core/textStyle/textStyle';
import { documentState } from '../../state/document/document';
import { type BroughtInputs, ribbonInputs } from '../../state/frame/ribbonInputs';
import { loadStampLibrary } from '../../state/stamps/stampLibrary';
import { chooseTool, type Tool, toolSettings } from '../../state/tools';
import { defineSlice } from '../../window/slices';
import { fieldArrangeMenu } from './arrangeMenus';
import { buildRibbonTabs } from './buildRibbonTabs';
import { commentFormat } from './CommentFormat';
import { stampMenu } from './galleryMenus';
import { PLAIN_TABS } from './plainTabs';
import { textFormat } from './TextFormat';
import { favoritesMenu } from './viewMenus';

// Where nothing is laid out.
Element.prototype.checkVisibility = () => true;

function play(controls: ReactNode, brought: Partial<BroughtInputs> = {}, tools: Tool[] = ['note']) {
  const ribbon = defineSlice(brought);
  const { app } = playWindow([{ ribbon, tools }]);
  showPages(app, 1);
  const host = draw(app, controls);
  const named = <Control extends HTMLElement>(name: string) =>
    host.querySelector(`[aria-label="${name}"]:not(section)`) as Control;
  return {
    app,
    host,
    named,
    bring: (change: Partial<BroughtInputs>) => flushSync(() => app.set(ribbon, change)),
    /** The chosen one is in brackets. */
    options: (name: string) =>
      Array.from(named<HTMLSelectElement>(name).options, ({ text, selected }) => (selected ? `[${text}]` : text)),
    choose(name: string, text: string) {
      const list = named<HTMLSelectElement>(name);
      list.selectedIndex = [...list.options].findIndex(option => option.text === text);
      flushSync(() => list.dispatchEvent(new Event('change', { bubbles: true })));
    },
    /** Those that can be chosen. */
    openMenu(name: string) {
      flushSync(() => named(name).click());
      return [...host.querySelectorAll<HTMLElement>('.menu-item:not([disabled])')];
    },
  };
}

const comment = (format: Partial<SelectedFormat>): SelectedFormat => ({
  kind: 'rectangle',
  color: [0, 0, 0],
  opacity: 1,
  ...format,
});

test.each<[Tool, selected: boolean, following: boolean, string]>([
  ['select', false, false, ''],
  ['stamp', false, false, ''],
  ['cloud', false, false, 'format-commentaire'],
  ['editText', false, false, 'format-texte'],
  ['addText', true, false, 'format-texte,format-commentaire'],
  ['select', true, true, ''],
])(
  'with the tool %s (comment selected: %s, follow window: %s) the further tabs are "%s"',
  (tool, selected, following, ids) => {
    const { app } = play(null, { selectedComment: selected ? comment({}) : null });
    chooseTool(app, tool);
    app.set(documentState, { following });
    expect(
      String(
        buildRibbonTabs(app.get(ribbonInputs))
          .slice(10)
          .map(({ id }) => id),
      ),
    ).toBe(ids);
  },
);

test.each(PLAIN_TABS)('in $id no two groups share a name, and each button has a picture', ({ content }) => {
  const { host } = play(content, {}, []);
  const names = Array.from(host.querySelectorAll('section'), ({ dataset }) => dataset.label);
  expect(names).toEqual([...new Set(names)]);
  expect(host.querySelector('.ico:empty')).toBeNull();
});

test('the format of a selected comment is shown as it is, also where no list has its value', () => {
  const changeSettings = vi.fn();
  const selectedComment = comment({ width: 1.5, opacity: 0.33, fill: [0, 0.5, 1] });
  const { options, choose, named, bring } = play(commentFormat, { selectedComment, changeSettings });
  expect(options('Épaisseur').slice(0, 3)).toEqual(['1 pt', '[1,5 pt]', '2 pt']);
  expect([options('Opacité').at(0), options('Opacité').at(-1)]).toEqual(['100 %', '[33 %]']);
  expect(options('Fond').slice(-2)).toEqual(['[rgb(0 128 255)]', 'Autre couleur…']);
  for (const text of ['Autre couleur…', 'Rose', 'Pas de couleur']) choose('Fond', text);
  choose('Bord', 'nuage 2');

  bring({ selectedComment: comment({ kind: 'freetext', fontSize: 11, textStyle: { strike: true } }) });
  expect([named('Épaisseur').matches(':disabled'), options('Texte')[2]]).toEqual([true, '[11 pt]']);
  choose('Bordure', 'Pointillés');
  named('Souligné (zones de texte et légendes)').click();
  expect(changeSettings.mock.calls.flat()).toEqual([
    { fill: [1, 0.87, 0.87] },
    { fill: null },
    { cloudBorder: 2 },
    { textBorder: { color: [0, 0, 0], width: 1, dash: 'dash' } },
    { textStyle: { strike: true, underline: true } },
  ]);
});

test('without a selected comment it is the format of the next ones, with the defaults of their kind', () => {
  const { app, options, choose } = play(commentFormat);
  flushSync(() => chooseTool(app, 'callout'));
  expect([options('Fond')[1], options('Pointe')[0]]).toEqual(['[Blanc]', '[flèche]']);
  flushSync(() => chooseTool(app, 'arrow'));
  expect([options('Début')[0], options('Fin')[1], options('Opacité')[0]]).toEqual(['[aucun]', '[flèche]', '[auto]']);
  choose('Opacité', '40 %');
  expect(app.get(toolSettings).opacity).toBe(0.4);
  choose('Opacité', 'auto');
  expect(app.get(toolSettings).opacity).toBeUndefined();
});

test.each([
  ['7', [7]],
  ['10,5', [10, 10.5]],
  ['105', [10, 105]],
  ['0,5', []],
  ['600', []],
])('typing the size %s and Enter gives %j', (text, sizes) => {
  const changeTextStyle = vi.fn(change => bring({ textStyle: { ...DEFAULT_TEXT_STYLE, ...change } }));
  const { named, bring } = play(textFormat, { changeTextStyle });
  const field = named<HTMLInputElement>('Taille');
  const type = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set;
  for (const [at, key] of [...text].entries()) {
    type?.call(field, (at ? field.value : '') + key);
    field.dispatchEvent(new Event('input', { bubbles: true }));
  }
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  expect(changeTextStyle.mock.calls.map(([{ size }]) => size)).toEqual(sizes);
});

test.each([
  [0, 1],
  [1, 5],
  [2, 14],
  [3, 16],
])('with %i fields selected, %i ways to arrange them can be chosen', (selectedFieldCount, count) => {
  expect(play(fieldArrangeMenu, { selectedFieldCount, arrangeFields() {} }).openMenu('Aligner')).toHaveLength(count);
});

test('a stamp of the gallery becomes the tool, and a favourite is added to the collection that is named', async () => {
  // Otherwise the menu begins to read it, and the test ends before that does.
  await loadStampLibrary();
  const addFavorite = vi.fn();
  const { app, host, openMenu } = play(
    <>
      {stampMenu}
      {favoritesMenu}
    </>,
    {
      standardStamps: () => [{ id: 'vu', label: 'Vu', color: [1, 0, 0] }],
      favorites: () => ['Travail', 'Lectures'].map(name => ({ id: name.toLowerCase(), name, items: [] })),
      addFavorite,
    },
  );
  openMenu('Tampon')[0]?.click();
  expect([app.get(toolSettings), host.querySelector('.ribbon-menu')]).toMatchObject([
    { tool: 'stamp', stampId: 'vu' },
    null,
  ]);
  openMenu('Favoris')
    .find(({ textContent }) => textContent === 'Ajouter à « Lectures »')
    ?.click();
  expect(addFavorite.mock.calls).toEqual([['lectures']]);
});
