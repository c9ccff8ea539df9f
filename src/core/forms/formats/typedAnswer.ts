import type { InputFormat } from './fieldFormats';
import { movePoint } from './formatNumber';
import { separatorsOf } from './separators';
import { shownAnswer } from './shownAnswer';

/**
 * What the box of a field holds while it has the focus: "1250,5" for "1250.5" in a field that writes commas. `checkInput`
 * gives the answer back.
 */
export function typedAnswer(answer: string, format: InputFormat | null | undefined): string {
  if (format?.kind !== 'number' && format?.kind !== 'percent') return shownAnswer(answer, format).text;
  if (!/^-?\d+(?:\.\d+)?$/.test(answer)) return answer;
  const [, point] = separatorsOf(format.kind === 'number' ? format.format : format);
  return format.kind === 'number'
    ? answer.replace('.', point)
    : `${String(movePoint(Number(answer), 2)).replace('.', point)} %`;
}
