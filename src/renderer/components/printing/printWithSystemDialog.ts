import type { DialogOutcome } from '../../../bridge/printing';
import { t } from '../../i18n';
import { baseName } from '../../state/document/document';
import { setNotice, setStatus } from '../../state/frame/status';
import { askPrinters, loadPrinterPrefs, rememberPrinter } from '../../state/printing';
import type { ActionWindow } from '../../window/appWindow';
import type { PrintChoice } from './printChoice';
import { renderSheets } from './renderSheets';
import { sheetsWait } from './sheetsWait';

/**
 * Through the helper program's dialog, which can propose the printer used last; the browser's can't. "unavailable" where
 * that is not wanted or can't be had: then nothing has been said.
 */
export async function printWithSystemDialog(app: ActionWindow, choice: PrintChoice): Promise<DialogOutcome['status']> {
  const { directPrint } = app.platform;
  const { proposal, last } = loadPrinterPrefs();
  if (!directPrint || proposal !== 'last') return 'unavailable';
  // Sheets are not drawn for a dialog that can't come.
  if (!(await askPrinters(app)).length) return 'unavailable';

  const job = { printer: last, documentName: app.get(baseName) };
  const onDrawing = app.track(t('Préparation de l’impression'));
  const sheets = renderSheets(app, choice, onDrawing, app.track(t('Préparation des feuilles')));
  const outcome = await directPrint.printWithDialog(job, sheets);
  switch (outcome.status) {
    case 'ok':
      rememberPrinter(outcome.printer);
      setStatus(app, t('Impression envoyée à {printer}.', { printer: outcome.printer }));
      break;
    case 'waiting':
      rememberPrinter(outcome.printer);
      setNotice(app, sheetsWait(outcome.printer));
      break;
    case 'cancel':
      setStatus(app, t('Impression annulée.'));
      break;
    case 'invalid':
      setNotice(app, t('Impression impossible : l’imprimante choisie n’est pas disponible.'));
  }
  return outcome.status;
}
