import { expect, test } from 'vitest';
import { playWindow } from '../../../test/playWindow';
import type { PageRef } from '../../core/document/pageRef';
import type { FormValues } from '../../core/forms/formValue';
import type { FileForm, FormWidget } from '../../core/forms/formWidget';
import type { DocumentSource } from '../pdf/source';
import { changedWidgets, widgetLooks } from './changedWidgets';
import { documentState } from './document';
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

/** "+" is drawn over the page's picture, "−" is drawn although the picture shows it too, "x" is not shown at all. */
function changes(values: FormValues, shown: Record<string, boolean> = {}, drawn: readonly string[] = []) {
  const { app } = playWindow();
  const source = { id: 's' } as DocumentSource;
  const form = { widgets: new Map([[0, WIDGETS]]) } as unknown as FileForm;
  const { extras } = app.get(documentState);
  app.set(documentState, { sources: [source], extras: { ...extras, formValues: values } });
  app.set(forms, { read: new Map([[source, form]]), shown: new Map(Object.entries(shown)) });
  const named = (names: readonly string[]) => new Set(WIDGETS.filter(({ name }) => names.includes(name)));
  app.set(widgetLooks, { speaking: named(['hint']), drawn: named(drawn) });
  return app
    .get(changedWidgets)({ sourceId: 's', pageIndex: 0 } as PageRef)
    .map(({ widget, isSeen, isLeftOut }) => (isSeen ? (isLeftOut ? '+' : '−') : 'x') + widget.name)
    .join(' ');
}

test.each<[string, string, ...Parameters<typeof changes>]>([
  ['what is not another answer', '', { filled: 'a', secret: 'typed', hidden: 'b' }],
  ['new answers, until they are drawn', '−filled −empty −hint', { filled: 'b', empty: 'b', hint: 'b' }],
  ['drawn ones', '+filled −empty +hint', { filled: 'b', empty: 'b', hint: 'b' }, {}, ['filled', 'empty', 'hint']],
  ['one that is taken back, so that the page need not be drawn anew', '+filled', {}, {}, ['filled', 'empty']],
  ['what buttons hide and show', 'xfilled −hidden', {}, { filled: false, hidden: true, empty: true }],
])('%s', (_, expected, ...state) => expect(changes(...state)).toBe(expected));
