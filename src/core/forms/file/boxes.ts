import { asList, asText, dictAt, entriesOf, inheritedAt, itemsAt, nameAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { fieldType } from './fieldType';
import type { FieldOfForm } from './formFields';

/** The state of a box that is on. Its appearances are named by its states. */
function onState(widget: PDFDict): string {
  const appearances = dictAt(widget, 'AP');
  const states = [dictAt(appearances, 'N'), dictAt(appearances, 'D')].flatMap(looks => entriesOf(looks));
  const present = nameAt(widget, 'AS');
  return states.find(([name]) => name !== 'Off')?.[0] ?? (present && present !== 'Off' ? present : 'Yes');
}

export interface Box {
  widget: PDFDict;
  state: string;
  /** What the field answers while it is on. */
  answer: string;
}

/**
 * The boxes of a field, if it is ticked. Where states are only numbers, /Opt has the words for them, in the order of /Kids;
 * unless two that differ have one word.
 */
export function boxesOf({ dict, widgets }: FieldOfForm): Box[] {
  if (!['checkbox', 'radio'].includes(fieldType(dict))) return [];
  const words = asList(inheritedAt(dict, 'Opt'))?.map(asText) ?? [];
  const kids = itemsAt(dict, 'Kids');
  const boxes = widgets.map(({ ref, dict: widget }) => {
    const state = onState(widget);
    return { widget, state, answer: words[kids.length ? kids.indexOf(ref) : 0] ?? state };
  });
  const count = (select: (box: Box) => string) => new Set(boxes.map(select)).size;
  const isClear = count(({ state }) => state) === count(({ answer }) => answer);
  return isClear ? boxes : boxes.map(box => ({ ...box, answer: box.state }));
}
