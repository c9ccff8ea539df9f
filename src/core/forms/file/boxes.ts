import { asText, dictAt, entriesOf, entryAt, holderOf, itemsAt, nameAt, setEntry } from '../../pdf/objects';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';
import { decodeNameText } from '../../pdf/textString';
import { fieldType, isBox } from './fieldType';
import { type FieldOfForm, fieldOf, type WidgetOfField } from './formFields';

export interface Box {
  widget: PDFDict;
  state: string;
  /** What the field answers while it is on. */
  answer: string;
  /** What it answers to others, where two boxes that differ have one word for it. */
  word?: string;
}

/** The state of a box that is on. Its appearances are named by its states. */
export function onState(widget: PDFDict): string | undefined {
  const appearances = dictAt(widget, 'AP');
  const looks = [dictAt(appearances, 'N'), dictAt(appearances, 'D')].flatMap(entriesOf);
  const states = looks.flatMap(([name]) => (name === 'Off' ? [] : name));
  const present = nameAt(widget, 'AS');
  const isOn = present !== undefined && present !== 'Off';
  return isOn && (states.includes(present) || !states.length) ? present : states[0];
}

/** Where states are only numbers, /Opt has the words for them, in the order of /Kids or else of the pages. */
function wordsOfBoxes(widgets: readonly WidgetOfField[]) {
  const fields = new Map<PDFDict, { words: readonly PDFObject[]; ranks: ReadonlyMap<PDFObject, number> }>();
  return ({ ref, dict }: WidgetOfField): string | undefined => {
    const field = fieldOf(dict);
    let known = fields.get(field);
    if (!known) {
      const kids = itemsAt(field, 'Kids');
      const own = kids.length ? kids : widgets.flatMap(widget => (fieldOf(widget.dict) === field ? widget.ref : []));
      // Of a box that is listed twice, the first place counts.
      const ranks = new Map(own.map((kid, rank) => [kid, rank] as const).reverse());
      known = { words: itemsAt(holderOf(field, 'Opt'), 'Opt'), ranks };
      fields.set(field, known);
    }
    const { words, ranks } = known;
    return asText(field.context.lookup(words[ranks.get(ref) ?? -1])) || undefined;
  };
}

/** The boxes of a field, if it is ticked. */
export function boxesOf({ dict, widgets }: FieldOfForm): Box[] {
  if (!isBox(dict)) return [];
  const isRadio = fieldType(dict) === 'radio' && widgets.length > 1;
  const wordFor = wordsOfBoxes(widgets);
  const boxes = widgets.map((widget, index) => {
    // Without any appearance, only their order tells radio buttons apart.
    const state = onState(widget.dict) ?? (isRadio ? String(index) : 'Yes');
    return { widget: widget.dict, state, answer: wordFor(widget) ?? decodeNameText(state) };
  });
  const states = new Map(boxes.map(({ answer, state }) => [answer, state]));
  if (boxes.every(({ answer, state }) => states.get(answer) === state)) return boxes;
  return boxes.map(({ answer, ...box }) => ({ ...box, answer: decodeNameText(box.state), word: answer }));
}

/** The pictures of a box are named anew, and it stays on if it was. Files share their dictionaries. */
export function renameState(box: PDFDict, before: string, after: string) {
  const looks = dictAt(box, 'AP')?.clone(box.context);
  if (!looks || before === after) return;
  for (const key of ['N', 'D', 'R']) {
    const states = dictAt(looks, key)?.clone(box.context);
    if (!states || !entryAt(states, before)) continue;
    setEntry(states, after, entryAt(states, before));
    setEntry(states, before, undefined);
    setEntry(looks, key, states);
  }
  setEntry(box, 'AP', looks);
  if (nameAt(box, 'AS') === before) setEntry(box, 'AS', after);
}

/**
 * Other programs take a state "2" for the third word in /Opt. So once boxes have left their field, the others are counted
 * anew. `ranks` are those that they had.
 */
export function countBoxes(field: PDFDict, boxes: readonly PDFDict[], ranks: readonly number[]) {
  if (!boxes.every((box, at) => onState(box) === String(ranks[at]))) return;
  for (const [at, box] of boxes.entries()) renameState(box, String(ranks[at]), String(at));
  for (const key of ['V', 'DV']) {
    const chosen = nameAt(field, key);
    if (!chosen || chosen === 'Off') continue;
    const at = ranks.findIndex(rank => String(rank) === chosen);
    setEntry(field, key, at < 0 ? 'Off' : String(at));
  }
}
