import type { Duplex, PrintOutcome, printingMembers } from '../../bridge/printing';
import { formatDuration } from '../../shared/quantities';
import { reasonOf } from '../../shared/reasonOf';
import { t } from '../i18n';
import { note } from '../journal/journal';
import type { JournalLevel } from '../journal/journalLine';
import { documentQueue } from '../saving/writeQueue';
import type { PageHandlers } from '../shell/serve';
import type { Dialogs, MessageBox } from '../shell/shell';
import type { RunTool } from '../tools/runTool';
import { listPrinters, printDirect, printWithDialog } from './directPrint';
import { createSheetFolders } from './sheetFolders';

interface PrintNeeds {
  /** The helper program knows the printers and has a dialog only on Windows. */
  isWindows: boolean;
  runTool: RunTool;
  dialogs: Pick<Dialogs, 'message'>;
}

/** Prints sheets that a page has drawn. One that closes meanwhile stops nothing, and what it can't tell a box tells. */
export function createPrinting({ isWindows, runTool, dialogs }: PrintNeeds) {
  const folders = createSheetFolders(
    () => void dialogs.message(null, errorBox(t('Impression interrompue : recommencez.'))),
  );

  const handlers: PageHandlers<typeof printingMembers> = {
    directPrinters: () => (isWindows ? listPrinters(runTool) : []),
    beginSheets: ({ view }) => folders.begin(view),
    addSheet: ({ view }, token, sheet) => folders.add(view, token, sheet),
    dropSheets: ({ view }, token) => folders.drop(view, token),

    directPrint: ({ view, signal }, job, token) =>
      // An entry of its own in the queue: the program does not end before the user has read the box.
      documentQueue.run(token, async () => {
        const { printer, documentName, copies, duplex } = job;
        const printed = folders.use(view, token, (manifest, sheets) => {
          const facts = [`imprimante « ${printer} »`, pages(sheets), `${copies} exemplaire(s)`, DUPLEX[duplex]];
          return journaled(
            [`« ${documentName} »`, ...facts].join(' · '),
            () => printDirect(runTool, job, manifest, view.window),
            result => DIRECT[result],
          );
        });
        const box = await printed.then(
          result => {
            if (result === 'waiting') return waitingBox(printer);
            if (result !== 'invalid') return null;
            return notPrinted(documentName, t('l’imprimante « {printer} » n’est pas disponible', { printer }));
          },
          error => notPrinted(documentName, reasonOf(error)),
        );
        if (box && signal.aborted) await dialogs.message(null, box);
        return printed;
      }),

    async directPrintDialog({ view }, job, token) {
      if (!isWindows) {
        await folders.drop(view, token);
        return { status: 'unavailable' };
      }
      return folders.use(view, token, (manifest, sheets) =>
        journaled(
          `« ${job.documentName} » · boîte d’impression de Windows · ${pages(sheets)}`,
          () => printWithDialog(runTool, job, manifest, view.window),
          outcome => {
            if (outcome.status === 'ok') return ['INFO', `envoyée à « ${outcome.printer} »`];
            if (outcome.status === 'waiting') return ['AVERT', `envoyée à « ${outcome.printer} »${STANDS_STILL}`];
            if (outcome.status === 'cancel') return CANCELLED;
            if (outcome.status === 'invalid') return UNKNOWN_PRINTER;
            return ['AVERT', 'moteur d’impression indisponible (boîte habituelle)'];
          },
        ),
      );
    },
  };
  return { handlers, needsPage: folders.isWaitingFor };
}

const DUPLEX: Readonly<Record<Duplex, string>> = {
  none: 'recto',
  long: 'recto verso (bord long)',
  short: 'recto verso (bord court)',
};
const pages = (count: number) => `${count} page(s)`;

type Told = readonly [level: JournalLevel, result: string];
const STANDS_STILL = ', mais l’imprimante est arrêtée';
const CANCELLED: Told = ['INFO', 'annulée'];
const UNKNOWN_PRINTER: Told = ['AVERT', 'imprimante indisponible'];
const DIRECT: Readonly<Record<PrintOutcome, Told>> = {
  ok: ['INFO', 'envoyée'],
  waiting: ['AVERT', `envoyée${STANDS_STILL}`],
  cancel: CANCELLED,
  invalid: UNKNOWN_PRINTER,
};

/** One line for each print: what was asked, how long it took, and how it ended. */
async function journaled<Result>(head: string, run: () => Promise<Result>, tell: (result: Result) => Told) {
  const start = performance.now();
  const write = ([level, result]: Told) =>
    note(level, 'impression', `${head} · ${formatDuration(performance.now() - start)} · ${result}`);
  try {
    const result = await run();
    write(tell(result));
    return result;
  } catch (error) {
    write(['AVERT', `échec : ${reasonOf(error)}`]);
    throw error;
  }
}

const notPrinted = (documentName: string, text: string) =>
  errorBox(t('« {documentName} » n’a pas été imprimé : {text}', { documentName, text }));

const waitingBox = (printer: string): MessageBox => ({
  ...errorBox(
    t('L’imprimante {printer} est arrêtée (en pause, hors ligne, sans papier…) : les feuilles y attendent.', {
      printer,
    }),
  ),
  kind: 'warning',
});

const errorBox = (message: string): MessageBox => ({ kind: 'error', title: 'Ostrel PDF', message, buttons: ['OK'] });
