import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { baseName } from '../../state/document/document';
import { setNotice, setStatus } from '../../state/frame/status';
import { rememberPrinter } from '../../state/printing';
import type { AppWindow } from '../../window/appWindow';
import type { DirectPrint, PrintChoice } from './printChoice';
import { renderSheets } from './renderSheets';
import { sheetsWait } from './sheetsWait';

/** Without the system's dialog and outside the runner: the user goes on working. */
export async function printInBackground(app: AppWindow, choice: PrintChoice, direct: DirectPrint) {
  const { directPrint } = app.platform;
  if (!directPrint) return;
  const { printer, copies, duplex } = direct;
  let count = 0;
  function showPage(done: number, total: number) {
    count = total;
    setStatus(app, t('Impression en arrière-plan : page {done}/{total}…', { done: Math.min(done + 1, total), total }));
  }

  setStatus(app, t('Impression en arrière-plan : préparation…'));
  try {
    const job = { printer, documentName: app.get(baseName), copies, duplex };
    const result = await directPrint.print(job, renderSheets(app, choice, showPage));
    if (result === 'cancel') return setStatus(app, t('Impression annulée.'));
    if (result === 'invalid')
      return setNotice(app, t('Impression impossible : l’imprimante « {printer} » n’est pas disponible.', { printer }));
    rememberPrinter(printer);
    if (result === 'waiting') return setNotice(app, sheetsWait(printer));
    setStatus(app, t('Impression terminée : {count} feuille(s) envoyée(s) à {printer}.', { count, printer }));
  } catch (error) {
    setNotice(app, t('Impression impossible : {x}', { x: describeLoadError(error) }));
  }
}
