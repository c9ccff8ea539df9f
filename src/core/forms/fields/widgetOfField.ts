import { compact } from '../../../shared/compact';
import { standardHeights } from '../answers/standardHeights';
import { isBoxKind, isListKind } from '../fieldKinds';
import type { DataKind, FormValue } from '../formValue';
import type { FieldOption, FieldStyle, FormWidget } from '../formWidget';
import { changedFeatures, UNSEEN } from './changedFeatures';
import type { FieldFeatures, FormField } from './formField';
import { flagsFor } from './visibility';

/** What each feature of a record makes of a widget. */
const MEMBERS: Readonly<Partial<Record<keyof FieldFeatures, readonly (keyof FormWidget)[]>>> = {
  kind: ['type', 'kind', 'combo'],
  name: ['name'],
  rect: ['rect'],
  turn: ['turn'],
  tooltip: ['tooltip'],
  required: ['required'],
  readOnly: ['readOnly'],
  defaultValue: ['defaultValue'],
  align: ['align'],
  multiline: ['multiline'],
  password: ['password'],
  maxLength: ['maxLen', 'comb'],
  comb: ['comb'],
  inputFormat: ['inputFormat', 'customScripts'],
  calculation: ['inputFormat', 'customScripts'],
  format: ['inputFormat', 'customScripts'],
  options: ['options'],
  optionValues: ['options'],
  multiSelect: ['multiSelect', 'kind'],
  editable: ['editable'],
  exportValue: ['exportValue'],
};

const known = new WeakMap<FormField, { base: FormWidget | undefined; widget: FormWidget }>();

/** The widget that a record stands for: `base`, the one of its file, with what was changed, or a new one. */
export function widgetOfField(field: FormField, base?: FormWidget): FormWidget {
  const before = known.get(field);
  if (before && before.base === base) return before.widget;
  const widget = base ? changedWidget(field, base) : newWidget(field);
  known.set(field, { base, widget });
  return widget;
}

/** The members of its widget that the user has changed. */
export const changedMembers = (field: FormField): ReadonlySet<keyof FormWidget> =>
  new Set([...changedFeatures(field)].flatMap(feature => MEMBERS[feature] ?? []));

/** The picture that its file has of it is an old one. */
export const changesLook = (field: FormField) =>
  [...changedFeatures(field)].some(feature => feature === 'visibility' || !UNSEEN.has(feature));

function changedWidget(field: FormField, base: FormWidget): FormWidget {
  const made = newWidget(field);
  const features = changedFeatures(field);
  const changes = Object.fromEntries([...changedMembers(field)].map(member => [member, made[member]]));
  const flags = features.has('visibility') ? flagsFor(field.visibility, base.flags) : base.flags;
  const widget = { ...base, ...changes, flags, style: changedStyle(features, base.style, made.style), record: field };
  return compact({
    ...widget,
    value: fitValue(base.value, widget.kind),
    isMisdrawn: base.isMisdrawn || changesLook(field) || undefined,
  });
}

function changedStyle(features: ReadonlySet<keyof FieldFeatures>, style: FieldStyle, made: FieldStyle): FieldStyle {
  if (features.has('appearance')) return { ...made, size: features.has('fontSize') ? made.size : style.size };
  return features.has('fontSize') ? { ...style, size: made.size } : style;
}

/** A list of several choices answers a list. */
function fitValue(value: FormValue, kind: DataKind | undefined): FormValue {
  const [first = ''] = [value].flat();
  if (kind === 'multichoice') return typeof value === 'object' ? value : value ? [String(value)] : [];
  if (kind === 'checkbox') return value === true || (typeof value === 'string' && value !== '');
  return typeof first === 'string' ? first : '';
}

function newWidget(field: FormField): FormWidget {
  const { kind, appearance = {}, defaultValue = '', exportValue, optionValues = [], options = [] } = field;
  const { font = 'Helvetica', textColor: color, borderWidth = 1 } = appearance;
  const family = font.toLowerCase() as Lowercase<typeof font>;
  const isBox = isBoxKind(kind);
  const isList = isListKind(kind);
  const own = exportValue?.trim() || (kind === 'radio' ? 'Choix' : 'Yes');
  const listed: readonly FieldOption[] = options.map((label, at) => ({ value: optionValues[at] ?? label, label }));
  const multiSelect = kind === 'listbox' && !!field.multiSelect;
  const data = isList ? (multiSelect ? 'multichoice' : 'choice') : dataKindOf(kind);
  const first = fitValue(
    kind === 'checkbox'
      ? defaultValue === 'checked'
      : (listed.find(({ label }) => label === defaultValue)?.value ?? defaultValue),
    data,
  );
  const { calculation, format } = field;
  const inputFormat = calculation && format ? ({ kind: 'number', format } as const) : field.inputFormat;
  return compact<FormWidget>({
    id: field.origin ?? field.id,
    rect: field.rect,
    flags: flagsFor(field.visibility),
    exportValue: isBox ? own : '',
    style: compact<FieldStyle>({
      font: family === 'helvetica' ? undefined : { family },
      size: field.fontSize ?? 0,
      color,
      border: Math.max(borderWidth, 1),
      heights: standardHeights(family),
    }),
    turn: field.turn ?? 0,
    name: field.name,
    type: isList ? 'choice' : kind,
    value: first,
    defaultValue: first,
    options: isBox ? [{ value: own, label: own }] : listed,
    multiline: !!field.multiline,
    multiSelect,
    readOnly: !!field.readOnly,
    required: !!field.required,
    password: !!field.password,
    comb: !!field.comb && !!field.maxLength,
    combo: kind === 'dropdown',
    editable: kind === 'dropdown' && !!field.editable,
    maxLen: field.maxLength ?? 0,
    tooltip: field.tooltip || field.label || '',
    align: field.align ?? 'left',
    customScripts: false,
    kind: data,
    inputFormat: inputFormat ?? undefined,
    isUndrawn: true,
    record: field,
  });
}

const dataKindOf = (kind: FormField['kind']): DataKind | undefined =>
  kind === 'text' || kind === 'checkbox' || kind === 'radio' ? kind : undefined;
