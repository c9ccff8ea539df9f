import type { Rect } from '../../../../core/geometry/geometry';
import type { PDFPage } from '../../../../core/pdf/pdflib';
import type { PageText } from '../../../../core/text/pageText';
import { unreadAreas } from '../../../../core/text/unreadableWords';
import type { ExportSource } from '../exportSource';

/** To be called for each page whose text is exported. */
export function noteLostText(
  { lostText }: Pick<ExportSource, 'lostText'>,
  index: number,
  page: PDFPage,
  text?: PageText,
): readonly Rect[] {
  const areas = unreadAreas(page, text);
  if (areas.length)
    lostText.set(
      index,
      areas.map(rect => ({ rect })),
    );
  return areas;
}
