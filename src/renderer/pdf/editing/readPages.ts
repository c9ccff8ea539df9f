/*
 * Answers questions about pages that are each held as a PDF of their own, from the bytes in a
 * shared map. Questions about the unedited text share one reading of it, while those with edits
 * open the page again and write the edits into that copy. A page's bytes must be in the map before
 * it is asked about, and `forget` takes them out.
 */
import { isLayerStream, type KeepStream } from '../../../core/content/pageContent';
import { openPdf } from '../../../core/pdf/openPdf';
import { restOfPage } from '../../../core/pdf/pageAlone';
import { applyTextEdits } from '../../../core/text/edits/applyTextEdits';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import { textEditBox } from '../../../core/text/edits/textEditBox';
import { zonesOnText } from '../../../core/text/glyphsUnder';
import type { PageText } from '../../../core/text/pageText';
import { readPageText } from '../../../core/text/readPageText';
import { textBlocks } from '../../../core/text/textBlocks';
import type { PageReader } from './pageReader';

/** What the editor itself has added is no text of the page. */
const isOwnText: KeepStream = stream => !isLayerStream(stream);

/** `files` are pages alone, by their names. */
export function createPageReader(files: Map<string, Uint8Array>): PageReader {
  const open = async (page: string) => (await openPdf(files.get(page) as Uint8Array)).getPage(0);
  /** Of the page that was asked about last. */
  let latest: { page: string; text: Promise<PageText> } | undefined;

  function textOf(page: string) {
    // Keeps the promise, not its result, so questions that come during the reading share it.
    // Asking about A, B and A again reads A twice, as only one page is kept.
    if (latest?.page !== page) latest = { page, text: open(page).then(opened => readPageText(opened, isOwnText)) };
    return latest.text;
  }

  async function edit(page: string, edits: readonly TextEdit[]) {
    const edited = await open(page);
    await applyTextEdits(edited.doc, edited, edits);
    // The new fonts become objects only now.
    await edited.doc.flush();
    return edited;
  }

  return {
    blocks: async page => textBlocks(await textOf(page)),
    async zones(page, edits, quads) {
      // Edited text is read from its own copy and never becomes `latest`, which stays the text
      // without edits.
      const text = edits.length ? readPageText(await edit(page, edits), isOwnText) : await textOf(page);
      return zonesOnText(text, quads);
    },
    box: async (page, edit) => textEditBox(await open(page), edit, isOwnText),
    preview: async (page, edits, begun) => restOfPage((await edit(page, edits)).doc, begun),
    forget: async page => void files.delete(page),
  };
}
