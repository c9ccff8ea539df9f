import { t } from '../../i18n';
import { createPauses } from '../../pdf/drawing/inTurn';
import type { AppWindow } from '../../window/appWindow';
import { documentState, sourceLookup } from '../document/document';
import { setNotice } from '../frame/status';
import { chooseTool, toolSettings } from '../tools';

/** The advanced editor takes what is no scan. */
export const makeEditable = async (app: AppWindow) => (await startEditable(app)) || app.command('advancedEdit');

/** Has the text of scanned pages corrected, and answers whether the document has any. */
export async function startEditable(app: AppWindow): Promise<boolean> {
  const { pages } = app.get(documentState);
  const { pageIsScan } = await import('../../pdf/reading/pageText');
  const pause = createPauses();
  for (const { sourceId, pageIndex } of pages) {
    await pause();
    const source = app.get(sourceLookup)(sourceId);
    if (!source || !(await pageIsScan(source, pageIndex).catch(() => false))) continue;
    chooseTool(app, 'editText');
    // The author may forbid it, which has been said then.
    if (app.get(toolSettings).tool === 'editText')
      setNotice(
        app,
        t(
          'Document numérisé : cliquez sur « Lire le texte de la page », puis sur la ligne à corriger ; seule cette ligne est réécrite, dans la même police, le reste de l’image est gardé.',
        ),
      );
    return true;
  }
  return false;
}
