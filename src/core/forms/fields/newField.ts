import { compact, unlessEmpty } from '../../../shared/compact';
import type { Point, Rect } from '../../geometry/geometry';
import { rectFromVisualBox } from '../../geometry/viewGeometry';
import { t } from '../../i18n';
import { type FieldKind, isListKind } from '../fieldKinds';
import { type FormField, newFieldId } from './formField';

/** In points, as it is seen. */
const SIZES: Readonly<Record<FieldKind, readonly [width: number, height: number]>> = {
  text: [180, 20],
  checkbox: [14, 14],
  radio: [14, 14],
  dropdown: [120, 20],
  listbox: [140, 60],
  signature: [180, 60],
  button: [110, 24],
};

/** Of a new field, whose upper left corner is there on a page that is seen turned so. */
export const defaultFieldBox = (kind: FieldKind, corner: Point, rotation = 0): Rect =>
  rectFromVisualBox(corner, ...SIZES[kind], rotation);

/** How a field is turned, to read upright on a page that is seen turned so. */
export const turnFor = (rotation: number): Pick<FormField, 'turn'> =>
  compact({ turn: (rotation || undefined) as FormField['turn'] });

export const numberedChoice = (n: number) => t('Choix {n}', { n });

/** The first value that no other radio button of its group has. */
export function freeValue(wanted: string, taken: Iterable<string>, numbered: (number: number) => string) {
  const others = new Set(taken);
  let value = wanted;
  for (let number = 1; others.has(value); number++) value = numbered(number);
  return value;
}

interface Drawn {
  kind: FieldKind;
  name: string;
  rect: Rect;
  /** Of its page, as it is seen. */
  rotation: number;
  /** What the other buttons of a group answer. */
  values?: Iterable<string>;
}

export const newField = ({ kind, name, rect, rotation, values = [] }: Drawn): FormField =>
  compact({
    id: newFieldId(),
    kind,
    name,
    rect,
    ...turnFor(rotation),
    options: unlessEmpty(isListKind(kind) ? [numberedChoice(1), numberedChoice(2)] : []),
    exportValue: kind === 'radio' ? freeValue(numberedChoice(1), values, numberedChoice) : undefined,
    label: kind === 'button' ? t('Envoyer') : undefined,
  });
