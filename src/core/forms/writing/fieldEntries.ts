// What a record says of a field, as the entries of its dictionaries (ISO 32000-1, 12.7.3 and 12.7.4).
import {
  asNumber,
  asText,
  deleteEntries,
  inheritedAt,
  type Literal,
  oneOrManyAt,
  setEntry,
  setList,
} from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { hexText, textString } from '../../pdf/textString';
import { writeFieldCalculation, writeSumFormat } from '../calculation/writeCalculation';
import type { FieldKind } from '../fieldKinds';
import type { FieldFeatures, FieldLock, FormField } from '../fields/formField';
import { FIELD_FLAGS } from '../file/fieldType';
import { writeInputFormat } from '../formats/writeInputFormat';

type Feature = keyof FieldFeatures;
export type Changed = ReadonlySet<Feature>;

export const KIND_ENTRIES: Readonly<Record<FieldKind, { FT: string; Ff?: number }>> = {
  text: { FT: 'Tx' },
  checkbox: { FT: 'Btn' },
  radio: { FT: 'Btn', Ff: FIELD_FLAGS.radio },
  button: { FT: 'Btn', Ff: FIELD_FLAGS.pushButton },
  dropdown: { FT: 'Ch', Ff: FIELD_FLAGS.combo },
  listbox: { FT: 'Ch' },
  signature: { FT: 'Sig' },
};

/** Writes what belongs to the field, whatever its widgets are. `state` is that in which its box is on. */
export function writeCommon(doc: PDFDocument, field: PDFDict, record: FormField, changed: Changed, state: string) {
  const has = (...features: readonly Feature[]) => features.some(feature => changed.has(feature));
  if (has('tooltip')) setEntry(field, 'TU', record.tooltip?.trim() ? textString(record.tooltip.trim()) : undefined);
  writeFlags(field, record, changed);
  if (has('maxLength')) setEntry(field, 'MaxLen', Math.round(record.maxLength ?? 0) || undefined);
  if (has('options', 'optionValues')) writeOptions(field, record);
  if (has('defaultValue')) setEntry(field, 'DV', defaultEntry(record, state));
  if (has('lock')) setEntry(field, 'Lock', lockEntry(doc, record.lock));
  writeFieldScripts(doc, field, record, has);
}

const FLAGS = {
  required: 'required',
  readOnly: 'readOnly',
  multiline: 'multiline',
  password: 'password',
  doNotScroll: 'doNotScroll',
  richText: 'richText',
  editable: 'edit',
  multiSelect: 'multiSelect',
} as const satisfies Partial<Record<Feature, keyof typeof FIELD_FLAGS>>;

function writeFlags(field: PDFDict, record: FormField, changed: Changed) {
  const before = asNumber(inheritedAt(field, 'Ff')) ?? 0;
  let flags = before;
  const set = (flag: keyof typeof FIELD_FLAGS, isOn: unknown) => {
    flags = isOn ? flags | FIELD_FLAGS[flag] : flags & ~FIELD_FLAGS[flag];
  };
  for (const [feature, flag] of Object.entries(FLAGS))
    if (changed.has(feature as Feature)) set(flag, record[feature as keyof typeof FLAGS]);
  const { comb, maxLength, multiline, password } = record;
  if (['comb', 'maxLength', 'multiline', 'password'].some(feature => changed.has(feature as Feature)))
    set('comb', comb && maxLength && !multiline && !password);
  if (flags !== before) setEntry(field, 'Ff', flags);
}

/** What was chosen stays so, also where it has another value now, or another label. */
function writeOptions(field: PDFDict, record: FormField) {
  for (const key of record.read ? ['V', 'DV'] : []) {
    const values = oneOrManyAt(field, key).map(value => textString(keptOption(record, asText(value) ?? '')));
    if (values.length) setEntry(field, key, values.length > 1 ? values : values[0]);
  }
  deleteEntries(field, 'I');
  setList(field, 'Opt', optionEntries(record));
}

/** The present value of an option. Some files name it by what it shows. */
function keptOption(record: FormField, chosen: string): string {
  const { read, options = [], optionValues = [] } = record;
  const { options: labels = [], optionValues: values = [] } = read ?? {};
  const before = values.includes(chosen) ? values.indexOf(chosen) : labels.indexOf(chosen);
  const label = labels[before] ?? chosen;
  if (options.includes(label)) return optionValue(record, label);
  const value = values[before] || label;
  if (options.some((label, at) => (optionValues[at] || label) === value)) return value;
  // A list that was translated.
  const renamed = options.length === labels.length ? options[before] : undefined;
  return renamed && !labels.includes(renamed) ? optionValue(record, renamed) : label;
}

function optionEntries({ kind, options = [], optionValues = [] }: FormField): Literal[] {
  // Some programs can only fill in a list box if it has pairs.
  const arePairs = kind === 'listbox' || options.some((label, at) => (optionValues[at] || label) !== label);
  return options.map((label, at) =>
    arePairs ? [textString(optionValues[at] || label), textString(label)] : textString(label),
  );
}

/** What a list answers where it shows this. */
const optionValue = ({ options = [], optionValues = [] }: Pick<FormField, 'options' | 'optionValues'>, label: string) =>
  optionValues[options.indexOf(label)] || label;

function defaultEntry(record: FormField, state: string): Literal {
  const { kind, defaultValue = '' } = record;
  if (!defaultValue) return undefined;
  if (kind === 'checkbox') return state;
  return textString(kind === 'text' ? defaultValue.replaceAll('\n', '\r') : optionValue(record, defaultValue));
}

/** Nothing for a signature that locks no field. The standard wants a reference. */
function lockEntry({ context }: PDFDocument, lock: FieldLock | null | undefined): Literal {
  if (!lock || (lock.action !== 'All' && !lock.fields.length)) return undefined;
  const Fields = lock.action === 'All' ? undefined : lock.fields.map(hexText);
  return context.register(context.obj({ Type: 'SigFieldLock', Action: lock.action, Fields }));
}

/** Of a sum only its format counts, and not what may be typed. */
function writeFieldScripts(
  doc: PDFDocument,
  field: PDFDict,
  record: FormField,
  has: (...features: readonly Feature[]) => boolean,
) {
  const { kind, calculation, format, inputFormat, editable } = record;
  if (has('calculation')) writeFieldCalculation(doc, field, calculation);
  const isTyped = (kind === 'text' || editable) && !(calculation && format);
  if (has('inputFormat')) writeInputFormat(doc, field, isTyped ? inputFormat : null);
  if (calculation && has('format', 'inputFormat') && (format || !inputFormat)) writeSumFormat(doc, field, format);
}
