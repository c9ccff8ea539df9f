import { compact } from '../../../shared/compact';
import type { Rect } from '../../geometry/geometry';
import { isBoxKind } from '../fieldKinds';
import { type FormField, newFieldId } from '../fields/formField';
import { isCovered, type Namer } from './detectFields';
import type { FormShape } from './detectShapes';
import { type LabelWord, labelFor, labelIn, labelRight } from './labels';

/** A shape in points. */
export interface PlacedShape extends Pick<FormShape, 'kind' | 'cells' | 'isLabelled'> {
  rect: Rect;
  /** Where its label is printed, if it is known. */
  labels?: readonly Rect[] | undefined;
}

/** Vertical distance of radio buttons in one row. */
const SAME_ROW = 6;
/** Height of a printed line. */
const PRINTED = 12;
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
  // A recognition reads the box itself as a letter or a sign.
  const wordBoxes = words.flatMap(({ text, rect }) => (/[\p{L}\p{N}].*[\p{L}\p{N}]/u.test(text) ? [rect] : []));
  const isFree = ({ kind, rect }: PlacedShape) =>
    !isCovered(rect, occupied) && !(isBoxKind(kind) && isCovered(rect, wordBoxes));

  const boxes = shapes.filter(({ kind }) => isBoxKind(kind)).map(({ rect }) => rect);
  const nextBox = (rect: Rect) =>
    Math.min(
      ...boxes.flatMap(other =>
        other[0] >= rect[2] && Math.abs(middleOf(other) - middleOf(rect)) < SAME_ROW ? other[0] : [],
      ),
    );
  const wordsUpTo = (right: number) => words.filter(({ rect }) => rect[0] < right);

  const buttons = radioRows(shapes.filter(shape => shape.kind === 'radio' && isFree(shape))).flatMap(row => {
    const group = labelFor((row[0] as PlacedShape).rect, words);
    const name = names.free(group || 'Choix');
    const given = new Set<string>();
    return row.map(({ rect }, index): FormField => {
      const label = labelRight(rect, wordsUpTo(nextBox(rect)));
      const exportValue = label && !given.has(label) ? label : `Choix ${index + 1}`;
      given.add(exportValue);
      occupied.push(rect);
      // All buttons of a group have one tooltip.
      return compact({
        id: newFieldId(),
        kind: 'radio' as const,
        name,
        rect,
        tooltip: group || undefined,
        exportValue,
      });
    });
  });

  const others = shapes.flatMap((shape): FormField[] => {
    const { kind, rect, cells, labels = [] } = shape;
    if (kind === 'radio' || !isFree(shape)) return [];
    occupied.push(rect);
    const heads = labels
      .map(printed => labelIn(printed, words))
      .join(' ')
      .trim();
    const own = heads || (kind === 'checkbox' && labelRight(rect, wordsUpTo(nextBox(rect))));
    const [x1, y1, x2, y2] = rect;
    // One writes larger than the words that stand before the line.
    const besideWords: Rect = kind === 'line' ? [x1, y1, x2, Math.min(y2, y1 + PRINTED)] : rect;
    const label = own || labelFor(besideWords, words);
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
