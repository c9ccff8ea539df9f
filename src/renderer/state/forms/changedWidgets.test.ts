import { createElement } from 'react';
import { expect, test } from 'vitest';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import type { AddedObject } from '../../../core/addedObjects/addedObject';
import type { PageRef } from '../../../core/document/pageRef';
import type { FormValues } from '../../../core/forms/formValue';
import type { FileForm, FormWidget } from '../../../core/forms/formWidget';
import type { PageSize } from '../../../core/geometry/pageSize';
import type { DocumentSource } from '../../pdf/opening/source';
import { documentState } from '../document/document';
import { type ChangedWidget, changedWidgets, drawLater, useChangedWidgets, widgetLooks } from './changedWidgets';
import { forms } from './forms';

const widget = (name: string, value: string, more: Partial<FormWidget> = {}) =>
  ({ id: name, name, value, rect: [0, 0, 9, 9], flags: 4, password: false, ...more }) as FormWidget;
const WIDGETS = [
  widget('filled', 'a'),
  widget('empty', ''),
  widget('hint', ''),
  widget('hidden', 'a', { flags: 2 }),
  widget('secret', '', { password: true }),
];

const marks = (changed: readonly ChangedWidget[]) =>
  changed.map(({ widget, isSeen, isLeftOut }) => (isSeen ? (isLeftOut ? '+' : '−') : 'x') + widget.name).join(' ');

/** A window whose page has these. */
function play(
  values: FormValues = {},
  shown: Record<string, boolean> = {},
  drawn: readonly string[] = [],
  widgets = WIDGETS,
) {
  const { app } = playWindow();
  const source = { id: 's', sizes: [] as readonly PageSize[] } as DocumentSource;
  const calculations = { fields: [], order: [], unknown: [] };
  const fields = new Map(widgets.map(widget => [widget.name, { ...widget, kind: 'text' as const }]));
  const form: FileForm = { fields, widgets: new Map([[0, widgets]]), calculations };
  const { extras } = app.get(documentState);
  app.set(documentState, { sources: [source], extras: { ...extras, formValues: values } });
  app.set(forms, { read: new Map([[source, form]]), shown: new Map(Object.entries(shown)) });
  const named = (names: readonly string[]) => new Set(widgets.filter(({ name }) => names.includes(name)));
  app.set(widgetLooks, { speaking: named(['hint']), drawn: named(drawn) });
  return app;
}
const PAGE = {
  id: 'p',
  sourceId: 's',
  pageIndex: 0,
  fields: [] as PageRef['fields'],
  objects: [] as readonly AddedObject[],
} as PageRef;

/** "+" is drawn over the page's picture, "−" is drawn although the picture shows it too, "x" is not shown at all. */
const changes = (...state: Parameters<typeof play>) => marks(play(...state).get(changedWidgets)(PAGE));

test.each<[string, string, ...Parameters<typeof changes>]>([
  ['what is not another answer', '', { filled: 'a', secret: 'typed', hidden: 'b' }],
  ['new answers, until they are drawn', '−filled −empty −hint', { filled: 'b', empty: 'b', hint: 'b' }],
  ['drawn ones', '+filled −empty +hint', { filled: 'b', empty: 'b', hint: 'b' }, {}, ['filled', 'empty', 'hint']],
  ['one that is taken back, so that the page need not be drawn anew', '+filled', {}, {}, ['filled', 'empty']],
  ['what buttons hide and show', 'xfilled −hidden', {}, { filled: false, hidden: true, empty: true }],
  [
    'those of which the file has no picture',
    '−a',
    {},
    {},
    ['a'],
    [widget('a', 'x', { isUndrawn: true }), widget('b', 'x')],
  ],
  ['one that the page’s picture shows wrongly', '+a', {}, {}, ['a'], [widget('a', '', { isMisdrawn: true })]],
])('%s', (_, expected, ...state) => expect(changes(...state)).toBe(expected));

test('while someone types, pages wait with answers that replace nothing on them, until anything else changes', () => {
  const app = play();
  app.set(documentState, { pages: [PAGE] });
  const changed = (formValues: FormValues, isTyped = true) => {
    if (isTyped) drawLater(app, formValues);
    app.set(documentState, { extras: { ...app.get(documentState).extras, formValues } });
    return marks(app.get(changedWidgets)(PAGE));
  };
  expect(changed({ empty: 'a' })).toBe('');
  expect(changed({ empty: 'ab' })).toBe('');
  expect(changed({ empty: 'ab', filled: 'b' })).toBe('−filled −empty');
  expect(changed({ empty: '', filled: 'b' }, false)).toBe('−filled');
  expect(changed({ empty: 'a', filled: 'b', hint: 'b' })).toBe('−filled −empty −hint');
  expect(changed({ empty: '', filled: 'a', hint: '' })).toBe('');
  expect(changed({ empty: 'a', filled: 'a', hint: '' })).toBe('');
  app.set(widgetLooks, { later: null });
  expect(marks(app.get(changedWidgets)(PAGE))).toBe('−empty');
});

const Fields = ({ objects }: Pick<PageRef, 'objects'>) => marks(useChangedWidgets({ ...PAGE, objects }));

test('a field that an added object covers is drawn over it, as its file will show it', () => {
  const object = { rect: [5, 5, 50, 50] } as unknown as AddedObject;
  const shown = (...objects: AddedObject[]) =>
    draw(play({ filled: 'b' }), createElement(Fields, { objects })).textContent;
  expect([shown(), shown(object)]).toEqual(['−filled', '−filled +empty +hint +secret']);
});
