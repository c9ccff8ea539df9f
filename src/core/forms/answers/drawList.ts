import { boxPath, operator } from '../../content/writeContent';
import type { FieldFacts } from '../formWidget';
import type { AnswerPen } from './answerPen';
import type { FieldFrame } from './fieldFrame';

/** Behind what is chosen: the blue that lists have in most forms. */
const CHOSEN = operator('rg', 0.6, 0.7569, 0.8549);
const USUAL_SIZE = 12;

/** Operators for the rows of a list that doesn't open. Gives the first row too, which moves only to show what is chosen. */
export function drawList(
  { options, value }: Pick<FieldFacts, 'options' | 'value'>,
  first: number,
  { inside, room }: FieldFrame,
  pen: AnswerPen,
) {
  const size = pen.size || USUAL_SIZE;
  const step = pen.heights.line * size;
  const isChosen = options.map(option =>
    Array.isArray(value) ? value.includes(option.value) : option.value === value,
  );
  const chosen = isChosen.indexOf(true);
  const rows = Math.max(Math.floor((inside[3] - inside[1]) / step), 1);
  const top = chosen < 0 || (chosen >= first && chosen < first + rows) ? first : Math.max(chosen - rows + 1, 0);
  const shown = options.slice(top, top + rows + 1);
  const bottomOf = (row: number) => inside[3] - (row + 1) * step;
  const marks = shown.flatMap((_, row) =>
    isChosen[top + row] ? [boxPath([inside[0], bottomOf(row), inside[2], bottomOf(row) + step])] : [],
  );
  const content = [
    ...[boxPath(inside), 'W n'],
    ...(marks.length ? [CHOSEN, ...marks, 'f'] : []),
    ...['BT', pen.color, operator('Td', room[0], inside[3] + pen.heights.descent * size)],
    ...shown.flatMap(({ label }) => [operator('Td', 0, -step), ...pen.show(label, size)]),
    'ET',
  ];
  return { content, top };
}
