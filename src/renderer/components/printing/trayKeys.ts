import { paperKey } from '../../../core/printing/paperKey';
import type { PrintArea } from '../../../core/printing/printLayout';
import { sheetSize } from '../../../core/printing/sheetFormats';
import type { PrintChoice } from './printChoice';

type SizeOf = (page: number, area?: PrintArea) => readonly [width: number, height: number] | undefined;

/** The sizes of sheet that a print takes, each once and in the order of the pages. */
export function trayKeys({ pages, area, imposition, poster, scaling, ...paper }: PrintChoice, sizeOf: SizeOf) {
  if (imposition || poster || scaling !== 'actual')
    return [paperKey(...sheetSize(paper.sheet ?? 'A4', paper.customSize))];
  const keys = pages.flatMap(page => {
    const size = sizeOf(page, area);
    return size ? paperKey(...size) : [];
  });
  return [...new Set(keys)];
}
