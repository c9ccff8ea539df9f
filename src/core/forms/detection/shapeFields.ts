import { compact } from '../../../shared/compact';
import type { Rect } from '../../document/geometry';
import { type FormField, newFieldId } from '../fields/formField';
import { isCovered, type Namer } from './detectFields';
import type { FormShape } from './detectShapes';
import { type LabelWord, labelFor, labelIn, labelRight } from './labels';

/** A shape in points. */
export interface PlacedShape extends Pick<FormShape, 'kind' | 'cells'> {
  rect: Rect;
  /** Where its label is printed, if it is known. */
  label?: Rect | undefined;
}

/** Vertical distance of radio buttons in one row. */
const SAME_ROW = 6;
/** A field that is higher takes several lines. */
const ONE_LINE = 30;

const middleOf = ([, y1, , y2]: Rect) => (y1 + y2) / 2;

/** The fields of what is drawn, named by the words around. First the radio buttons, then the others in their order. */
export function shapeFields(
  shapes: readonly PlacedShape[],
  words: readonly LabelWord[],
  existing: readonly Rect[],
  names: Namer,
): FormField[] {
  const occupied = [...existing];
  const wordBoxes = words.map(({ rect }) => rect);
  const isFree = ({ kind, rect }: PlacedShape) => {
    const isBox = kind === 'radio' || kind === 'checkbox';
    return !isCovered(rect, occupied) && !(isBox && isCovered(rect, wordBoxes));
  };

  const buttons = radioRows(shapes.filter(shape => shape.kind === 'radio' && isFree(shape))).flatMap(row => {
    const group = labelFor((row[0] as PlacedShape).rect, words);
    const name = names.free(group || 'Choix');
    const given = new Set<string>();
    return row.map(({ rect }, index): FormField => {
      const label = labelRight(rect, words);
      const exportValue = label && !given.has(label) ? label : `Choix ${index + 1}`;
      given.add(exportValue);
      occupied.push(rect);
      const tooltip = group ? `${group} : ${exportValue}` : exportValue;
      return { id: newFieldId(), kind: 'radio', name, rect, tooltip, exportValue };
    });
  });

  const others = shapes.flatMap((shape): FormField[] => {
    const { kind, rect, cells, label: printed } = shape;
    if (kind === 'radio' || !isFree(shape)) return [];
    occupied.push(rect);
    const own = (kind === 'checkbox' && labelRight(rect, words)) || (printed && labelIn(printed, words));
    const label = own || labelFor(rect, words);
    const field = { id: newFieldId(), rect, tooltip: label || undefined };
    if (kind === 'checkbox') return [compact({ ...field, kind, name: names.free(label || 'Case') })];
    const isComb = kind === 'comb';
    return [
      compact({
        ...field,
        kind: 'text' as const,
        name: names.free(label || (isComb ? 'Code' : 'Texte')),
        comb: isComb || undefined,
        maxLength: cells,
        multiline: (!isComb && rect[3] - rect[1] > ONE_LINE) || undefined,
      }),
    ];
  });
  return [...buttons, ...others];
}

function radioRows(buttons: readonly PlacedShape[]): PlacedShape[][] {
  const rows: PlacedShape[][] = [];
  for (const button of buttons.toSorted((a, b) => b.rect[1] - a.rect[1] || a.rect[0] - b.rect[0])) {
    const row = rows.find(([first]) => first && Math.abs(middleOf(first.rect) - middleOf(button.rect)) < SAME_ROW);
    if (row) row.push(button);
    else rows.push([button]);
  }
  return rows.map(row => row.sort((a, b) => a.rect[0] - b.rect[0]));
}
