import { joinBytes } from '../../../shared/joinBytes';
import { pruneResources } from '../../content/resources';
import { formatNumber } from '../../content/writeContent';
import type { Point, Rect } from '../../geometry/geometry';
import { t } from '../../i18n';
import type { EditPictures } from '../../pageObjects/applyObjectEdits';
import { type ContentEdits, editsContent } from '../../pageObjects/contentEdits';
import { editContent } from '../../pageObjects/editContent';
import { setEntry } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { pageAsFile } from '../../pdf/pageAlone';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import { savePdf } from '../../pdf/savePdf';
import { latin1Bytes } from '../../pdf/strings';
import { contentWithout } from '../../redaction/contentWithout';
import { stripLayer } from '../../redaction/ownLayer';
import { redactedAreas } from '../../redaction/redactedAreas';
import { redactedLetters } from '../../redaction/redactedLetters';
import { isTagged } from '../../structure/mergeStructure';
import { TAGS_LEFT_KEY } from '../../structure/ownKeys';
import { salvagePageText } from '../../text/readPageText';
import { setPageContent } from '../../text/rewriting/rewriteContent';

/** What a new page takes of another one: all that isn't in these zones. */
export interface PagePart {
  without: readonly Rect[];
  /** Only what is here, moved by so much. */
  moved?: { area: Rect; by: Point };
}

/**
 * A file with one page of these parts of another, with its edits, as they are drawn there. What lies in the zones is
 * nowhere in it, be it seen or not. Fails where that can't be made sure of.
 */
export async function partsOfPage(
  doc: PDFDocument,
  pageIndex: number,
  edits: ContentEdits,
  parts: readonly PagePart[],
  pictures?: EditPictures,
) {
  const alone = await openPdf(await pageAsFile(doc, doc.getPage(pageIndex)));
  const page = alone.getPage(0);
  stripLayer(page);
  if (editsContent(edits)) {
    await editContent(page, edits, { pictures });
    await alone.flush();
  }
  const contents: Uint8Array[] = [];
  for (const part of parts) contents.push(await contentOf(page, part));
  await setPageContent(page, joinBytes(contents), 0);
  pruneResources([page]);
  if (isTagged(doc) && parts.some(({ moved }) => moved)) setEntry(page.node, TAGS_LEFT_KEY, true);
  return savePdf(alone);
}

async function contentOf(page: PDFPage, { without, moved }: PagePart) {
  const text = salvagePageText(page);
  const zones = redactedAreas(page, without);
  const rewritten =
    !text.doubts.size &&
    (await contentWithout(redactedLetters(text, page, zones), { page, text, zones, cuts: 'nothing' }));
  if (!rewritten) throw new Error(t('Cette page ne peut pas être reprise sur une autre.'));
  const { content, depth } = rewritten;
  const start = moved ? `1 0 0 1 ${moved.by.map(formatNumber).join(' ')} cm ${clipTo(moved.area)}` : '';
  return joinBytes([latin1Bytes(`q ${start}\n`), content, latin1Bytes(`\n${'Q\n'.repeat(depth + 1)}`)]);
}

const clipTo = ([x1, y1, x2, y2]: Rect) => `${[x1, y1, x2 - x1, y2 - y1].map(formatNumber).join(' ')} re W n`;
