import type { Size } from '../../../core/geometry/geometry';
import { groupSizes, paperName } from '../../../core/geometry/paperSizes';
import { t } from '../../i18n';
import { formatMeasure } from '../../state/viewer/viewAids';

/** Every page of a scanned book can have a size of its own. */
const MOST_SIZES = 6;

/** Of the pages as they are shown: "A4 portrait (210 mm × 297 mm)". */
export function describeSizes(sizes: readonly Size[]): string {
  const groups = groupSizes(sizes);
  const described = groups
    .slice(0, MOST_SIZES)
    .map(({ size, count }) =>
      groups.length > 1 ? `${describe(size)}${t(' : {count} page(s)', { count })}` : describe(size),
    );
  const more = groups.length - described.length;
  return [...described, ...(more ? [t('{n} {n|autre format|autres formats}', { n: more })] : [])].join(t(' ; '));
}

function describe(size: Size) {
  const measures = [size.width, size.height].map(side => formatMeasure(side, 'pt')).join(' × ');
  const paper = paperName(size);
  if (!paper) return measures;
  const name = t(paper);
  return size.width > size.height
    ? t('{name} paysage ({measures})', { name, measures })
    : t('{name} portrait ({measures})', { name, measures });
}
