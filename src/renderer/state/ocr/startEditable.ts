import { t } from '../../i18n';
import type { DocumentSource } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { documentState, sourceLookup } from '../document/document';
import { setNotice } from '../frame/status';
import { chooseTool, toolSettings } from '../tools';
import { viewPosition } from '../viewer/viewer';

/** The advanced editor takes what is no scan. */
export const makeEditable = async (app: AppWindow) => (await startEditable(app)) || app.command('advancedEdit');

/**
 * Where one looks at a scan, its text is to be corrected on the spot, and the answer is true. The page in view decides: a
 * scanned annex keeps nobody from the others, and a long document isn't read for it.
 */
export async function startEditable(app: AppWindow): Promise<boolean> {
  const page = app.get(documentState).pages[app.get(viewPosition).current];
  const source = page && app.get(sourceLookup)(page.sourceId);
  if (!source || !(await isScan(source, page.pageIndex))) return false;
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

/** A page that can't be read is no scan. */
const isScan = async (source: DocumentSource, pageIndex: number) =>
  import('../../pdf/reading/pageText').then(({ pageIsScan }) => pageIsScan(source, pageIndex)).catch(() => false);
