import { t } from '../../i18n';
import { printPdf } from '../../pdf/printing/printPdf';
import { baseName, documentState } from '../../state/document';
import { setStatus } from '../../state/status';
import type { AppWindow } from '../../window/appWindow';
import type { PrintChoice } from './printChoice';

/** What the print dialog's button does. */
export async function printPages(app: AppWindow, choice: PrintChoice) {
  await app.run('impression', async inner => {
    setStatus(inner, t('Préparation de l’impression…'));
    const { pages } = app.get(documentState);
    const chosen = choice.pages.flatMap(n => pages[n - 1] ?? []);
    const { bytes } = await app.doc.build(chosen, { title: app.get(baseName), plain: true, keepLayerState: true });
    await printPdf(bytes, { dpi: choice.dpi, onProgress: inner.track(t('Préparation de l’impression')) });
    setStatus(inner, t('Impression envoyée.'));
  });
}
