import { t } from '../../i18n';
import { printPdf } from '../../pdf/printing/printPdf';
import { baseName } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { writeAhead } from '../files/saving/autoSave';
import { printBytes } from './printBytes';
import type { PrintChoice } from './printChoice';
import { printInBackground } from './printInBackground';
import { printWithSystemDialog } from './printWithSystemDialog';

/** What the print dialog's button does. */
export async function printPages(app: AppWindow, choice: PrintChoice) {
  if (choice.direct) return printInBackground(app, choice, choice.direct);
  await app.run(t('impression'), async inner => {
    if ((await printWithSystemDialog(inner, choice)) !== 'unavailable') return;
    // While the system's dialog is open, the page can do nothing for unsaved work.
    const copied = writeAhead(app);
    const { bytes } = await printBytes(inner, choice, { onProgress: inner.track(t('Préparation des feuilles')) });
    await printPdf(bytes, {
      title: app.get(baseName),
      dpi: choice.dpi,
      onProgress: inner.track(t('Préparation de l’impression')),
      ready: copied,
    });
    const sent = await app.platform.printEnded();
    setStatus(inner, sent ? t('Impression envoyée.') : t('Impression annulée.'));
  });
}
