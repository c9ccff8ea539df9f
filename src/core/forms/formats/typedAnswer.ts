import type { InputFormat } from './fieldFormats';
import { separatorsOf } from './separators';

/** 0.07 is 7 hundredths, where 0.07 * 100 is a little more. */
export const movePoint = (number: string, places: number) => String(Number(`${number}e${places}`));

/**
 * What the box of a field holds while its answer is typed: "1250,5" for "1250.5" in a field that writes commas.
 * `checkInput` gives the answer back.
 */
export function typedAnswer(answer: string, format: InputFormat | null | undefined): string {
  if ((format?.kind !== 'number' && format?.kind !== 'percent') || !/^-?\d+(?:\.\d+)?$/.test(answer)) return answer;
  const [, point] = separatorsOf(format.kind === 'number' ? format.format : format);
  const isShare = format.kind === 'percent';
  const text = (isShare ? movePoint(answer, 2) : answer).replace('.', point);
  return isShare ? `${text} %` : text;
}
