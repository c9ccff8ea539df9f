// A box is on in a state of its own, which names its pictures and says what its field answers then.
import { asDict, asName, asText, inheritedAt, itemsAt, setEntry } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import { decodeNameText, textString } from '../../pdf/textString';
import { onState, renameState } from '../file/boxes';

/** The one in which a box answers this. */
export function stateFor(answer = ''): string {
  const state = latin1(new TextEncoder().encode(answer.trim())) || 'Yes';
  // In that one no box is on.
  return state === 'Off' ? 'Off_' : state;
}

export const kidsOf = (field: PDFDict): PDFDict[] =>
  itemsAt(field, 'Kids').flatMap(kid => asDict(field.context.lookup(kid)) ?? []);

/** What the boxes of a field answer. */
export function answersOf(field: PDFDict): Set<string> {
  const boxes = kidsOf(field);
  const states = (boxes.length ? boxes : [field]).flatMap(box => onState(box) ?? []);
  const words = itemsAt(field, 'Opt').flatMap(item => asText(field.context.lookup(item)) ?? []);
  return new Set([...states.map(decodeNameText), ...words]);
}

/** The answer itself, or the first after it that no other box has: two of one answer would be on together. */
export function freeAnswer(taken: ReadonlySet<string>, wanted: string): string {
  let answer = wanted;
  for (let number = 2; taken.has(answer); number++) answer = `${wanted}_${number}`;
  return answer;
}

/** A box of the file answers something else. */
export function changeAnswer(field: PDFDict, box: PDFDict, answer: string) {
  const words = itemsAt(field, 'Opt');
  const rank = box === field ? 0 : kidsOf(field).indexOf(box);
  if (words[rank]) return setEntry(field, 'Opt', words.with(rank, textString(answer)));
  const [before, after] = [onState(box) ?? 'Yes', stateFor(answer)];
  if (before === after) return;
  renameState(box, before, after);
  const isShared = kidsOf(field).some(other => other !== box && onState(other) === before);
  for (const key of ['V', 'DV'])
    if (!isShared && asName(inheritedAt(field, key)) === before) setEntry(field, key, after);
}

/** Ticks the boxes that the field's answer names, and no other. */
export function showChoice(field: PDFDict) {
  const boxes = kidsOf(field);
  const answer = asName(inheritedAt(field, 'V'));
  for (const box of boxes.length ? boxes : [field]) {
    const state = onState(box);
    if (state) setEntry(box, 'AS', state === answer ? state : 'Off');
  }
}
