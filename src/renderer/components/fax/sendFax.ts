import type { CoverPageInfo } from '../../../core/fax/coverPage';
import { joinTiff, type TiffOptions } from '../../../core/images/tiff/encodeTiff';
import { collect } from '../../../shared/collect';
import { t } from '../../i18n';
import { inCreationWorker } from '../../pdf/creation/inCreationWorker';
import { drawTiffPages } from '../../pdf/printing/drawSheets';
import { baseName, documentState, documentTitle } from '../../state/document/document';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { joinLosses, leftOut } from '../files/saving/leftOut';
import { saveCopy } from '../files/saving/saveCopy';
import { agreesToTraces } from '../files/sending/agreesToTraces';
import { isUnanswered, messageFile } from '../files/sending/messageFile';
import { openMessage } from '../files/sending/openMessage';
import type { DialogWork } from '../kit/dialogs/useDialogWork';
import { printBytes } from '../printing/printBytes';
import type { FaxChoice } from './FaxDialog';

const DPI = 200;

interface FaxFile {
  bytes: Uint8Array;
  /** With its cover. */
  pageCount: number;
  /** What is to be known of it, or empty. */
  lacks: string;
}

/** Opens a message to the addresses that the fax service has for these numbers. The dialog stays until the file is made. */
export async function sendFax(app: AppWindow, choice: FaxChoice, work: Pick<DialogWork, 'start'>) {
  const { tiff } = choice;
  let file: FaxFile | null = null;
  const isReady = await work.start(async inner => {
    file = await (tiff ? tiffFile(inner, choice) : pdfFile(inner, choice));
    return !!file;
  });
  if (isReady && file) await sendFile(app, choice, file);
}

async function sendFile(app: AppWindow, { recipients, cover, subject, tiff }: FaxChoice, file: FaxFile) {
  const { bytes, pageCount, lacks } = file;
  const body = [cover?.message, t('Fax : {pages} page(s).', { pages: pageCount })].filter(Boolean).join('\r\n\r\n');
  const to = recipients.map(({ name, number, address }) => ({ name: name || number, address }));
  await openMessage(app, {
    send: mail => mail.send(app.get(documentTitle), bytes, { to, subject, body, tiff }),
    says({ result, name }) {
      if (result === 'cancelled') return t('Envoi du fax annulé.');
      if (result === 'sent')
        return t('Fax « {name} » préparé pour {count} destinataire(s) dans votre messagerie.', {
          name,
          count: to.length,
        });
      return t(
        'Aucune messagerie compatible trouvée : « {name} » est montré dans l’Explorateur ; envoyez-le à {addresses}.',
        { name, addresses: to.map(({ address }) => address).join(', ') },
      );
    },
    lacks,
    isOther: tiff,
  });
}

function makeCover(app: ActionWindow, { recipients, cover }: FaxChoice) {
  if (!cover) return undefined;
  const pages = app.get(documentState).pages.length;
  const info: CoverPageInfo = { ...cover, to: recipients, pages, date: new Date() };
  return inCreationWorker(app.signal, 'coverPage', [], info);
}

/** The document as it leaves by any message, after its cover. */
async function pdfFile(app: ActionWindow, choice: FaxChoice): Promise<FaxFile | null> {
  const { pages, extras } = app.get(documentState);
  let pageCount = pages.length;
  async function make() {
    const cover = await makeCover(app, choice);
    const before = cover ? (await app.doc.load([{ name: t('Page de garde'), bytes: cover.bytes }])).pages : [];
    pageCount += before.length;
    const title = app.get(baseName);
    const built = await app.doc.build([...before, ...pages], {
      isWhole: true,
      // The headers of the document are not on the cover, nor count it.
      takenFrom: {
        title: extras.info.title || title,
        numbers: new Map(pages.map(({ id }, index) => [id, index + 1])),
      },
      title,
      signal: app.signal,
      onProgress: app.track(t('Préparation de la pièce jointe')),
    });
    return { ...built, missingLetters: new Set([...built.missingLetters, ...(cover?.missingLetters ?? [])]) };
  }
  const file = await messageFile(app, choice.cover ? { make } : {});
  return file && { ...file, pageCount };
}

/** All that is seen of the document on paper, in black and white. */
async function tiffFile(app: ActionWindow, choice: FaxChoice): Promise<FaxFile | null> {
  if (isUnanswered(app)) return null;
  const { compression } = choice;
  const options: TiffOptions = { mode: 'bw', dpi: DPI, compression };
  const preparing = app.track(() =>
    compression === 'g3'
      ? t('Conversion en TIFF noir et blanc G3 pour le fax…')
      : t('Conversion en TIFF noir et blanc pour le fax…'),
  );
  const drawing = app.track((done, total) =>
    t('Conversion en TIFF : page {done}/{total}…', { done: Math.min(done + 1, total), total }),
  );
  let file: FaxFile | null = null;
  await saveCopy(app, {
    of: 'sheets',
    name: app.get(documentTitle),
    async make() {
      const pages = app.get(documentState).pages.map((_, index) => index + 1);
      const print = printBytes(app, { pages, dpi: DPI, comments: true }, { onProgress: preparing });
      const [cover, { bytes, removedTexts }] = await Promise.all([makeCover(app, choice), print]);
      // Pictures of the pages are read as well as these.
      if (!(await agreesToTraces(app, { name: app.get(documentTitle), bytes, removedTexts }))) return null;
      const drawn = [
        cover && collect(drawTiffPages(cover.bytes, options)),
        collect(drawTiffPages(bytes, options, drawing)),
      ];
      const coded = (await Promise.all(drawn)).flatMap(pages => pages ?? []);
      const losses = { ...joinLosses([]), missingLetters: new Set(cover?.missingLetters) };
      return {
        bytes: joinTiff(coded),
        pageCount: coded.length,
        lacks: leftOut(losses, t('Pièce jointe préparée')),
        removedTexts: [],
      };
    },
    async handTo() {},
    says(made) {
      file = made;
      return made.lacks;
    },
  });
  return file;
}
