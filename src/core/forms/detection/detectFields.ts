import { compact } from '../../../shared/compact';
import { intersect, type Rect } from '../../geometry/geometry';
import type { fieldNamer } from '../fields/fieldNames';
import { type FormField, newFieldId } from '../fields/formField';
import { type LabelWord, labelFor } from './labels';
import { labelWords, type TextItem, textPlaces } from './textPlaces';

export interface DetectionPrefs {
  /** Fields of the text say their label. */
  tooltips: boolean;
  /** Where no label stands before a place of the text, it is looked for below and above. */
  labelsAround: boolean;
}

/** Gives each field a name that no other has. */
export type Namer = Pick<ReturnType<typeof fieldNamer>, 'free'>;

export const isCovered = (rect: Rect, others: readonly Rect[]) => others.some(other => intersect(rect, other));

/** The fields that the text of a page asks for. They lie as the text does, and never over what is there. */
export function detectFields(
  items: readonly TextItem[],
  existing: readonly Rect[],
  names: Namer,
  { tooltips, labelsAround }: DetectionPrefs,
): FormField[] {
  const words: readonly LabelWord[] = labelWords(items);
  const occupied = [...existing];
  return textPlaces(items).flatMap(({ isBox, rect, label: onLine }) => {
    if (isCovered(rect, occupied)) return [];
    const around = labelsAround || /^\p{Ll}/u.test(onLine) ? labelFor(rect, words) : '';
    // The label may begin on the line above.
    const isWhole = !isBox && /^\p{Lu}/u.test(around) && around.endsWith(` ${onLine}`);
    const label = isWhole || !onLine ? around : onLine;
    const name = names.free(label || (isBox ? 'Case' : 'Champ'));
    occupied.push(rect);
    return compact({
      id: newFieldId(),
      kind: isBox ? ('checkbox' as const) : ('text' as const),
      name,
      rect,
      tooltip: (tooltips && label) || undefined,
      exportValue: isBox ? 'Oui' : undefined,
    });
  });
}
