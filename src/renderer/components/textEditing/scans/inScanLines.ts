/*
 * Keeps corrected text of a scan inside the lines that the picture has room for. The edit's
 * family, weight and slant become a measuring font, the page's other blocks tell how far the text
 * may grow downwards, and wrapScan turns both into new text and a new caret.
 */
import { cssFamily } from '../../../../core/addedObjects/cssFamily';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import { isScanEdit } from '../../../../core/text/scans/erasedAreas';
import { linesBelow, wrapScan } from '../../../../core/text/scans/wrapScan';
import { documentState } from '../../../state/document/document';
import { readingOf, scannedBlocks, scannedPages } from '../../../state/ocr/scannedPages';
import type { AppWindow } from '../../../window/appWindow';
import { measured } from '../../kit/typedBox/measured';

/** In pixels: large enough for exact widths. */
const MEASURED_SIZE = 100;

/** On a scan, the words that no longer fit in their line go to the next one, and the caret with them. */
export function inScanLines(app: Pick<AppWindow, 'get'>, pageId: string, edit: TextEdit, caret = 0) {
  if (!isScanEdit(edit)) return { edit, caret };
  const { scan, id, original } = edit;
  const face = {
    fontFamily: cssFamily(scan.family),
    fontSize: `${MEASURED_SIZE}px`,
    fontWeight: scan.bold ? '700' : '400',
    fontStyle: scan.italic ? 'italic' : 'normal',
  };
  const page = app.get(documentState).pages.find(page => page.id === pageId);
  const blocks = page ? scannedBlocks(page, readingOf(app.get(scannedPages), page), []) : [];
  // The block under the edit itself, found by its key, must not count as an obstacle below its own
  // lines.
  const others = blocks.filter(({ block }) => block.key !== id).map(({ scan }) => scan);
  // The limit is the lines it had plus the free ones below: two recognised lines and room for one
  // more give 3.
  const wrapped = wrapScan(edit, text => measured(text, face)?.width ?? 0, {
    caret,
    mostLines: original.split('\n').length + linesBelow(scan, others),
  });
  return { edit: { ...edit, text: wrapped.text }, caret: wrapped.caret };
}
