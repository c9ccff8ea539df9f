import type { XfaFieldPath } from './addData';
import type { XfaTemplate } from './template';
import { localAnswer } from './typedAnswer';

/** A part of a page as the rendering engine lays it out: what is to become an HTML element. */
export interface LaidOut {
  name: string;
  value?: string;
  attributes?: Record<string, unknown>;
  children?: readonly (LaidOut | null)[];
}

/** On each control, beside what the engine puts there. */
export const MARKS = {
  /** Controls that show one answer have the same value here. */
  answer: 'data-answer',
  /** Its rank for the Tab key. Controls of the same rank follow each other as they stand. */
  order: 'data-order',
  /** The `TypedKind` of a text. */
  kind: 'data-kind',
} as const;

const LOCKED = ['xfaNonInteractive', 'xfaReadOnly', 'xfaDisabled'];

const classesOf = ({ attributes }: LaidOut): readonly string[] =>
  Array.isArray(attributes?.class) ? attributes.class : [];

const isCaption = (part: LaidOut | null) => !!part && classesOf(part).some(name => name.startsWith('xfaCaption'));

const textOf = (part: LaidOut | null | undefined): string =>
  part ? `${part.value ?? ''}${(part.children ?? []).map(textOf).join('')}`.trim() : '';

interface Wishes {
  template: XfaTemplate;
  locale: string;
  /** Told of a field whose answer would be lost. */
  keepsNothing: string;
}

interface Around {
  path: XfaFieldPath;
  isLocked: boolean;
  caption: string;
  /** The parts of each name that its element holds, by their ids: one that goes on on the next page comes twice. */
  inside: Map<string, string[]>;
}

/** Makes the controls of laid out pages fit for our dialog. Answers the fields that have no place in the form's data. */
export function prepareControls(pages: readonly LaidOut[], { template, locale, keepsNothing }: Wishes): XfaFieldPath[] {
  const withoutData = new Map<unknown, XfaFieldPath>();
  const insides = new Map<unknown, Around['inside']>();

  function prepare(control: Record<string, unknown>, isLongText: boolean, { path, isLocked, caption }: Around) {
    const { dataId, fieldId, type, name, tabindex, value } = control;
    const isRadio = type === 'radio';
    const place = isRadio ? path.slice(0, -1) : path;
    const isLost = dataId === (isRadio ? name : fieldId);
    if (isLost) withoutData.set(dataId, place);
    control[MARKS.answer] = dataId;
    control[MARKS.order] = tabindex ?? 0;
    control.tabindex = undefined;
    control['aria-label'] ??= caption || undefined;
    // The engine keeps but one of several choices.
    control.multiple = undefined;
    if (isLocked || isLost) control[type === 'text' || isLongText ? 'readOnly' : 'disabled'] = true;
    if (isLost && !isLocked) control.title = keepsNothing;

    if (type !== 'text') return;
    const kind = template.kindAt(path.map(({ name }) => name));
    control[MARKS.kind] = kind;
    if (typeof value === 'string') control.value = localAnswer(kind, value, locale);
  }

  function walk(part: LaidOut, around: Around) {
    const { attributes = {}, children = [] } = part;
    if (attributes.dataId) prepare(attributes, part.name === 'textarea', around);
    const classes = classesOf(part);
    const isLocked = around.isLocked || LOCKED.some(name => classes.includes(name));
    const caption = textOf(children.find(isCaption)) || around.caption;
    let { path, inside } = around;
    const { xfaName: name, id } = attributes;
    // Pages have names, too.
    if (typeof name === 'string' && !classes.includes('xfaPage')) {
      const ids = inside.get(name) ?? [];
      inside.set(name, ids);
      if (!ids.includes(String(id))) ids.push(String(id));
      path = [...path, { name, index: ids.indexOf(String(id)) }];
      inside = insides.get(id) ?? new Map();
      insides.set(id, inside);
    }
    for (const child of children) if (child) walk(child, { path, isLocked, caption, inside });
  }

  const inside = new Map<string, string[]>();
  for (const page of pages) walk(page, { path: [], isLocked: false, caption: '', inside });
  return [...withoutData.values()].filter(place => place.length > 1);
}
