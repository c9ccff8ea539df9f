import { paperKey } from '../../../core/printing/paperKey';
import { sheetSize } from '../../../core/printing/sheetFormats';
import type { PrintChoice } from './printChoice';

type SizeOf = (page: number) => readonly [width: number, height: number] | undefined;

/** The sizes of sheet that a print takes, each once and in the order of the pages. */
export function trayKeys({ pages, area, imposition, poster, scaling, ...paper }: PrintChoice, sizeOf: SizeOf) {
  if (imposition || poster || scaling !== 'actual')
    return [paperKey(...sheetSize(paper.sheet ?? 'A4', paper.customSize))];
  const sizes = pages.flatMap(page => {
    const size = sizeOf(page);
    return size ? [size] : [];
  });
  return [
    ...new Set(
      sizes.map(([width, height]) => {
        const [left, bottom, right, top] = area?.rect ?? [0, 0, 1, 1];
        const isShare = area?.kind !== 'rect';
        return paperKey((right - left) * (isShare ? width : 1), (top - bottom) * (isShare ? height : 1));
      }),
    ),
  ];
}
