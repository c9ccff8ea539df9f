import { placedLooks } from '../../../content/annotationDrawings';
import { PageDrawings } from '../../../content/pageDrawings';
import { newDocument } from '../../../creation/newDocument';
import { setEntries } from '../../../pdf/objects';
import { openPdf } from '../../../pdf/openPdf';
import { uprightFrame } from '../../../pdf/pageBoxes';
import type { PDFPage } from '../../../pdf/pdflib';
import { contentStream } from '../../../pdf/streams/deflate';
import { type Protection, saveProtected } from '../../../protection/saveProtected';
import { fontsIn } from '../../../systemFonts/drawPiece';
import { createFontsFor } from '../../../systemFonts/fontsFor';
import { foreignLetters } from '../../../systemFonts/foreignLetters';
import { letterFonts } from '../../../systemFonts/systemFonts';
import { giveLinksLooks } from '../../giveLinksLooks';
import { summaryTitle } from '../summarizeComments';
import { drawSheet } from './drawSheet';
import { layoutSheets, type SheetOptions, type SummaryPage } from './layoutSheets';

export interface SummaryPdfOptions extends SheetOptions {
  protection?: Protection | undefined;
  /** Called before each sheet is written. */
  onProgress?(done: number, total: number): void;
}

/**
 * Sheets that show pages beside their comments. `flattened` has exactly these pages, with the comments as a part of them;
 * it is absent when there are none.
 */
export async function commentSummaryPdf(
  flattened: Uint8Array | undefined,
  pages: readonly SummaryPage[],
  { protection, onProgress = () => {}, ...options }: SummaryPdfOptions,
): Promise<Uint8Array> {
  const source = flattened && (await openPdf(flattened));
  const shown = source?.getPages() ?? [];
  if (source) giveLinksLooks(source, shown);
  const sheets = layoutSheets(
    pages.map((page, rank) => ({ ...page, ...uprightFrame(shown[rank] as PDFPage) })),
    options,
  );

  const out = await newDocument(summaryTitle(options.title));
  const { context } = out;
  const segments = sheets.flatMap(({ texts }) => texts.flatMap(text => text.segments));
  const fontsFor = await createFontsFor(out, await letterFonts(foreignLetters(segments)));
  const Font = context.register(context.obj({}));
  const fonts = fontsIn(context.obj({ Font }), fontsFor);
  const { arrowColor, arrowOpacity } = options;
  const ExtGState = context.register(context.obj({ Arrows: { CA: arrowOpacity, ca: arrowOpacity } }));
  const drawings = source && new PageDrawings(source, out);

  for (const [index, sheet] of sheets.entries()) {
    onProgress(index, sheets.length);
    const page = sheet.picture && (shown[sheet.picture.rank] as PDFPage);
    const picture = page && (await drawings?.drawUpright(page, placedLooks(page)));
    const content = drawSheet(sheet, picture?.size, arrowColor, fonts);
    setEntries(out.addPage([sheet.width, sheet.height]).node, {
      Contents: context.register(await contentStream(context, content)),
      Resources: { Font, ExtGState, ...(picture && { XObject: { Page: picture.drawing } }) },
    });
  }
  return saveProtected(out, protection);
}
