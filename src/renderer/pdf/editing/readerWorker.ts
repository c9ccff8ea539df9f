// Reads the pages that are being edited, and makes their previews.
import { isLayerStream, type KeepStream } from '../../../core/content/pageContent';
import { openPdf } from '../../../core/pdf/openPdf';
import { restOfPage } from '../../../core/pdf/pageAlone';
import { applyTextEdits } from '../../../core/text/edits/applyTextEdits';
import { textEditBox } from '../../../core/text/edits/textEditBox';
import { zonesOnText } from '../../../core/text/glyphsUnder';
import type { PageText } from '../../../core/text/pageText';
import { readPageText } from '../../../core/text/readPageText';
import { textBlocks } from '../../../core/text/textBlocks';
import { plugFonts, takeReply } from '../askPage';
import { takePiece } from '../filePieces';
import { createAnswerer } from '../workerCalls';
import type { PageReader, ToReader } from './pageReader';

const files = new Map<string, Uint8Array>();

/** What the editor itself has added is no text of the page. */
const isOwnText: KeepStream = stream => !isLayerStream(stream);

const open = async (page: string) => (await openPdf(files.get(page) as Uint8Array)).getPage(0);

/** Of the page that was asked about last. */
let latest: { page: string; text: Promise<PageText> } | undefined;

function textOf(page: string) {
  if (latest?.page !== page) latest = { page, text: open(page).then(opened => readPageText(opened, isOwnText)) };
  return latest.text;
}

const answer = createAnswerer<PageReader>(
  {
    blocks: async page => textBlocks(await textOf(page)),
    zones: async (page, quads) => zonesOnText(await textOf(page), quads),
    box: async (page, edit) => textEditBox(await open(page), edit, isOwnText),
    async preview(page, edits, begun) {
      const edited = await open(page);
      await applyTextEdits(edited.doc, edited, edits);
      return restOfPage(edited.doc, begun);
    },
    forget: async page => void files.delete(page),
  },
  (reply, transfer) => postMessage(reply, { transfer }),
);

plugFonts();

addEventListener('message', ({ data }: MessageEvent<ToReader>) => {
  if (data.type === 'piece') takePiece(files, data);
  else if (data.type === 'reply') takeReply(data);
  else void answer(data);
});
