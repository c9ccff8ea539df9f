import type { Rect } from '../../../../core/geometry/geometry';
import type { PDFPage } from '../../../../core/pdf/pdflib';
import { fontsTellLetters } from '../../../../core/pdfFonts/tellsLetters';
import type { PageText } from '../../../../core/text/pageText';
import { salvageWholeText } from '../../../../core/text/readPageText';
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

/** The same where recognised words stay unseen over a picture of others: they can't be edited either. */
export function notePicturedText(source: Pick<ExportSource, 'lostText'>, index: number, page: PDFPage) {
  if (fontsTellLetters(page)) return;
  const text = salvageWholeText(page);
  noteLostText(source, index, page, { ...text, allRuns: text.runs });
}
