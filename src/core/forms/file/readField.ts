import {
  asList,
  asName,
  asNumber,
  asText,
  dictAt,
  holderOf,
  inheritedAt,
  nameAt,
  numbersAt,
  objectAt,
  textAt,
} from '../../pdf/objects';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';
import { longText } from '../../pdf/streams/streamBytes';
import { decodeNameText } from '../../pdf/textString';
import type { InputFormat } from '../formats/fieldFormats';
import { parseFormatScripts } from '../formats/parseFormatScripts';
import { type DataKind, type FormValue, isSameAnswer } from '../formValue';
import type { FieldFacts } from '../formWidget';
import type { Box } from './boxes';
import { actionScript } from './fieldScripts';
import { fieldFlags, fieldType } from './fieldType';
import { type FieldOfForm, holdersOf } from './formFields';

const optionsRead = new WeakMap<PDFObject, FieldFacts['options']>();

/** Of a list. Thousands of fields may share all countries of the world, or more. */
export function optionsOf(field: PDFDict): FieldFacts['options'] {
  const list = inheritedAt(field, 'Opt');
  if (!list) return [];
  const known = optionsRead.get(list);
  if (known) return known;
  const options = (asList(list) ?? []).flatMap(option => {
    const [value, label = value] = (asList(option) ?? [option]).map(asText);
    return value === undefined || label === undefined ? [] : [{ value, label }];
  });
  optionsRead.set(list, options);
  return options;
}

/** No form has a comb of more cells, and to draw millions would take all memory. */
const MOST_CELLS = 1000;

function dataKind(type: FieldFacts['type'], multiSelect: boolean, boxes: readonly Box[]): DataKind | undefined {
  if (type === 'choice') return multiSelect ? 'multichoice' : 'choice';
  if (type === 'checkbox') return new Set(boxes.map(({ state }) => state)).size > 1 ? 'radio' : 'checkbox';
  return type === 'text' || type === 'radio' ? type : undefined;
}

const boxOption = ({ answer, state, word }: Box) => ({ value: answer, label: state, ...(word && { word }) });

/** `ownAlignment` is that of the form, for fields that have none. */
export function readFacts(field: FieldOfForm, boxes: readonly Box[], ownAlignment = 0): FieldFacts {
  const { name, dict } = field;
  const has = fieldFlags(dict);
  const type = fieldType(dict);
  const options = type === 'choice' ? optionsOf(dict) : boxes.map(boxOption);
  const password = type === 'text' && has('password');
  const multiSelect = type === 'choice' && has('multiSelect');
  const kind = dataKind(type, multiSelect, boxes);
  const maxLen = type === 'text' ? Math.max(asNumber(inheritedAt(dict, 'MaxLen')) ?? 0, 0) : 0;

  function answer(key: 'V' | 'DV'): FormValue {
    const holder = inheritedAt(dict, key);
    if (kind === 'checkbox' || kind === 'radio') {
      const held = Array.from(holdersOf(field), holder => inheritedAt(holder, key));
      const states = held.some(Boolean) || key === 'DV' ? held : boxes.map(({ widget }) => objectAt(widget, 'AS'));
      const state = states.map(state => asName(state) ?? asText(state)).find(state => state && state !== 'Off');
      if (kind === 'checkbox') return state !== undefined;
      const meant = boxes.filter(box => box.state === state);
      // Boxes of one state may have words of their own.
      const box = (key === 'V' && meant.find(({ widget }) => nameAt(widget, 'AS') === state)) || meant[0];
      return box?.answer ?? decodeNameText(state ?? '');
    }
    if (kind === 'choice' || kind === 'multichoice') {
      const chosen = (asList(holder) ?? [holder]).flatMap(item => longText(item) ?? []);
      // Some files name an option by what it shows.
      const values = chosen.map(
        text =>
          (options.find(({ value }) => value === text) ?? options.find(({ label }) => label === text))?.value ?? text,
      );
      return kind === 'multichoice' ? values.filter(Boolean) : (values[0] ?? '');
    }
    return password || !kind ? '' : (longText(holder) ?? '').replace(/\r\n?/g, '\n');
  }

  return {
    name,
    type,
    value: answer('V'),
    defaultValue: answer('DV'),
    options,
    multiline: type === 'text' && has('multiline'),
    multiSelect,
    readOnly: has('readOnly'),
    required: has('required'),
    password,
    comb: has('comb') && maxLen > 0 && maxLen <= MOST_CELLS,
    combo: type === 'choice' && has('combo'),
    editable: type === 'choice' && has('combo') && has('edit'),
    maxLen,
    tooltip: textAt(dict, 'TU') || (type === 'button' && textAt(dictAt(dict, 'MK'), 'CA')) || '',
    align: alignOf(dict, ownAlignment),
    // Before the others, these would cost each of thousands of fields some kilobytes.
    ...(kind && { kind }),
    ...(type === 'signature' && inheritedAt(dict, 'V') && { signed: true }),
    ...formatOf(dict),
  };
}

/** What is chosen in a list may be stored by its ranks as well, which some programs forget to change. */
export function hasOldRanks(field: PDFDict, { options, value }: Pick<FieldFacts, 'options' | 'value'>): boolean {
  const ranks = numbersAt(holderOf(field, 'I'), 'I') ?? [];
  const chosen = ranks.flatMap(rank => options[rank ?? -1]?.value ?? []);
  return ranks.length > 0 && !isSameAnswer(chosen, [value].flat().map(String));
}

/** A ground, a frame or a caption: readers draw these where the file brings no picture. */
export const hasFace = (widget: PDFDict) => ['BG', 'BC', 'CA'].some(key => objectAt(dictAt(widget, 'MK'), key));

export function alignOf(field: PDFDict, ownAlignment: number): FieldFacts['align'] {
  const quadding = asNumber(inheritedAt(field, 'Q')) ?? ownAlignment;
  return quadding === 1 ? 'center' : quadding === 2 ? 'right' : 'left';
}

function formatOf(field: PDFDict): { inputFormat?: InputFormat; customScripts: boolean } {
  if (!dictAt(field, 'AA')) return { customScripts: false };
  const scripts = [actionScript(field, 'K'), actionScript(field, 'F'), actionScript(field, 'V')] as const;
  const inputFormat = parseFormatScripts(...scripts);
  return { ...(inputFormat && { inputFormat }), customScripts: !inputFormat && scripts.some(Boolean) };
}
