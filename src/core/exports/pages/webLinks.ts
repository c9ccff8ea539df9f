import { isSafeUrl } from '../../document/addresses';
import { transformRect } from '../../geometry/geometry';
import { annotations } from '../../pdf/annotations';
import { dictAt, nameAt, objectAt, textAt } from '../../pdf/objects';
import { rectOf } from '../../pdf/pageBoxes';
import type { PDFPage } from '../../pdf/pdflib';
import type { WebLink } from './exportPage';
import type { UprightPage } from './uprightPage';

export const webLinks = (page: PDFPage, { matrix }: UprightPage): WebLink[] =>
  annotations(page).flatMap(({ dict }) => {
    if (nameAt(dict, 'Subtype') !== 'Link') return [];
    const [url, rect] = [textAt(dictAt(dict, 'A'), 'URI'), rectOf(objectAt(dict, 'Rect'))];
    return url && rect && isSafeUrl(url) ? [{ rect: transformRect(matrix, rect), url }] : [];
  });
