import { t } from '../../i18n';
import { pageIsScan } from '../../pdf/reading/pageText';
import { say } from '../../state/advancedEditor/editorUi';
import { paragraphsOf, readParagraphs } from '../../state/advancedEditor/readParagraphs';
import { documentState, sourceLookup } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';

/** Whoever presses a page that is the picture of a sheet finds nothing to write in, and learns where there is. */
export async function tellOfScan(app: AppWindow, pageId: string) {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  if (!source || paragraphsOf(app.get(readParagraphs), page)?.length !== 0) return;
  if (await pageIsScan(source, page.pageIndex).catch(() => false))
    say(app, t('Page numérisée : fermez l’éditeur avancé, puis corrigez son texte avec « Modifier le texte ».'));
}
