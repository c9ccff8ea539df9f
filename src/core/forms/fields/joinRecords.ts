// Fields that no file has yet, and changed ones, become fields like all others. What this exports is what the window
// knows of it once it is loaded.
import { compact } from '../../../shared/compact';
import type { CalculatedField, ChosenCalculation } from '../calculation/fieldCalculation';
import { renameAll, renameInCalculation } from '../calculation/renameInCalculation';
import { type DocumentForm, formWith } from '../documentForm';
import { isBoxKind } from '../fieldKinds';
import type { FieldFacts, FieldOption, FormWidget } from '../formWidget';
import { TOLD_FEATURES } from './commonFeatures';
import { fieldFromWidget } from './fieldFromWidget';
import type { FormField } from './formField';
import { changedMembers, changesLook, widgetOfField } from './widgetOfField';
import { leavesField } from './widgetsLeft';

export { inTabOrder } from '../tabOrder';
export { widgetsLeft } from './widgetsLeft';

/** What the widgets of one name have in common. */
// biome-ignore format: a list
const SHARED = [
  'name', 'type', 'kind', 'value', 'defaultValue', 'options', 'multiline', 'multiSelect', 'readOnly', 'required',
  'password', 'comb', 'combo', 'editable', 'maxLen', 'tooltip', 'inputFormat', 'customScripts',
] as const satisfies readonly (keyof FieldFacts)[];

type SharedMember = (typeof SHARED)[number];

/** What a record says of the field that it belongs to. */
interface Statement {
  facts: FieldFacts;
  /** What it is called in its file, where that is something else. */
  before?: string;
  /** Of a widget that stays in the field of its file. */
  changed?: readonly SharedMember[];
  /** What the box answers, and what it did in its file. */
  box?: { value: string; was?: string };
  /** Null takes away the one of the file. */
  calculation?: ChosenCalculation | null;
  format?: CalculatedField['format'];
}

/** The widgets of a page as its file has them, and what the user has made of them. */
export interface PageOfFields {
  widgets: readonly FormWidget[];
  fields: readonly FormField[];
}

const byId = new WeakMap<readonly FormWidget[], ReadonlyMap<string, FormWidget>>();
function baseOf({ origin }: FormField, widgets: readonly FormWidget[]): FormWidget | undefined {
  if (!origin) return undefined;
  const known = byId.get(widgets) ?? new Map(widgets.map(widget => [widget.id, widget]));
  byId.set(widgets, known);
  return known.get(origin);
}

const statements = new WeakMap<FormWidget, string>();

/** One text for each record: another one only when something changes that other widgets may share. */
export const statementsOf = ({ widgets, fields }: PageOfFields): string[] =>
  fields.flatMap(field => {
    if (field.deleted) return [];
    const widget = widgetOfField(field, baseOf(field, widgets));
    const known = statements.get(widget) ?? JSON.stringify(statementOf(field, widget));
    statements.set(widget, known);
    return known;
  });

function statementOf(field: FormField, widget: FormWidget): Statement {
  const { origin, read, calculation, format, kind } = field;
  const leaves = leavesField(field);
  const changed = origin && !leaves ? changedMembers(field) : undefined;
  const isBox = isBoxKind(kind);
  const own = { value: widget.exportValue, label: widget.exportValue };
  const isOther = JSON.stringify(calculation) !== JSON.stringify(read?.calculation);
  return compact<Statement>({
    // A box that leaves its group has only itself.
    facts: { ...sharedOf(widget), ...(isBox && leaves && { options: [own] }) },
    before: read && read.name !== field.name ? read.name : undefined,
    changed: changed && SHARED.filter(member => changed.has(member)),
    box: isBox ? compact({ value: widget.exportValue, was: changed && read?.exportValue }) : undefined,
    calculation: isOther ? (calculation ?? null) : undefined,
    format: format ?? undefined,
  });
}

const sharedOf = (widget: FieldFacts) =>
  compact(Object.fromEntries(SHARED.map(member => [member, widget[member]])) as unknown as FieldFacts);

/** The form of the files with what the records say, in their order. */
export function joinRecords(form: DocumentForm, said: readonly string[]): DocumentForm {
  if (said.length === 0) return form;
  const fields = new Map(form.fields);
  const { order, sums } = namedAnew(form, said);
  const calculated = new Map(sums.map(field => [field.name, field]));
  const settled = new Set<string>();
  for (const text of said) {
    const { facts, changed, box, calculation, format } = JSON.parse(text) as Statement;
    const { name } = facts;
    const present = fields.get(name);
    if (!present) fields.set(name, facts);
    else if (present.type === facts.type || changed) {
      const changes = Object.fromEntries((changed ?? []).map(member => [member, facts[member]]));
      const joined = compact({ ...present, ...changes });
      fields.set(name, box ? withBox(joined, box) : joined);
    }
    if (calculation === undefined) continue;
    settled.add(name);
    if (calculation && ['text', 'choice'].includes(fields.get(name)?.kind ?? ''))
      calculated.set(name, compact({ name, calculation, format }));
    else calculated.delete(name);
  }
  const unknown = form.unknown.filter(({ name }) => !settled.has(name));
  return formWith({ fields, calculated: [...calculated.values()], order, unknown });
}

/** The sums of the files go on reading the fields that are called something else. */
function namedAnew({ fields, calculated, left = [], order }: DocumentForm, said: readonly string[]) {
  const names = new Map<string, string>();
  for (const text of said) {
    const { before, facts } = JSON.parse(text) as Statement;
    if (before !== undefined && !fields.has(before)) names.set(before, facts.name);
  }
  if (names.size === 0) return { sums: calculated, order };
  const nameNow = (name: string) => names.get(name);
  const sums = [...calculated, ...left.filter(({ name }) => names.has(name))].map(field => ({
    ...field,
    name: nameNow(field.name) ?? field.name,
    calculation: renameInCalculation(field.calculation, nameNow),
  }));
  return { sums, order: renameAll(order, nameNow) };
}

/** Boxes of several answers exclude each other, whatever they look like. */
function withBox(field: FieldFacts, { value, was = value }: NonNullable<Statement['box']>): FieldFacts {
  const isThere = field.options.some(option => option.value === was);
  const own: FieldOption = { value, label: value };
  const options = isThere
    ? field.options.map(option => (option.value === was && was !== value ? own : option))
    : [...field.options, own];
  const isGroup = field.type === 'radio' || new Set(options.map(option => option.value)).size > 1;
  if (!isGroup || field.kind === 'radio') return { ...field, options };
  const answer = (ticked: unknown) => (ticked === true ? (field.options[0]?.value ?? '') : '');
  return { ...field, options, kind: 'radio', value: answer(field.value), defaultValue: answer(field.defaultValue) };
}

/** The names of which `joinRecords` says something that the files don't. */
export const namesSaid = (said: readonly string[]): ReadonlySet<string> =>
  new Set(said.map(text => (JSON.parse(text) as Statement).facts.name));

const shared = new WeakMap<FieldFacts, string>();
function sharedText(facts: FieldFacts) {
  const known = shared.get(facts) ?? JSON.stringify(sharedOf(facts));
  shared.set(facts, known);
  return known;
}

const joined = new WeakMap<FormWidget, { text: string; widget: FormWidget }>();

/** The widget with what its field says. It is the same object as long as that is the same. */
function withField(widget: FormWidget, field: FieldFacts | undefined): FormWidget {
  if (!field || field.type !== widget.type) return widget;
  const text = sharedText(field);
  if (text === sharedText(widget)) return widget;
  const before = joined.get(widget);
  if (before?.text === text) return before.widget;
  const now: FormWidget = { ...widget, ...sharedOf(field) };
  now.record = recordOf(now, widget);
  if (!now.isUndrawn && changesLook(now.record)) now.isMisdrawn = true;
  joined.set(widget, { text, widget: now });
  return now;
}

/** What is changed next is laid over what the field has by now, and still compared with its file. */
function recordOf(now: FormWidget, { record = fieldFromWidget(now), ...widget }: FormWidget): FormField {
  const field = fieldFromWidget(now);
  const features = Object.fromEntries((['kind', ...TOLD_FEATURES] as const).map(feature => [feature, field[feature]]));
  const read = record.origin ? { read: now.record?.read ?? fieldFromWidget(widget).read } : {};
  return compact({ ...record, ...features, ...read });
}

/** Changed widgets keep their place in the file's order, and new ones follow. `said` are the names of `namesSaid`. */
export function joinWidgets(
  { widgets, fields }: PageOfFields,
  form: DocumentForm,
  said: ReadonlySet<string>,
): readonly FormWidget[] {
  const records = new Map(fields.flatMap(field => (field.origin ? [[field.origin, field]] : [])));
  const present = widgets.flatMap(widget => {
    const record = records.get(widget.id);
    return record ? (record.deleted ? [] : widgetOfField(record, widget)) : widget;
  });
  const added = fields.flatMap(field => (field.deleted || baseOf(field, widgets) ? [] : widgetOfField(field)));
  return [...present, ...added].map(widget =>
    said.has(widget.name) ? withField(widget, form.fields.get(widget.name)) : widget,
  );
}
