import { expect, test } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import { duplicatePages } from '../../../core/document/copyPage';
import { changePage } from '../../../core/document/pageList';
import { type PageRef, pagesFromSource } from '../../../core/document/pageRef';
import { standardHeights } from '../../../core/forms/answers/standardHeights';
import { fieldFromWidget } from '../../../core/forms/fields/fieldFromWidget';
import { type FormField, idOfWidget } from '../../../core/forms/fields/formField';
import type { FileForm, FormWidget } from '../../../core/forms/formWidget';
import { pageSize } from '../../../core/geometry/pageSize';
import type { DocumentSource } from '../../pdf/opening/source';
import { documentState } from '../document/document';
import { documentForm, forms } from './forms';
import { formWidgets } from './formWidgets';

const inFile = (id: string, name: string, more: Partial<FormWidget> = {}): FormWidget => ({
  id,
  name,
  type: 'text',
  kind: 'text',
  value: '',
  defaultValue: '',
  options: [],
  multiline: false,
  multiSelect: false,
  readOnly: false,
  required: false,
  password: false,
  comb: false,
  combo: false,
  editable: false,
  maxLen: 0,
  tooltip: '',
  align: 'left',
  customScripts: false,
  flags: 4,
  exportValue: '',
  rect: [0, 0, 90, 20],
  turn: 0,
  style: { border: 1, heights: standardHeights('helvetica') },
  ...more,
});
const made = (id: string, more: Partial<FormField> = {}): FormField => ({
  id,
  name: id,
  kind: 'text',
  rect: [0, 40, 90, 60],
  ...more,
});

const FILE = [
  [inFile('1R', 'nom', { value: 'Léa' }), inFile('2R', 'ville'), inFile('3R', 'total', { value: '5' })],
  [inFile('4R', 'nom', { value: 'Léa' }), inFile('5R', 'date')],
] as const;

/** A window with a form of two pages, and a page without fields. */
function play() {
  const { app } = playWindow();
  const pages = pagesFromSource('s', 3);
  const source = {
    id: 's',
    fieldCount: 5,
    sizes: pages.map(() => pageSize([0, 0, 600, 800])),
  } as unknown as DocumentSource;
  const all = FILE.flat();
  const form = {
    fields: new Map(all.map(widget => [widget.name, widget])),
    widgets: new Map(FILE.map((widgets, at) => [at, widgets])),
    calculations: {
      fields: [{ name: 'total', calculation: { kind: 'sum', fields: ['ville', 'date'] } }],
      order: ['total'],
      unknown: [],
    },
  } as unknown as FileForm;
  app.set(documentState, { pages, sources: [source] });
  app.set(forms, { read: new Map([[source, form]]) });
  const at = (index: number) => app.get(documentState).pages[index] as PageRef;
  return {
    app,
    at,
    on: (index: number) => app.get(formWidgets)(at(index)) ?? [],
    form: () => app.get(documentForm),
    put(index: number, ...fields: FormField[]) {
      app.set(documentState, { pages: changePage(app.get(documentState).pages, at(index).id, () => ({ fields })) });
    },
    changed: (widget: FormWidget, change: Partial<FormField>) => ({ ...fieldFromWidget(widget), ...change }),
  };
}
const names = (widgets: readonly FormWidget[]) => widgets.map(({ name }) => name).join(' ');

test('changed fields stay in their place, deleted ones go, and new ones follow', () => {
  const { put, on, form, changed } = play();
  const [name, town, total] = FILE[0];
  put(0, made('neuf'), changed(total, { name: 'somme' }), changed(town, { deleted: true }));
  expect([names(on(0)), [...form().fields.keys()]]).toEqual(['nom somme neuf', ['nom', 'date', 'neuf', 'somme']]);
  expect([on(0)[0], form().values]).toEqual([name, { nom: 'Léa', date: '', neuf: '', somme: '5' }]);
});

test('sums go on reading fields that are called something else, and are summed up under their own new name', () => {
  const { put, form, changed } = play();
  const [, town, total] = FILE[0];
  put(0, changed(town, { name: 'lieu' }), changed(total, { name: 'somme' }));
  expect([form().calculated, form().order]).toEqual([
    [{ name: 'somme', calculation: { kind: 'sum', fields: ['lieu', 'date'] } }],
    ['somme'],
  ]);
});

test('what fields of one name have in common is told of all of them, and their records compare it with the file', () => {
  const { put, on, changed } = play();
  put(0, changed(FILE[0][0], { required: true, visibility: 'hidden' }));
  const [other] = on(1);
  expect([other?.required, other?.flags, other?.record?.required, other?.record?.read?.required]).toEqual([
    true,
    4,
    true,
    undefined,
  ]);
  expect(other?.record?.id).toBe(idOfWidget('4R'));
});

test('a copy of a page has its own changes; a field is gone once it is on neither', () => {
  const { app, at, put, on, form, changed } = play();
  const town = changed(FILE[0][1], { rect: [0, 60, 90, 80] });
  put(0, town, made('neuf'));
  app.set(documentState, { pages: duplicatePages(app.get(documentState).pages, new Set([at(0).id])).pages });
  expect([names(on(1)), on(1)[1]?.rect]).toEqual(['nom ville total neuf', town.rect]);
  const [copy] = at(1).fields;
  put(1, { ...(copy as FormField), deleted: true });
  expect([names(on(1)), form().fields.has('ville')]).toEqual(['nom total', true]);
  put(0, { ...town, deleted: true });
  expect([names(on(0)), form().fields.has('ville')]).toEqual(['nom total', false]);
});

test('boxes of one name are a group, with the answers of all', () => {
  const { put, form } = play();
  const radio = (exportValue: string) => made(exportValue, { kind: 'radio', name: 'Groupe 1', exportValue });
  put(0, radio('a'), radio('b'));
  put(2, radio('c'), made('case', { kind: 'checkbox', defaultValue: 'checked' }));
  expect(
    form()
      .fields.get('Groupe 1')
      ?.options.map(({ value }) => value),
  ).toEqual(['a', 'b', 'c']);
  expect([form().kinds, form().values]).toMatchObject([{ case: 'checkbox' }, { case: true, 'Groupe 1': '' }]);
});

test('a field that moves changes no other one, no other page, and nothing that is known of the form', () => {
  const { put, on, form, changed } = play();
  const [first, second] = [made('a'), made('b', { required: true })];
  const town = changed(FILE[0][1], { required: true });
  put(0, town, first, second);
  const before = [form(), on(1), ...on(0)];
  put(0, town, { ...first, rect: [5, 40, 95, 60] }, second);
  const after = [form(), on(1), ...on(0)];
  expect(after.flatMap((part, at) => (part === before[at] ? [] : at))).toEqual([5]);
});

test('the fields of a page come in the order that the document gives them', () => {
  const { app, at, put, on } = play();
  put(0, made('bas', { rect: [0, -40, 90, -20] }), made('haut'));
  const { extras } = app.get(documentState);
  app.set(documentState, { extras: { ...extras, fieldTabOrder: 'rows' } });
  expect(names(on(0))).toBe('haut nom ville total bas');
  const manualTabOrder = { [at(0).id]: ['bas', idOfWidget('2R')] };
  app.set(documentState, { extras: { ...extras, fieldTabOrder: 'manual', manualTabOrder } });
  expect([names(on(0)), on(0)]).toEqual(['bas ville nom total haut', on(0)]);
});
